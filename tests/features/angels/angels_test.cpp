/*
 * Taps through the angels' gallery and screens as a player would and compares the client's data
 * before and after. The gallery and an angel's own screen share one current angel in the
 * AngelManager, so several tests check that one window doesn't change her under the other. Stones,
 * gold and stars are spent at the server, and the client sees the result when the answer or a
 * heartbeat comes. The last test works out skill prices without any window.
 */
#include "engine/find.h"
#include "engine/touch.h"
#include "features/angels/spell_growth.h"
#include "model/role_data.h"
#include "server/game_server.h"
#include "server/player_store.h"
#include "services/data_manager.h"
#include "shell/function_type.h"
#include "shell/open/angels_open.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class AngelsTest : public GameTest {
 protected:
  AngelManager& angels() { return g_roleData->angelManager; }
  // The one on top can be summoned: the gallery begins with her.
  ClientAngel& openGallery() {
    login("mid");
    g_functionType->openUIById(FunctionType::ANGEL_TYPE);
    step("wait btn_angel_card");
    play(1);
    return *angels().curAngelInfo();
  }
};

TEST_F(AngelsTest, AnAngelIsSummonedAndHerScreenOpens) {
  ClientAngel& angel = openGallery();
  ASSERT_TRUE(angel.callable());
  // Both are noted before the summon, which spends the stones.
  int64_t stones = g_roleData->getItemNum(angel.activation_item);
  int price = angel.activation_item_num;
  step("tap btn_angel_card");
  play(1.5f);
  step("tap 640 400");
  step("wait btn_hero_ok");
  step("tap btn_hero_ok");
  play(1);
  EXPECT_TRUE(angel.called());
  EXPECT_EQ(g_roleData->getItemNum(angel.activation_item), stones - price);
  step("tap btn_angel_card");
  step("wait btn_spell_0");
  // Opening her screen has taken away the mark of a new angel.
  EXPECT_FALSE(angels().getAngelNew(angel.angel_entry));
  step("tap btn_spell_0");  // no skill rises above the angel's level
  step("wait 前往训练场");
}

// One finger holds the ring, another opens the angel on top, and the first one turns on.
TEST_F(AngelsTest, ATurningRingLeavesTheOpenAngelAlone) {
  openGallery();
  step("tap angel_card_702000");
  play(1);
  TouchDispatcher& touches = engine_->touches();
  touches.handle(1, TouchPhase::Began, {250, 560});
  step("tap btn_angel_card");
  // Finger 1 has held the ring since before her screen opened. Its 200 units must not turn another
  // angel to the middle.
  touches.handle(1, TouchPhase::Moved, {50, 560});
  touches.handle(1, TouchPhase::Ended, {50, 560});
  play(2);
  EXPECT_EQ(angels().curAngel, 702000);
  int64_t gold = g_roleData->player.gold;
  // Noted now, because the rise puts another spell in this place.
  int spell = angels().getAngelByID(702000)->serverInfo->spells(0);
  // Holds the answer back, so the second tap comes before the first one's result.
  step("server delay 0.4");
  step("tap btn_spell_0");
  step("tap btn_spell_0");  // offers all levels, though the answer isn't there yet
  EXPECT_TRUE(isShown("btn_all_spell_0"));
  play(1);
  // One level's price, though two taps were made: the second only offered more.
  EXPECT_EQ(gold - g_roleData->player.gold,
            g_dataManager->getRow("spell_info", spell, "entry").integer("upgrade_cost"));
  step("tap 284 400");  // her painting
  play(1);
  step("back");
  play(1);
  step("wait btn_spell_0");
}

TEST_F(AngelsTest, EveryQuickTapBesideTheMiddleTurnsTheRing) {
  openGallery();
  auto& ring = angels().godMap;
  // Finds which angel stands in the middle by the place of her card, at most 20 from x = 640.
  // Without one the result is size(), which the remainder below can never be, so the check fails.
  auto middle = [&] {
    for (size_t i = 0; i < ring.size(); ++i) {
      for (Node* card : findShown("angel_card_" + std::to_string(ring[i])))
        if (std::abs(card->worldRect().center().x - 640) < 20) return i;
    }
    return ring.size();
  };
  size_t before = middle();
  for (int i = 0; i < 3; ++i) {
    step("tap 777 137");
    play(0.3f);
  }
  play(1);
  // Three taps are three steps, though they come 0.3 s apart. In a ring of 8, from 6 it goes to 1.
  EXPECT_EQ(middle(), (before + 3) % ring.size());
}

