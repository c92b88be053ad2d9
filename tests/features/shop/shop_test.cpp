/*
 * Plays the shops, the two travelling merchants and the purchases of gold and energy through the
 * real windows: a test logs in, opens a window, taps widgets by name and compares g_roleData and
 * g_normalShopData with amounts it noted before. After a tap it plays on for a while or waits for
 * a text, so that the answer can arrive before the comparison. What the server holds is changed
 * inside server_->perform. PricesAndRenewalsFollowTheTables goes another way: it builds records by
 * hand and questions the data classes directly.
 */
#include "engine/clock.h"
#include "engine/find.h"
#include "features/shop/buy_ui.h"
#include "features/shop/goods.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/shop_state.pb.h"
#include "server/game_server.h"
#include "services/data_manager.h"
#include "services/server_time.h"
#include "shell/function_type.h"
#include "shell/merchants.h"
#include "shell/open/store_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class ShopTest : public GameTest {
 protected:
  // What the shopkeeper offers to take stands in front of everything else.
  void openShop(int type) {
    // The offer doesn't come at each opening, so its dialog is closed only when btn_bargain shows.
    // Left open, it would lie over the goods that buy() has to tap.
    g_systemEventManager->openUI(UI_STORE, StoreOpen{.shopType = type});
    play(1);
    if (isShown("btn_bargain")) step("tap btn_dialog_close");
    play(1);
  }
  // Needs an open shop. Slots count from 0, the same as in goods(), so buy(1) and goods(type, 1)
  // mean the same piece. The half second lets the purchase window come up before btn_buy is
  // tapped.
  void buy(int slot) {
    step("tap goods_" + std::to_string(slot));
    play(0.5f);
    step("tap btn_buy");
    play(1);
  }
  // The server does what it is asked, but the player gives up waiting for its answer.
  void loseAnswerTo(const std::string& button) {
    // The delay is longer than the client's patience, so the network message appears first and
    // btn_ok closes it. The six seconds after that still run under the delay, and only then is it
    // lifted, so that the steps that follow get quick answers again.
    step("server delay 12");
    step("tap " + button);
    step("wait 网络异常 15");
    step("tap btn_ok");
    play(6);
    step("server delay 0");
    play(3);
  }
  // Both merchants would stay for two hours.
  void letMerchantsStay(int seconds) {
    // Needs a logged-in player, who is looked up by the id that the client holds. The server's own
    // record is changed first and a copy of it pushed to the player's session, so both sides count
    // towards the same end.
    server_->perform([&] {
      server::Player& player = *server_->players().find(g_roleData->player.id);
      for (int type : {STORE_TYPE_RANDOM, STORE_TYPE_LEGENDS}) {
        proto::StoreRecord& store = player.state<proto::StoresState>().mutable_stores()->at(type);
        // The stay is counted from this moment, whatever was left of it before: with 20 seconds
        // the merchant goes 20 seconds after this call.
        store.set_lastappear(server_->now());
        store.set_stay_time(seconds);
        proto::MerchantComeNtf come;
        *come.mutable_store() = store;
        server_->sessionOf(player.id())->push(come);
      }
    });
    g_normalShopData->of(STORE_TYPE_NORMAL).ask();  // the messages come with its answer
    play(0.1f);
  }
  // The shop's list must have come already, since the result of find() is dereferenced here. The
  // piece is returned by value; to see what a purchase has changed, call this again instead of
  // looking at the old piece.
  NormalShopItemData goods(int store, size_t slot) { return g_normalShopData->find(store)->merchandise.at(slot); }
};

