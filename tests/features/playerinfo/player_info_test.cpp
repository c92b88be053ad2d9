
/*
 * Walks through the player's own card (name, head, sound settings) and the cards of others
 * (friendly fights, slow answers). Steps work the screen, while the checks read the client's
 * player data, the media manager or the server's record. Several tests log in or start a second
 * time, to see what outlives the running client.
 */
#include "engine/button.h"
#include "engine/director.h"
#include "engine/find.h"
#include "features/arena/arena_data.h"
#include "model/role_data.h"
#include "server/game_server.h"
#include "services/media_player.h"
#include "support/game_test.h"

namespace zaro {
namespace {

using PlayerInfoTest = GameTest;

TEST_F(PlayerInfoTest, TheFirstNewNameIsFreeAndANewHeadIsSeenInTheCity) {
  login("mid");
  int64_t diamonds = g_roleData->player.diamond;
  step("tap player_head");
  step("tap btn_name");
  step("wait 首次改名免费");
  // Eight characters against a limit of six: the name is refused, and the later rename must still
  // be free.
  step("type input 名字实在是太长了");
  step("tap btn_ok");
  step("wait 名字不能超过6个字");
  step("tap btn_cancel");
  play(1);
  step("tap btn_name");
  step("type input 北境来客");
  step("tap btn_ok");
  step("wait 改名成功");
  play(1);
  EXPECT_EQ(g_roleData->player.nickname, "北境来客");
  EXPECT_EQ(g_roleData->player.diamond, diamonds);
  step("tap btn_name");
  // The free change is used up, so the same button now names a price; the test cancels and pays
  // nothing.
  step("wait 改名需要花费");
  step("tap btn_cancel");
  play(1);
  step("tap btn_head");
  step("wait head_3_1");
  step("tap head_3_1");
  play(1);
  EXPECT_EQ(g_roleData->player.avatar, 3);
  EXPECT_EQ(g_roleData->player.avatar_type, 1);
}

TEST_F(PlayerInfoTest, AWinterDressIsNotWornAllTheYear) {
  server_->web().announceFestival("1");  // it is Christmas
  login("max");
  step("tap player_head");
  step("tap btn_head");
  play(1);
  // The button is looked up in the whole tree and clicked directly, so it need not be within reach
  // of a tap.
  engine_->director().topNode().childByName<Button>("head_7020001_3")->click();
  play(1);
  EXPECT_EQ(g_roleData->player.avatar, 7020001);
  // The client wears 7020001 while the server keeps 702000, the same number without its last
  // digit.
  EXPECT_EQ(server_->players().findByName("max")->info().avatar(), 702000);
}

TEST_F(PlayerInfoTest, MusicStaysOffAfterARestart) {
  login("mid");
  step("tap player_head");
  step("tap setting_10200");
  step("tap SWITCH_MUS");
  EXPECT_FALSE(g_mediaManager->isOnBackMus());
  start("mid");
  EXPECT_FALSE(g_mediaManager->isOnBackMus());
  // Sound effects are still on, so the switch touched the music alone and the restart did not
  // silence everything.
  EXPECT_TRUE(g_mediaManager->isOnAllEffect());
}

TEST_F(PlayerInfoTest, AFriendlyFightLeadsBackToTheListItCameFrom) {
  login("max");
  openArena();
  step("wait topBtnClick_3");
  play(2);
  step("tap topBtnClick_3");
  step("wait RankRow2");
  step("tap RankRow2");
  step("wait btn_challenge");
  // Noted before the challenge, since the fight must use up exactly one of these.
  int left = g_roleData->stats.challengeNum;
  step("tap btn_challenge");
  step("wait 切磋吗");
  step("tap 确定");
  play(1);
  step("tap btn_one");
  step("tap btn_fight");
  step("wait returnBtn 180");
  step("tap returnBtn");
  step("wait RankRow2");
  EXPECT_EQ(g_roleData->stats.challengeNum, left - 1);
  EXPECT_EQ((*g_arenaData)->daily_count(), 0);  // it costs no attack
  step("tap RankRow2");
  step("wait 冷却");
  // The new login replaces the client's data, so the pause checked next has come from the server.
  login("max");
  EXPECT_FALSE(g_roleData->player.checkChallengeNotInCD()) << "a restart is no way around the pause";
}

TEST_F(PlayerInfoTest, AnotherPlayersCardHasAWayOutBeforeTheServerAnswers) {
  login("mid");
  step("tap mainBtnRank");
  step("wait top_row_3");
  play(1);
  // The answer is held back far longer than the test runs, so both cards below are left while
  // still unanswered: the first with back, the second with its close button.
  step("server delay 1000");
  step("tap top_row_2");
  play(0.5f);
  step("back");
  step("wait top_row_3 1");
  play(1);
  step("tap top_row_3");
  step("wait baseUICloseBtn 3");
  step("gone 无 1");  // nobody knows yet
  step("tap baseUICloseBtn");
  step("wait top_row_3 1");
}

}  // namespace
}  // namespace zaro