TEST_F(AngelsTest, AStarOpensAnAuraAndAurasRise) {
  server::Player& player = *server_->players().findByName("max");
  // Done before the login, so the client gets it with its first data. Two stars, two auras from
  // the row, and 0 for the four that are closed.
  for (auto& angel : *player.record().mutable_angels()) {
    Row row = server_->row("angel_info", "angel_entry", angel.angel_entry(), "star", 2);
    angel.set_star(2);
    for (int i = 0; i < 6; ++i) angel.set_auras(i, i < 2 ? int(row.integer("aura" + toText(i))) : 0);
  }
  login("max");
  g_functionType->openUIById(ANGEL_GLORY_TYPE);
  step("wait 星解锁");
  step("tap btn_aura_0");
  play(1);
  Row aura = g_dataManager->getRow("spell_info", angels().curAngelInfo()->serverInfo->auras(0), "entry");
  EXPECT_EQ(aura.integer("level"), 2);
  step("tap roleUITabGroup_1");
  play(0.5f);
  step("tap btn_upstar");
  step("wait 确定");
  step("tap 确定");
  step("wait btn_upstar_ok");
  step("tap btn_upstar_ok");
  play(1);
  EXPECT_EQ(angels().curAngelInfo()->star, 3);
  // The aura at index 2 was 0 above; the third star has opened it.
  EXPECT_NE(angels().curAngelInfo()->serverInfo->auras(2), 0);
}

TEST_F(AngelsTest, AnAngelsScreenKeepsHerWhileTheGalleryAboveShowsAnother) {
  login("mid");
  g_functionType->openUIById(ANGEL_GLORY_TYPE);
  int own = angels().curAngel;
  g_functionType->openUIById(FunctionType::ANGEL_TYPE);
  play(1);
  ASSERT_FALSE(angels().curAngelInfo()->called());
  // The coin is there to make the server send new data, which must not disturb whose screen lies
  // below.
  server_->perform([&] { server_->sessionOf(g_roleData->player.id)->player->give(COST_COIN_TYPE, 1); });
  play(31);  // it is told with the next heartbeat
  step("back");
  step("wait 星解锁");
  // The gallery had made another angel the current one; on the way back her own screen sets it
  // right.
  EXPECT_EQ(angels().curAngel, own);
}

TEST_F(AngelsTest, ASkillGrowsAsFarAsGoldAndLevelAllow) {
  login("mid");
  Row spell = g_dataManager->getRow("spell_info", angels().getAngelByIdx(3)->info.text("spell0"), "entry");
  Row second = g_dataManager->getRow("spell_info", spell.text("next"), "entry");
  // `one` pays the first rise, `two` the first and the second together.
  int64_t one = spell.integer("upgrade_cost"), two = one + second.integer("upgrade_cost");
  // One gold too few buys nothing. With gold for two rises, an angel of level 2 still stops at 2
  // and pays for one, and at level 1 nothing rises.
  struct {
    int64_t gold, level, reached, price;
  } const cases[] = {{one - 1, 20, 1, 0}, {one, 20, 2, one}, {two, 20, 3, two}, {two, 2, 2, one}, {two, 1, 1, 0}};
  for (auto& wanted : cases) {
    SpellGrowth growth = growSpell(spell, wanted.gold, wanted.level);
    EXPECT_EQ(growth.target.integer("level"), wanted.reached);
    EXPECT_EQ(growth.price, wanted.price);
  }
  // Follows `next` until there is no such row; what remains is the last level.
  Row top = spell;
  while (Row next = g_dataManager->getRow("spell_info", top.text("next"), "entry")) top = next;
  EXPECT_EQ(growSpell(top, 1 << 30, 1000).price, 0) << "nothing follows the last level";
}

}  // namespace
}  // namespace zaro