TEST_F(ShopTest, GoodsOfEveryCurrencyAreBoughtOnce) {
  login("max");
  for (int type : {STORE_TYPE_NORMAL, STORE_TYPE_ARENA, STORE_TYPE_TRIALS, STORE_TYPE_KARENA, STORE_TYPE_SOCIATY,
                   STORE_TYPE_TOPARENA, STORE_TYPE_ARTIFACT}) {
    SCOPED_TRACE(type);
    openShop(type);
    NormalShopItemData sold = goods(type, 0);
    int item = int(sold.itemVo.integer("entry"));
    // Both amounts are kept as plain numbers, because owned() is asked again after the purchase.
    // Whatever the shop's currency, the same check then holds: with 500 owned and a price of 80,
    // 420 must be left.
    int64_t money = sold.owned(), had = g_roleData->getItemNum(item);
    buy(0);
    EXPECT_EQ(goods(type, 0).owned(), money - sold.price());
    EXPECT_EQ(g_roleData->getItemNum(item), had + sold.shopVo.integer("amount"));
    EXPECT_TRUE(goods(type, 0).buy);
    // The next round opens another shop and taps goods_0 again, so this window has to be gone by
    // then.
    g_systemEventManager->closeUI();
    play(1);
  }
}

TEST_F(ShopTest, WhatWasBoughtIsSoldBeforeTheNewListIsHere) {
  login("mid");
  openShop(STORE_TYPE_NORMAL);
  step("server delay 1");
  buy(0);
  step("wait 购买成功");
  // Nothing is played between the message of success and this check: the piece has to count as
  // bought in the moment the player reads the message.
  EXPECT_TRUE(goods(STORE_TYPE_NORMAL, 0).buy);
}

TEST_F(ShopTest, ThePaidRefreshCostsMoreEachTimeAndBringsGoodsToBuy) {
  login("mid");
  openShop(STORE_TYPE_NORMAL);
  // Marks the first piece as bought. Without this the last check would hold even if the refresh
  // had brought nothing new.
  buy(0);
  int64_t diamonds = g_roleData->player.diamond;
  // The balance is noted after the purchase above, so only the refreshes count. It has to fall by
  // 20, then 40, then 90 in all.
  for (int64_t price : {20, 20, 50}) {
    step("tap btn_refresh");
    step("tap btn_ok");
    play(1);
    diamonds -= price;
    EXPECT_EQ(g_roleData->player.diamond, diamonds);
  }
  EXPECT_FALSE(goods(STORE_TYPE_NORMAL, 0).buy);
}

TEST_F(ShopTest, TheShopkeeperTakesTheJunkForGold) {
  login("mid");
  int64_t gold = g_roleData->player.gold;
  g_functionType->openUIById(FunctionType::STORE_TYPE);
  play(1);
  // The bargain is struck on the server though its answer comes too late. Gold must have grown and
  // the offer must be gone without a second tap.
  loseAnswerTo("btn_bargain");
  EXPECT_GT(g_roleData->player.gold, gold);
  EXPECT_FALSE(isShown("btn_bargain"));
}

TEST_F(ShopTest, TheShopkeepersOfferWaitsForTheEndOfALesson) {
  login("mid");
  step("guide 14160");  // back to the artifacts
  g_functionType->openUIById(FunctionType::STORE_TYPE);
  step("wait GuideHand 3");
  // While the lesson's hand points somewhere, the offer has to stay away. It comes with the next
  // opening, once the hand has been followed.
  EXPECT_FALSE(isShown("btn_bargain"));
  step("tap GuideHand");
  play(10);  // what comes next isn't in view, and nobody waits for it
  g_functionType->openUIById(FunctionType::STORE_TYPE);
  step("wait btn_bargain");
}

// After the junk come what can still be eaten, and what can't any more.
TEST_F(ShopTest, MerchantsTakeWhatExpiresAndWhatHasExpired) {
  login("mid");
  // One visit brings one offer, so the window is closed and opened again for the second, in which
  // the two foods are looked for.
  for (int offer = 0; offer < 2; ++offer) {
    g_functionType->openUIById(FunctionType::STORE_TYPE);
    step("wait btn_bargain");
    play(1);
    if (offer) {
      EXPECT_TRUE(isShown("远行干酪"));
      EXPECT_TRUE(isShown("去年的月饼"));
    }
    step("tap btn_bargain");
    play(1);
    EXPECT_FALSE(isShown("btn_bargain")) << "one offer a visit";
    g_systemEventManager->closeUI();
    play(1);
  }
  // Neither count goes below zero, so a sum of 0 means that nothing of either item is left.
  EXPECT_EQ(g_roleData->getItemNum(50008) + g_roleData->getItemNum(50009), 0);
}

