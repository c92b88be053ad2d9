// Battles as players fight them: from the line-up to the city, with the server's word on the result.
#include "battle/scene/battle_scene.h"
#include "engine/director.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "proto/server_state.pb.h"
#include "services/data_manager.h"
#include "shell/function_type.h"
#include "shell/guide/guide.h"
#include "shell/open/level_line_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

class FightTest : public GameTest {
 protected:
  void enterStage(int stage) {
    FightType::setAuto(FightType::MAIN_LINE_COPY, g_roleData->player.username, true);
    g_systemEventManager->openUI(UI_LEVEL_LINE, LevelLineOpen{.dstLevel = stage});
    play(1.5f);
    step("tap btn_one");
    step("tap btn_fight");
    playUntil([] { return scene() != nullptr; }, 10);
    ASSERT_TRUE(scene());
  }
  static BattleScene* scene() { return dynamic_cast<BattleScene*>(g_RPGGame->scene()); }
  bool playUntil(const std::function<bool()>& reached, float seconds) {
    for (float passed = 0; passed < seconds && !reached(); passed += 0.5f) play(0.5f);
    return reached();
  }
  bool fightOn() {
    return playUntil([] { return !scene() || engine().director().runningScene()->childByName("returnBtn"); }, 600);
  }
  void goOn() {
    if (!scene()) return;
    play(5);
    step("tap returnBtn");
    play(1);
  }
};

TEST_F(FightTest, AStageIsFoughtPaidAndLeft) {
  login("mid");
  int64_t gold = g_roleData->player.gold;
  int stage = int(g_roleData->player.last_level);
  enterStage(stage);
  ASSERT_TRUE(fightOn());
  goOn();
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
  EXPECT_GT(g_roleData->player.gold, gold);
}

TEST_F(FightTest, ALinkLostBeforeTheEndCostsNothing) {
  login("mid");
  int stage = int(g_roleData->player.last_level);
  Row row = g_dataManager->getRow("stage_info", stage, "entry");
  enterStage(stage);
  int64_t gold = g_roleData->player.gold, energy = g_roleData->player.energy;
  step("server stop");
  play(20);
  step("server start");
  ASSERT_TRUE(fightOn());
  goOn();
  EXPECT_EQ(g_roleData->player.gold, gold + row.integer("gold"));
  EXPECT_LT(g_roleData->player.energy, energy);
}

TEST_F(FightTest, AResultThatDidNotArriveIsSentAgain) {
  login("mid");
  int stage = int(g_roleData->player.last_level);
  enterStage(stage);
  int64_t gold = g_roleData->player.gold;
  step("server stop");
  step("wait 重试 600");
  step("server start");
  step("tap 重试");
  ASSERT_TRUE(fightOn());
  goOn();
  EXPECT_EQ(g_roleData->player.gold, gold + g_dataManager->getRow("stage_info", stage, "entry").integer("gold"));
}

TEST_F(FightTest, AnAnswerThatComesWhileThePlayerIsAskedIsShownAllTheSame) {
  login("mid");
  int stage = int(g_roleData->player.last_level);
  enterStage(stage);
  int64_t gold = g_roleData->player.gold;
  ASSERT_TRUE(
      playUntil([] { return scene()->battle() && scene()->battle()->done && scene()->fight().isLastWave(); }, 600));
  step("server delay 30");
  engine_->scheduler().setTimeScale(4);  // answers are late by the machine's clock
  step("wait 重试 30");
  engine_->scheduler().setTimeScale(1);
  step("server delay 0");
  step("gone 重试 30");
  EXPECT_FALSE(MMAlert::current());
  ASSERT_TRUE(fightOn());
  goOn();
  EXPECT_EQ(g_roleData->player.gold, gold + g_dataManager->getRow("stage_info", stage, "entry").integer("gold"));
}

TEST_F(FightTest, AResultThatTheServerDoubtsDoesNotCount) {
  login("mid");
  enterStage(int(g_roleData->player.last_level));
  int64_t gold = g_roleData->player.gold, energy = g_roleData->player.energy;
  server_->perform([&] {
    auto& ticket = server_->players().find(g_roleData->player.id)->state<proto::FightTicket>();
    for (auto& unit : *ticket.mutable_units()->mutable_team_base()->mutable_units()) unit.mutable_unit()->set_max_hp(1);
  });
  ASSERT_TRUE(playUntil([] { return MMAlert::current() != nullptr; }, 600));
  step("wait 战斗结果校验未通过");
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
  EXPECT_EQ(g_roleData->player.gold, gold);
  EXPECT_EQ(g_roleData->player.energy, energy);
}

