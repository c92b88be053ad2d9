#include "engine/find.h"
#include "features/activities/wonderful_activity_ui.h"
#include "model/role_data.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"
#include "support/tell.h"

namespace zaro {
namespace {

using ActivitiesTest = GameTest;

TEST_F(ActivitiesTest, AReachedGoalIsClaimedAndAnOpenOneLeadsToItsFeature) {
  login("mid");
  g_functionType->openUIById(FunctionType::WONDERFUL_ACTIVITY);
  step("wait btn_event_1");
  play(1);
  int64_t diamonds = g_roleData->player.diamond;
  step("tap btn_event_1");
  play(2);
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 50);
  step("tap 确定");
  play(1);
  EXPECT_TRUE(findShown("btn_event_1").empty());
  step("tap tabRenderBtnName_4");
  step("tap btn_event_1");
  play(1);
  EXPECT_EQ(g_RPGGame->getFirstUI()->modelName, "RechargeUI");
}

TEST_F(ActivitiesTest, NothingCanBeClaimedFromAnActivityThatIsOver) {
  login("mid");
  g_functionType->openUIById(FunctionType::WONDERFUL_ACTIVITY);
  step("wait btn_event_1");
  tell(*g_activities, proto::ActivitiesRes());
  play(1);
  EXPECT_TRUE(findShown("btn_event_1").empty());
}

}  // namespace
}  // namespace zaro