TEST_F(ShopTest, TheMerchantsComeForNothingOnceADay) {
  login("mid");
  letMerchantsStay(10);
  play(20);
  using enum Merchant::Visit;
  // The merchants were given ten seconds and twenty have passed, so the visit is over. A new login
  // on the same day must not bring it back.
  login("mid");
  play(3);
  EXPECT_EQ(g_merchants->mystery.visit, Away);
  // Once the clock stands past five he has to come again by himself; the 30 seconds give the
  // client time to hear of it.
  step("clock 05:02");
  play(30);
  EXPECT_EQ(g_merchants->mystery.visit, Here);
}

TEST_F(ShopTest, WhoLacksGoldIsLedToWhereItIsSold) {
  login("mid");
  openShop(STORE_TYPE_NORMAL);
  // Set in the client alone, without server_->perform, since it is the client that has to notice
  // the lack of gold.
  g_roleData->player.gold = 0;
  // The buttons are counted before the window for buying gold opens, and the same number at the
  // end shows that it left none of its own behind. The loop below goes on until it meets a piece
  // sold for coins, so the shop must offer one.
  size_t slot = 0, inTheBar = findShown("ADD_BTN_CLICK").size();
  while (goods(STORE_TYPE_NORMAL, slot).shopVo.integer("price_type") != COST_COIN_TYPE) ++slot;
  step("tap goods_" + std::to_string(slot));
  play(0.5f);
  step("tap btn_ok");
  step("gone 金币不足");
  step("wait 点金");
  step("back");
  EXPECT_EQ(findShown("ADD_BTN_CLICK").size(), inTheBar);
}

TEST_F(ShopTest, PricesAndRenewalsFollowTheTables) {
  login("mid");
  auto price = [](int discount, int special) {
    proto::StoreGood good;
    good.set_merchandise(int(g_dataManager->getRow("merchandise_info", 7, "store").integer("entry")));
    good.set_discount(discount);
    return NormalShopItemData(good, special);
  };
  int64_t full = price(0, 0).price();
  // The discount is the percentage that remains to be paid, and the division drops the rest: a
  // full price of 250 becomes 212, not 212.5.
  EXPECT_EQ(price(85, 0).price(), full * 85 / 100);
  int stone = int(g_dataManager->getWholeTable("item_diamond_info").front().integer("entry"));
  // Paid in stones, the discount of 85 changes nothing. The full price is divided by 50 and
  // rounded up: 250 gives 299 / 50 = 5, and 251 gives 300 / 50 = 6.
  EXPECT_EQ(price(85, stone).price(), (full + 49) / 50);
  EXPECT_FALSE(price(0, 999999).isAffordable());  // paid in something of unknown worth

  proto::StoreRecord record;
  record.set_store(STORE_TYPE_NORMAL);
  // Of these three entries one may reach the list. The check below tells how many stay, not which.
  for (int merchandise : {999998, 0, 999999}) record.add_merchandise()->set_merchandise(merchandise);
  EXPECT_EQ(NormalShopAllItemData(record).merchandise.size(), 1u);
  record.set_lastupdate(g_timeManager->getTime());
  EXPECT_FALSE(NormalShopAllItemData(record).isOutdated());
  // A whole day back, so that a renewal at twelve lies in between at whatever hour the test runs.
  record.set_lastupdate(g_timeManager->getTime() - 86400);
  EXPECT_TRUE(NormalShopAllItemData(record).isOutdated());
}

