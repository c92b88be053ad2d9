/*
 * Checks the ranking screen by its tabs and rows, the ladder reply behind it, and the text made of
 * a score. Most tests open the panel and then disturb the server: stopping it, slowing it or
 * changing its stored order. The server's state is altered only inside perform, and the replies
 * need some play time before they can be read.
 */
#include "base/text.h"
#include "engine/find.h"
#include "features/ranking/top_row.h"
#include "features/ranking/top_view.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/arena_state.pb.h"
#include "proto/ranking.pb.h"
#include "proto/ranking_state.pb.h"
#include "server/game_server.h"
#include "shell/function_type.h"
#include "support/game_test.h"

namespace zaro {
namespace {

using RankingTest = GameTest;

TEST_F(RankingTest, EachRankingHasItsRowsAndLeadsToThePlayersCard) {
  login("max");
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::Top_Panel));
  step("wait top_row_1");
  for (const char* tab : {"btn_area", "btn_only", "btn_amount", "btn_god_pve"}) {
    step(std::string("tap ") + tab);
    play(1);
    EXPECT_TRUE(isShown("top_row_2")) << tab;
  }
  // With the server gone, the rows of btn_group can come only from what the client already holds.
  server_->stop();  // what was shown once is known
  step("tap btn_group");
  step("wait top_row_2");
  server_->start();
  play(5);
  step("tap btn_area");
  play(1);
  step("tap top_row_1");  // the player himself
  play(1);
  // A tap on one's own row opens no card, so the list is still there for the next tap.
  EXPECT_TRUE(isShown("top_row_2"));
  step("tap top_row_2");
  step("wait 切磋");
}

TEST_F(RankingTest, WhoHasClimbedSinceTheDayBeganRises) {
  login("mid");
  // An old day makes the standings due for renewal. The pause after it lets the server note the
  // present order before the order changes; otherwise the old ranks would already contain the
  // climb.
  server_->perform([&] { server_->players().world().state<proto::Standings>().set_day(1); });  // yesterday
  play(2);
  server_->perform([&] {
    auto& order = *server_->players().world().state<proto::ArenaOrder>().mutable_players();
    // The fifth moves to the front and the first four slip one down: a b c d e f becomes e a b c d
    // f. The old ranks therefore read 5, 1, 2, 3, 4, 6.
    std::rotate(order.begin(), order.begin() + 4, order.begin() + 5);  // the fifth beats the first
  });
  g_functionType->openUIById(FunctionType::Top_Panel);
  step("wait top_row_1");
  proto::ArenaLadderRes ladder;
  // The reply arrives later and is copied into the local ladder, so play has to run before the
  // ranks are read.
  g_socketManager->request<proto::ArenaLadderRes>(proto::ArenaLadderReq(), g_roleData,
                                                  [&](const proto::ArenaLadderRes& reply) { ladder = reply; });
  play(1);
  std::vector<int> before;
  for (int i = 0; i < 6; ++i) before.push_back(ladder.ladder_info(i).old_rank());
  EXPECT_EQ(before, (std::vector{5, 1, 2, 3, 4, 6}));
}

TEST_F(RankingTest, ALostRankingIsAskedForAgain) {
  login("mid");
  g_functionType->openUIById(FunctionType::Top_Panel);
  step("wait 战力");
  step("server delay 20");
  step("tap btn_only");
  step("wait 网络异常 9");
  step("tap btn_ok");
  step("server delay 0");
  step("wait 积分：");
}

TEST_F(RankingTest, ScoresReadAsTheirRankingCounts) {
  login("mid");
  g_functionType->openUIById(FunctionType::Top_Panel);
  step("wait 我的战力");
  std::string own = findShown("我的战力").front()->shownText();
  // The full-width colon takes three bytes in UTF-8, hence the 3 to reach the first digit.
  EXPECT_GT(toInt(own.substr(own.find("：") + 3)), 10000) << own;  // to the last point
  EXPECT_EQ(topScore(proto::LADDER_POWER, 10000), "10000");
  // Shortening starts above 10000 and only for power: 15000 in the arena keeps its digits.
  EXPECT_EQ(topScore(proto::LADDER_POWER, 15000), "1.5万");
  EXPECT_EQ(topScore(proto::LADDER_ARENA, 15000), "15000");
  EXPECT_EQ(topScore(proto::LADDER_TOWER, 0), "尚未挑战");
  EXPECT_EQ(topScore(proto::LADDER_TOWER, 802030), "第2章第3层");
  // A tower score that names no chapter and floor is shown as the plain number.
  EXPECT_EQ(topScore(proto::LADDER_TOWER, 7), "7");
}

}  // namespace
}  // namespace zaro
