/*
 * Checks what the bag offers for its items: selling, opening, expiring and the ways to other
 * features. The tests open a tab, choose an item by its number and tap the buttons beside it, then
 * compare the client's stock and money with the values noted before. openBag has to come before
 * choose, which looks for the list in the page on top.
 */
#include "engine/find.h"
#include "model/role_data.h"
#include "server/game_server.h"
#include "services/server_time.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"
#include "widgets/mm_list_view.h"

namespace zaro {
namespace {

class BagTest : public GameTest {
 protected:
  void openBag(int tab = 1) {
    g_functionType->openUIById(FunctionType::PACK_TYPE);
    step("tap BAG_TAB_SELECT_" + std::to_string(tab));
    play(1);
  }
  // The list may have no cell for an entry that is out of sight, so needCell is asked for each one
  // and the match is scrolled into view; a tap needs it on screen.
  void choose(int item) {
    std::string name = "BAG_ITEM_" + std::to_string(item);
    auto* list = g_RPGGame->getFirstUI()->childByName<MMListView>("bag_list");
    for (int i = 0; i < list->count(); ++i)
      if (Node* cell = list->needCell(i); cell && cell->name() == name) list->showCell(i);
    play(0.1f);
    step("tap " + name);
    play(0.5f);
  }
  // What the server does to the bag while it is open.
  void give(int item, int amount) {
    server_->perform([&] { server_->players().findByName("mid")->give(ITEM_TYPE, amount, item); });
    g_functionType->openUIById(FunctionType::DIG_TYPE);  // its answer brings the news
    play(1);
    // Leaves the other page again, so that the bag is on top when choose looks for its list.
    step("tap 10 700");
    play(1);
  }
};

TEST_F(BagTest, JunkIsSoldUntilNoneIsLeft) {
  constexpr int nails = 60001;
  login("mid");
  openBag();
  int64_t gold = g_roleData->player.gold, amount = g_roleData->getItemNum(nails);
  choose(nails);
  step("tap btn_sell");
  play(0.5f);
  step("tap btn_plus");
  step("tap btn_ok");
  play(1);
  // The dialog starts at one and btn_plus makes it two, so two are sold for 100 each.
  EXPECT_EQ(g_roleData->getItemNum(nails), amount - 2);
  EXPECT_EQ(g_roleData->player.gold, gold + 2 * 100);
  step("tap btn_sell");
  play(0.5f);
  step("tap btn_max");
  step("tap btn_ok");
  play(1);
  EXPECT_EQ(g_roleData->getItemNum(nails), 0);
  EXPECT_FALSE(isShown("BAG_ITEM_60001"));
  EXPECT_TRUE(isShown("btn_sell") || isShown("btn_use")) << "another item is chosen";
  EXPECT_EQ(g_RPGGame->getFirstUI()->childByName<MMListView>("bag_list")->percent(), 0) << "the chosen one is in view";
}

TEST_F(BagTest, GiftsAreOpenedOneOrManyAtATimeAndOthersLeadToTheirFeature) {
  constexpr int purse = 50001, present = 50006;
  login("mid");
  openBag();
  give(present, 1);
  int64_t gold = g_roleData->player.gold, purses = g_roleData->getItemNum(purse);
  choose(purse);
  step("tap btn_use");
  play(0.5f);
  step("tap btn_plus");
  step("tap btn_ok");
  play(3);
  // Two purses of 10000 each, again by a single tap on btn_plus.
  EXPECT_EQ(g_roleData->player.gold, gold + 20000);
  EXPECT_EQ(g_roleData->getItemNum(purse), purses - 2);
  step("tap 确定");  // what came in
  play(1);
  int64_t diamonds = g_roleData->player.diamond;
  choose(present);
  // The present opens at once: no dialog asks for an amount, so no btn_ok follows.
  step("tap btn_use");
  play(1);
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 200);
}

TEST_F(BagTest, WhatExpiresCanBeUsedUntilThenAndOnlySoldAfterwards) {
  constexpr int purse = 50001;
  login("mid");
  // Only the client's stock is altered, and before the bag is opened, so the page is built with
  // the new values. The end lies 90 seconds ahead, and playing 95 passes it while the page stays
  // open. The price is there so that the item can be sold afterwards.
  for (auto& stock : g_roleData->inventory) {
    if (stock.entry == purse) {
      stock.itemVo =
          stock.itemVo.with("price", "100").with("expire_time", std::to_string(g_timeManager->getTime() + 90));
    }
  }
  openBag(3);
  choose(purse);
  EXPECT_TRUE(isShown("剩余时间") && isShown("btn_use"));
  EXPECT_FALSE(isShown("btn_sell"));
  play(95);
  EXPECT_TRUE(isShown("已过期") && isShown("btn_sell"));
  EXPECT_FALSE(isShown("btn_use"));
}

TEST_F(BagTest, EquipmentTellsWhoNeedsItAndStonesWhereTheyDrop) {
  login("mid");
  openBag(2);
  step("tap btn_more");
  step("wait btn_dialog_close");
  play(1);
  step("tap btn_dialog_close");
  play(1);
  step("tap BAG_TAB_SELECT_4");
  play(1);
  step("tap btn_more");
  play(1);
  step("wait ENTER_CHARATER_EVENT1");  // a stage that drops it
}

}  // namespace
}  // namespace zaro