TEST_F(ShopTest, TheLegendsMerchantIsPaidInStonesAndLeavesAfterHisTime) {
  login("max");
  ASSERT_EQ(g_merchants->legends.visit, Merchant::Visit::Here);
  letMerchantsStay(20);
  g_functionType->openUIById(FunctionType::LEGENDS_TYPE);
  play(1);
  int stone = g_normalShopData->find(STORE_TYPE_LEGENDS)->specialEntry;
  int64_t stones = g_roleData->getItemNum(stone), price = goods(STORE_TYPE_LEGENDS, 1).price();
  buy(1);
  EXPECT_EQ(g_roleData->getItemNum(stone), stones - price);
  step("tap btn_refresh");  // a question that nobody answers
  // Two seconds beyond his time. His leaving has to close the shop and the open question together,
  // so that no window remains.
  play(float(g_merchants->legends.remaining()) + 2);
  EXPECT_EQ(g_RPGGame->getFirstUI(), nullptr);
  EXPECT_FALSE(isShown("MMAlert"));
  EXPECT_NE(g_merchants->legends.visit, Merchant::Visit::Here);
}

// The list is renewed at twelve, while the player still thinks about what he saw before.
TEST_F(ShopTest, NothingIsBoughtThatThePlayerHasNotSeen) {
  constexpr int kSlot = 1;  // where something else lies afterwards
  engine_->clock().advance(7000);
  login("mid");
  step("clock 11:59");
  openShop(STORE_TYPE_NORMAL);
  int64_t gold = g_roleData->player.gold, diamonds = g_roleData->player.diamond;
  step("tap goods_" + std::to_string(kSlot));
  // From 11:59 these 70 seconds lead ten seconds past twelve with the purchase window open, so
  // btn_buy now concerns a piece from the old list.
  play(70);
  step("tap btn_buy");
  step("wait 商品已更新");
  proto::BuyGoodsReq late;  // nor does the server sell it
  late.set_type(STORE_TYPE_NORMAL);
  late.set_merchandise(goods(STORE_TYPE_NORMAL, kSlot).merchandise);
  // The piece is read from the new list and only the price is wrong, by one. This tries the
  // server's refusal apart from the client's.
  late.set_price(goods(STORE_TYPE_NORMAL, kSlot).price() + 1);
  // Stays 0 unless the failure callback runs, so another value proves the refusal. The callback
  // writes to this local by reference, and play(1) gives it the time to do so before the test
  // ends.
  int status = 0;
  g_socketManager->request<proto::BuyGoodsRes>(late, g_RPGGame, {},
                                               [&](const RequestFailure& failure) { status = failure.status; });
  play(1);
  EXPECT_NE(status, 0);
  EXPECT_EQ(g_roleData->player.gold, gold);
  EXPECT_EQ(g_roleData->player.diamond, diamonds);
}

TEST_F(ShopTest, AMerchantWhoHasGoneIsAskedForOnce) {
  struct Asked : EventTarget {
    int times = 0;
    void onList(const proto::StoreRes&) { ++times; }
  } asked;
  login("mid");
  letMerchantsStay(60);
  // Listens only now, because letMerchantsStay asks for a list itself, and that question isn't one
  // of those to be counted.
  g_socketListener->addEventListener(&asked, &Asked::onList);
  // The extra minute gives a client that keeps asking the time to betray itself by a higher count.
  play(float(g_merchants->legends.remaining()) + 60);
  EXPECT_EQ(g_merchants->legends.visit, Merchant::Visit::Away);
  EXPECT_EQ(g_merchants->mystery.visit, Merchant::Visit::Away);
  EXPECT_EQ(asked.times, 2) << "one question for each of them";
  g_functionType->openUIById(FunctionType::LEGENDS_TYPE);
  step("wait 商人不在城中");
}

TEST_F(ShopTest, TheMysteryMerchantComesWhenCalled) {
  login("max");
  ASSERT_EQ(g_merchants->mystery.visit, Merchant::Visit::Here) << "he visits everybody";
  letMerchantsStay(10);
  play(float(g_merchants->mystery.remaining()) + 5);
  int64_t diamonds = g_roleData->player.diamond;
  step("tap SECREATE_CLICK");
  play(1);
  // The call costs 500 diamonds and its answer is lost. The client must still learn that he has
  // come, and the price may be taken only once.
  loseAnswerTo("btn_ok");
  EXPECT_FALSE(isShown("btn_ok")) << "he needs no second call";
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 500);
  EXPECT_EQ(g_merchants->mystery.visit, Merchant::Visit::Here);
  g_functionType->openUIById(FunctionType::MYSTERYSTORE_TYPE);
  step("wait goods_0");
}

