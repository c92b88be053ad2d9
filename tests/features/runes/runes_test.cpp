/*
 * Feeds and buys rune levels for the first hero of the sorted list and compares the result with
 * RuneInfo's own forecast. A RuneInfo is built from the hero and slot 0, and the tests build a new
 * one after each change to see the new level. Taps on the rune screen lead to the spending, while
 * the last test works on the client's hero alone and checks the limits.
 */
#include "engine/button.h"
#include "engine/find.h"
#include "features/runes/rune_data_help.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "shell/function_type.h"
#include "support/game_test.h"

namespace zaro {
namespace {

using RunesTest = GameTest;

TEST_F(RunesTest, ARuneIsFedAndBoughtUpToWhatItsHeroAllows) {
  login("mid");
  Ref<ClientHero> hero = RuneDataHelp::sortHeroData().front();
  RuneInfo before(*hero, 0);
  int64_t power = hero->ability, gold = g_roleData->player.gold;
  // A full rune would take no stones, and everything below would then be without meaning.
  ASSERT_LT(before.curLevel, before.maxLevel);
  g_functionType->openUIById(FunctionType::RUNE);
  step("tap btn_rune_add_hero");
  step("wait rune_hero_" + toText(hero->entry));
  play(0.5f);
  step("tap rune_hero_" + toText(hero->entry));
  play(4);
  step("tap rune_0");
  step("wait food_40005");
  step("tap food_40005");
  play(0.2f);
  step("tap food_40003");  // which a rune takes from level 5 on: the first stone brings it there
  play(0.2f);
  // The two stones are worth 1500 and 180, so the forecast is made for 1680 points at once. Level,
  // leftover points and gold must all agree with it.
  LevelGain gain = before.gain(1500 + 180);
  step("tap btn_rune_gold");
  play(2);
  RuneInfo after(*hero, 0);
  EXPECT_EQ(after.curLevel, gain.level);
  EXPECT_EQ(after.runeExp, gain.exp);
  EXPECT_EQ(g_roleData->player.gold, gold - before.goldCost(gain));
  EXPECT_GT(hero->ability, power);

  // The price is that of the level reached by feeding, so it is worked out from after and before
  // the purchase changes the rune.
  int64_t diamonds = g_roleData->player.diamond, price = after.diamondCost();
  step("tap btn_rune_diamond");
  step("tap 确定");
  play(2);
  EXPECT_EQ(RuneInfo(*hero, 0).curLevel, after.curLevel + 1);
  EXPECT_EQ(g_roleData->player.diamond, diamonds - price);
  step("tap baseUIBackBtn");
  step("wait 物理攻击 +");
}

TEST_F(RunesTest, NothingIsBoughtAtAnotherPriceThanWasAsked) {
  login("mid");
  int hero = RuneDataHelp::sortHeroData().front()->entry;
  g_functionType->openUIById(FunctionType::RUNE);
  step("tap btn_rune_add_hero");
  step("tap rune_hero_" + toText(hero));
  play(5);
  step("tap rune_0");
  step("wait food_40005");
  step("tap food_40005");
  play(0.2f);
  int64_t diamonds = g_roleData->player.diamond;
  step("tap btn_rune_diamond");
  // The click goes to the button itself, since the question now open would be in the way of a tap.
  dynamic_cast<Button&>(*findShown("btn_rune_gold").at(0)).click();  // the rune grows while the player is asked
  play(2);
  step("tap 确定");
  play(2);
  // The price that was agreed to belongs to the level before the feeding, so confirming it must
  // buy nothing.
  EXPECT_EQ(g_roleData->player.diamond, diamonds);
}

TEST_F(RunesTest, AQuickFingerInTheLessonFeedsTheRuneTwice) {
  login("mid");
  constexpr int kStone = 40001;
  int64_t stones = g_roleData->getItemNum(kStone);
  step("guide 12610");
  // Sixty rounds of 0.38 seconds give the lesson about 23 seconds. The hand is tapped whenever it
  // shows, faster than a careful player would.
  for (int i = 0; i < 60; ++i) {
    if (isShown("GuideHand")) step("tap GuideHand");
    play(0.38f);
  }
  EXPECT_EQ(g_roleData->getItemNum(kStone), stones - 2);
}

TEST_F(RunesTest, AFullRuneWaitsForItsHeroAndStonesSuitTheirLevels) {
  login("mid");
  Ref<ClientHero> hero = RuneDataHelp::sortHeroData().front();
  // Limits rise at certain hero levels, so 45 still counts as 40 and allows rune level 10; 50
  // would allow 15.
  hero->level = 45;
  RuneInfo rune(*hero, 0);
  LevelGain gain = rune.gain(1000000);
  EXPECT_EQ(gain.level, 10) << "all that level 40 allows";
  EXPECT_EQ(gain.exp, rune.need(10)) << "the last level is full";
  // Points beyond the limit are not taken, so the caller can tell how much of the offer was used.
  EXPECT_LT(gain.taken, 1000000);
  // Sets the rune to the very state forecast above, level 10 with its points complete, so that
  // isFull and the empty gain can be checked.
  hero->updateRune(0, 10, int(rune.need(10)));
  RuneInfo full(*hero, 0);
  EXPECT_TRUE(full.isFull());
  EXPECT_EQ(full.gain(5).taken, 0);
  EXPECT_EQ(full.limitText(), "英雄达到50级后，符文可提升至15级");
  Row stone = g_dataManager->getItemData(40003);  // from 5, below 16
  EXPECT_FALSE(RuneDataHelp::suits(stone, 4));
  EXPECT_TRUE(RuneDataHelp::suits(stone, 5));
  EXPECT_FALSE(RuneDataHelp::suits(stone, 16));
}

}  // namespace
}  // namespace zaro