TEST_F(FightTest, ItHoldsStillUntilThePlayerDecides) {
  login("mid");
  enterStage(int(g_roleData->player.last_level));
  ASSERT_FALSE(scene()->isFighting());
  step("back");
  EXPECT_FALSE(MMAlert::current()) << "the figures would walk on behind it";
  ASSERT_TRUE(playUntil([] { return scene()->isFighting(); }, 30));
  step("back");  // as the stop button
  step("wait 确定退出战斗吗");
  int ticks = scene()->battle()->ticks;
  play(3);
  step("background 60");
  EXPECT_EQ(scene()->battle()->ticks, ticks);
  MMAlert::current()->clear();
  scene()->resumeFighting();
  play(1);
  EXPECT_EQ(scene()->battle()->ticks, ticks + 30);
  int64_t gold = g_roleData->player.gold;
  step("tap stopBtn");
  step("tap 确定");
  play(1);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
  EXPECT_EQ(g_roleData->player.gold, gold);
}

TEST_F(FightTest, AnArenaFightCanBeSkippedAndWatchedAgainFromItsResult) {
  login("mid");
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::ARENA_TYPE));
  step("wait arena_attack_4");
  play(2);
  step("tap arena_attack_4");
  play(1);
  step("tap btn_one");
  step("tap btn_fight");
  step("wait stopBtn 30");
  play(2);
  step("tap stopBtn");
  step("tap 确定");
  step("wait replayBtn");
  play(0.5f);
  FightInput fight = scene()->data();
  EXPECT_FALSE(scene()->battle()->done);
  step("tap replayBtn");
  play(1);
  ASSERT_TRUE(scene());
  EXPECT_EQ(scene()->data()->randoms, fight->randoms);
  EXPECT_TRUE(scene()->data()->isReporter);
  EXPECT_FALSE(fight->isReporter);
  ASSERT_TRUE(fightOn());
  EXPECT_EQ(scene()->battle()->doneTicks, fight->ticks);
  EXPECT_EQ(scene()->battle()->IsAttackerWin(), fight->fight_result == proto::FIGHT_WON);
  goOn();
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
}

TEST_F(FightTest, WhoLeavesTheFirstBattleIsStillGuided) {
  login("new");
  if (!scene()) {
    g_guide->start(10020);
  }
  ASSERT_TRUE(playUntil([] { return scene()->isFighting(); }, 60));
  scene()->typeFactory().quitFight();
  play(1);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
  EXPECT_TRUE(g_guide->isAt(10041));
}

TEST_F(FightTest, TheFirstBattleTeachesAndLeadsToTheCity) {
  login("new");
  if (!scene()) {  // players don't begin with this battle at present
    g_guide->start(10020);
  }
  ASSERT_TRUE(scene());
  std::vector<int> lessons;
  for (int second = 0; second < 600 && scene(); ++second) {
    play(1);
    if (!scene()) break;
    qx_eventManager->dispatchEvent(START_MOVE);
    for (int lesson : {10025, 10026, 10029, 10031, 10032, 10033, 10037}) {
      if (!g_guide->isAt(lesson) || std::count(lessons.begin(), lessons.end(), lesson)) continue;
      lessons.push_back(lesson);
      step("back");
      EXPECT_FALSE(MMAlert::current()) << "the fight would go on behind the lesson";
      Node* target = g_guide->target(lesson);
      Vec2 point = target->parent()->toWorld(target->position());
      step(format("tap %d %d", int(point.x), int(point.y) + 30));
      break;
    }
    // A keen player casts whatever can be cast, but leaves the boss the time to show what he can do.
    if (scene()->isFighting() && lessons.size() != 6) {
      for (auto& unit : scene()->fight().attackers().units)
        if (unit && !unit->isAngel()) scene()->battle()->manualSi(*unit, *unit->spells[1]);
    }
  }
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
  EXPECT_EQ(lessons, (std::vector<int>{10025, 10026, 10029, 10031, 10032, 10033, 10037}));
}

}  // namespace
}  // namespace zaro