TEST_F(ShopTest, GoldIsBoughtOnceAndInBatchesUntilTheDaysPurchasesAreUsedUp) {
  login("mid");
  g_functionType->openUIById(FunctionType::DIG_TYPE);
  step("wait 0/50");
  play(1);
  int64_t gold = g_roleData->player.gold, expected = int64_t(std::ceil(DigUI::getAddGoldNum(1)));
  step("tap btn_cancel");  // once
  play(1);
  int64_t gained = g_roleData->player.gold - gold;
  // A purchase may bring double gold, so both amounts pass: where 1000 is expected, 1000 or 2000
  // will do, but not 1500.
  EXPECT_TRUE(gained == expected || gained == 2 * expected) << gained;
  step("tap btn_ok");  // several at once
  play(1);
  EXPECT_EQ(DigUI::getDefaultMulitNum(1, 50), 2);  // the third is the last for 10 diamonds
  int64_t diamonds = g_roleData->player.diamond;
  step("tap btn_ok");
  play(3);
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 20);
  // Ends at 50/50, after 20 rounds, or when a round costs nothing. In the first round diamonds
  // still holds the amount from before the two purchases, so the loop can't end there for want of
  // a new one.
  for (int i = 0; i < 20 && !isShown("50/50"); ++i) {
    step("tap btn_ok");
    play(12);
    if (g_roleData->player.diamond == diamonds) break;
    diamonds = g_roleData->player.diamond;
  }
  step("tap btn_cancel");
  step("wait 50/50");
}

TEST_F(ShopTest, WhoGoesOnTappingPaysForNothingUnread) {
  // The price is what the whole row of taps may cost: two quick taps on btn_ok in the gold window
  // cost nothing, three slower ones on btn_cancel 30 diamonds.
  struct Case {
    int function;
    const char* button;
    int taps;
    float apart;
    int64_t price;
  } cases[] = {{FunctionType::DIG_TYPE, "btn_ok", 2, 0.2f, 0},       // the number of purchases has just come up
               {FunctionType::DIG_TYPE, "btn_cancel", 3, 0.9f, 30},  // the window makes room for the list
               {FunctionType::STRENGTHUI_TYPE, "btn_ok", 2, 0.2f, 50}};
  login("mid");
  for (auto& [function, button, taps, apart, price] : cases) {
    SCOPED_TRACE(button);
    int64_t diamonds = g_roleData->player.diamond;
    g_functionType->openUIById(function);
    play(1);
    // Taken once, before the first tap. The finger stays on this spot while the window changes
    // beneath it, which tapping by name wouldn't show.
    Vec2 finger = findShown(button).front()->worldRect().center();
    for (int i = 0; i < taps; ++i) {
      game_->driver->tap(finger);
      play(apart);
    }
    play(2);
    EXPECT_EQ(g_roleData->player.diamond, diamonds - price);
    step("back");
    play(1);
  }
}

TEST_F(ShopTest, EnergyIsBoughtUpToItsLimit) {
  login("mid");
  int64_t energy = g_roleData->player.energy;
  g_functionType->openUIById(FunctionType::STRENGTHUI_TYPE);
  step("wait 0/6");
  play(1);
  for (int i = 0; i < 6; ++i) {
    step("tap btn_ok");
    play(1);
  }
  // The window allows six purchases, and with 120 each they add 720.
  EXPECT_EQ(g_roleData->player.energy, energy + 6 * 120);
  step("wait 今日购买次数已用完");
  step("tap btn_cancel");
  play(1);
  EXPECT_EQ(g_roleData->stats.hadBuySprintNum, 6);
}

}  // namespace
}  // namespace zaro
