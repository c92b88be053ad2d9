#include "engine/find.h"
#include "features/arena/arena_data.h"
#include "model/role_data.h"
#include "proto/mail.pb.h"
#include "server/teams.h"
#include "shell/function_type.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class ArenaTest : public GameTest {
 protected:
  void enter(const std::string& player) {
    login(player);
    ASSERT_TRUE(g_functionType->openUIById(FunctionType::ARENA_TYPE));
    step("wait arena_attack_4");
    play(2);
  }
  // Of the player on the server.
  template <class Change>
  void change(Change change) {
    server_->perform([&] { change(*server_->players().find(g_roleData->player.id)); });
  }
};

TEST_F(ArenaTest, AnAttackIsFoughtCountedAndShownAndCanBeWatchedAgain) {
  enter("mid");
  int64_t left = g_arenaData->limits.left();
  step("tap arena_attack_4");
  play(1);
  step("tap btn_one");
  step("tap btn_fight");
  step("wait returnBtn 180");
  ASSERT_TRUE(g_arenaData->battleOver);
  bool won = g_arenaData->battleOver->fight_result() == 1;
  step("tap returnBtn");
  step(won ? "wait 挑战胜利" : "wait 挑战失败");
  EXPECT_EQ(g_arenaData->limits.left(), left - 1);
  play(3);
  if (!findShown("btn_new_rank_ok").empty()) step("tap btn_new_rank_ok");
  step("tap arena_attack_4");  // too early for another one
  step("wait 冷却中，花费10钻石立即清除");
  step("tap 确定");
  step("wait 冷却已清除");
  step("tap topBtnClick_4");
  step("wait report_look_0");
  step("tap report_look_0");
  step("wait returnBtn 180");
  step(won ? "gone 胜败乃兵家常事" : "wait 胜败乃兵家常事");
  step("tap returnBtn");
  step("wait arena_attack_4");
  EXPECT_EQ(g_arenaData->limits.left(), left - 1);
}

TEST_F(ArenaTest, ItsGuideIsOverWhenTheDefenceIsSaved) {
  login("mid");
  step("guide 11700");
  for (int i = 0; i < 4; ++i) {
    play(2.5f);
    step("tap GuideHand");
  }
  step("wait arena_attack_4");
  play(2);
  step("tap topBtnClick_1");
  step("wait btn_fight");
  play(1);
  EXPECT_TRUE(findShown("GuideHand").empty());
}

TEST_F(ArenaTest, TheDefenceIsSavedWhereOthersMeetIt) {
  enter("mid");
  LineUp before = g_arenaData->defence;
  step("tap topBtnClick_1");
  step("wait btn_fight");
  play(1);
  step("drag Rect_Coin_1 -120 0");  // behind
  step("tap btn_fight");
  step("wait 防守阵容已保存");
  EXPECT_EQ(g_arenaData->defence.heroes[3], before.heroes[0]);
  change([&](server::Player& player) { EXPECT_EQ(server::defence(player).heroes(3), before.heroes[0]); });
}

TEST_F(ArenaTest, AScoreRewardIsTakenOnce) {
  enter("mid");
  change([](server::Player& player) { player.state<proto::ArenaState>().set_score(450); });
  step("tap baseUIBackBtn");
  g_functionType->openUIById(FunctionType::ARENA_TYPE);
  step("wait arena_attack_4");
  play(2);
  int64_t gold = g_roleData->player.gold;
  step("tap topBtnClick_5");
  play(1);
  step("tap GET_REWARD_BTN2");
  step("wait 积分不足");
  step("tap GET_REWARD_BTN1");
  play(3);
  EXPECT_EQ(g_roleData->player.gold, gold + 10000);
  EXPECT_FALSE(g_arenaData->checkIsCouldReward());
  step("tap 确定");
  step("gone GET_REWARD_BTN1");
}

TEST_F(ArenaTest, TheNextDayBringsALetterForTheRank) {
  enter("mid");
  auto letters = [&] {
    int count = 0;
    change([&](server::Player& player) { count = player.state<proto::MailsRes>().mails_size(); });
    return count;
  };
  int before = letters();
  change([](server::Player& player) { player.state<proto::Account>().set_new_day(1); });
  step("tap topBtnClick_3");
  step("wait RankRow1");
  EXPECT_EQ(letters(), before + 1);
}

}  // namespace
}  // namespace zaro
