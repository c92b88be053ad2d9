#include "engine/find.h"
#include "model/role_data.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "shell/screen_names.h"
#include "support/game_test.h"

namespace zaro {
namespace {

using GuildTest = GameTest;

// The ready player "mid" is a simple member, "max" a president.
TEST_F(GuildTest, WhoLeavesAGuildCanFoundOneAndLeadsIt) {
  login("mid");
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait build_10000");
  play(2);
  step("tap 公会大厅");
  step("wait btn_leave");
  EXPECT_TRUE(findShown("btn_applications").empty());
  step("tap btn_leave");
  step("tap 确定");
  step("gone build_10000");
  EXPECT_EQ(g_roleData->player.guild_id, 0);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);

  int64_t diamonds = g_roleData->player.diamond;
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait btn_apply");
  play(1);
  step("tap btn_create");
  play(1);
  step("tap btn_ok");  // a guild without a name isn't founded
  play(1);
  step("type input_name 夜航船");
  step("tap btn_ok");
  step("wait build_10000");
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 300);
  play(2);
  step("tap 公会大厅");
  step("wait 夜航船");
  step("wait btn_applications");
}

TEST_F(GuildTest, APresidentAcceptsPromotesAndRemoves) {
  login("max");
  g_functionType->openUIByIdNotCheck(FunctionType::Sociaty_Main_Hall);
  step("wait btn_applications");
  play(1);
  step("tap btn_applications");
  play(1);
  size_t waiting = findShown("btn_accept").size();
  step("tap btn_accept");
  play(1);
  EXPECT_LE(findShown("btn_accept").size(), waiting);
  step("tap btn_members");
  play(1);
  step("tap 副会长");
  play(1);
  step("tap btn_demote");
  step("tap 确定");
  step("wait 降职成功");
  step("tap 副会长");  // the other one
  play(1);
  size_t officers = findShown("副会长").size();
  step("tap btn_kick");
  step("tap 确定");
  step("wait 已将该成员移出公会");
  play(1);
  EXPECT_EQ(findShown("副会长").size(), officers - 1);
}

TEST_F(GuildTest, TheGuildsActivityGivesEachAwardOnce) {
  login("max");
  g_functionType->openUIByIdNotCheck(FunctionType::Sociaty_Main_Hall);
  step("wait btn_awards");
  play(1);
  step("tap btn_awards");
  play(1);
  size_t left = findShown("btn_claim").size();
  ASSERT_GT(left, 1u);
  step("tap btn_claim");
  play(3);
  step("tap 确定");
  play(1);
  EXPECT_EQ(findShown("btn_claim").size(), left - 1);
  step("tap btn_dialog_close");
  step("tap btn_awards");  // opened anew it is still taken
  play(1);
  EXPECT_EQ(findShown("btn_claim").size(), left - 1);
}

}  // namespace
}  // namespace zaro
