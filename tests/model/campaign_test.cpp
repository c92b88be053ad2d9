/*
 * Tests what the client knows of campaign and tower progress without any server. A made-up record
 * is handed to the role data as at a login, and ends of fights are sent as events. The level model
 * hears of both and answers which stages are open, how many attempts are left and which boxes
 * wait. Each test builds on the state its earlier fights left, so the order of calls matters.
 */
#include "fixture.h"
#include "model/fight_data.h"
#include "services/kinds.h"
#include "tables/row_kinds.h"

namespace zaro {
namespace {

class CampaignTest : public ModelTest {
 protected:
  // Starts from the fixture's record and replaces the progress. Stages without a pair in the list
  // have no stars entered.
  void login(int lastLevel, int lastElite, std::initializer_list<std::pair<int, int>> stars) {
    auto player = record();
    player.mutable_player()->set_last_level(lastLevel);
    player.mutable_player()->set_last_elite(lastElite);
    for (auto [stage, star] : stars) {
      auto* level = player.add_levels();
      level->set_level(stage);
      level->set_star(star);
    }
    role_->updateData(player);
  }
  // No fight takes place: the event carries the stage, the outcome and the stars, as if one had
  // just ended.
  void fight(int stage, bool win, int star) {
    auto input = std::make_shared<FightData>();
    input->fightType = FightType::MAIN_LINE_COPY;
    input->levelEntry = stage;
    events_.dispatchEvent(FIGHT_END, {input, win, star});
  }
};

TEST_F(CampaignTest, AWonStageOpensTheNextOne) {
  login(0, 0, {});
  EXPECT_EQ(levels_->getMaxLevel(1), 10000);
  fight(10000, false, 0);
  EXPECT_EQ(levels_->getMaxLevel(1), 10000);
  fight(10000, true, 2);
  EXPECT_EQ(levels_->getMaxLevel(1), 10001);
  fight(10000, true, 3);  // again: more stars, no further stage
  // The best result stays: one star after three doesn't lower it.
  fight(10000, true, 1);
  EXPECT_EQ(levels_->getLevelByID(10000)->star, 3);
  EXPECT_EQ(levels_->getMaxLevel(1), 10001);
  fight(10001, true, 3);
  EXPECT_EQ(levels_->getMaxLevel(1), 10002);  // into the next chapter
  fight(10002, true, 3);
  EXPECT_EQ(levels_->getMaxLevel(1), 10002);  // the end
}

TEST_F(CampaignTest, EliteStagesWaitForTheCommonOneAndCountAttempts) {
  // Stage 10000 is won with all stars, yet the elite stage stays shut until 10001 is won as well.
  login(10000, 0, {{10000, 3}});
  EXPECT_EQ(levels_->getLevelStatus(110000), LevelStatus::WaitsForCommon);
  fight(10001, true, 1);
  EXPECT_EQ(levels_->getLevelStatus(110000), LevelStatus::Next);
  EXPECT_EQ(levels_->getLeftTimes(110000), 3);
  fight(110000, false, 0);
  fight(110000, true, 1);
  // A defeat costs no attempt, so one win of two fights leaves two of three.
  EXPECT_EQ(levels_->getLeftTimes(110000), 2);
  EXPECT_EQ(levels_->getLeftTimes(10001), 0);
  EXPECT_EQ(levels_->getLevelStatus(12345), LevelStatus::Missing);
}

TEST_F(CampaignTest, StarBoxesCountRepeatableStagesOnly) {
  // The stars add up to five, but only the two of 10001 count. With its third star the box is
  // reached.
  login(10001, 0, {{10000, 3}, {10001, 2}});
  EXPECT_FALSE(levels_->showBoxRedDot());  // the first stage's stars don't count
  fight(10001, true, 3);
  EXPECT_TRUE(levels_->showBoxRedDot());
  EXPECT_EQ(levels_->getLastBoxChapterIdx(), 1);
  levels_->gotBoxPrize(1);
  EXPECT_FALSE(levels_->showBoxRedDot());
}

TEST_F(CampaignTest, TheTowerWalksItsFloors) {
  login(0, 0, {});
  auto first = levels_->getLevelData(0, kTowerChapters);
  EXPECT_EQ(first.stage->entry, 80001);
  EXPECT_EQ(first.next->entry, 80002);
  EXPECT_EQ(levels_->getLevelData(80002, 0).next, nullptr);
  role_->player.last_god_level = 80002;
  // Each bit is a beaten group. Two of three aren't enough for a sweep of this chapter, even on
  // its last floor.
  role_->player.fight_status = 0b011;
  EXPECT_FALSE(role_->player.isCanSweepNpcTower(4).allowed);
  role_->player.fight_status = 0b111;
  EXPECT_TRUE(role_->player.isCanSweepNpcTower(4).allowed);
}

TEST_F(CampaignTest, NothingIsKnownBeforeALogin) {
  // No record has been handed over yet, so the questions must be answered without one.
  EXPECT_EQ(levels_->getLevelStatus(10000), LevelStatus::Missing);
  EXPECT_EQ(levels_->getLevelData(0, kCommonChapters).stage, nullptr);
  EXPECT_FALSE(levels_->showBoxRedDot());
}

}  // namespace
}  // namespace zaro
