/*
 * Plays the arena in which three teams fight at once: attacking, watching a fight, arranging the
 * defence and collecting coins. Most tests begin with enter(), which logs in and waits until the
 * opponents are shown. TopArenaOfTwoTest runs a second client beside the first, so that one player
 * is attacked while he looks on. Ranks, reports and teams are read from the server inside
 * server_->perform, and HighRanksHideSomeOfTheirTeams asks only the tables.
 */
#include "features/toparena/top_arena.h"

#include <set>

#include "engine/find.h"
#include "features/toparena/teams.h"
#include "model/role_data.h"
#include "proto/arena_state.pb.h"
#include "server/ladder.h"
#include "shell/function_type.h"
#include "support/fingers.h"
#include "support/game_test.h"
#include "support/other_game.h"

namespace zaro {
namespace {

class TopArenaTest : public GameTest {
 protected:
  // ASSERT_TRUE returns from the function it stands in, so this has to stay a void function.
  void enter(const std::string& player) {
    login(player);
    ASSERT_TRUE(g_functionType->openUIById(FunctionType::TOP_ARENA_TYPE));
    step("wait arena_attack_4");
    play(2);
  }
};

TEST_F(TopArenaTest, ThreeTeamsFightAndOneOfTheFightsIsWatched) {
  enter("max");
  step("tap arena_attack_4");
  play(1);
  step("tap btn_clash_fight");
  step("wait btn_clash_replay_3");
  play(1);
  EXPECT_TRUE(readAttackTeams());
  // The window for a new rank comes only if the fight brought one, and it would lie over the
  // replay buttons.
  if (isShown("btn_new_rank_ok")) step("tap btn_new_rank_ok");
  step("tap btn_clash_replay_1");
  step("wait returnBtn 180");
  step("tap returnBtn");
  step("wait btn_clash_replay_1");  // back at the result
  step("tap btn_clash_back");
  step("wait 4/5");
}

// The choice of arenas stays open below the top arena, and must hear that the coins were taken.
TEST_F(TopArenaTest, CoinsThatWereTakenAreAnnouncedNoMore) {
  login("mid");
  step("open 10310");
  step("wait GET_IN_BTN_CLICK");
  play(1);
  step("tap LEFT_BTN_CLICK");
  // Hides the fixture's enter() on purpose of this test: it starts from the choice of arenas and
  // doesn't log in again, so that window stays open underneath.
  auto enter = [this] {
    step("tap GET_IN_BTN_CLICK");
    step("wait arena_attack_4");
    play(2);
  };
  enter();
  step("tap baseUIBackBtn");
  step("wait 有奖励可领取");
  enter();
  step("tap topBtnClick_5");
  step("wait btn_take_coins");
  step("tap btn_take_coins");
  step("tap 确定");
  play(1);
  step("tap btn_dialog_close");
  step("tap baseUIBackBtn");
  step("wait GET_IN_BTN_CLICK");
  EXPECT_FALSE(isShown("有奖励可领取"));
}

TEST_F(TopArenaTest, OneOpponentIsMetAtATime) {
  enter("max");
  tapTogether(*engine_, "arena_attack_3", "arena_attack_4");
  play(1);
  step("tap btn_clash_back");
  play(1);
  // One tap back has to be enough. If both opponents had opened a window, a second button would
  // still be there.
  EXPECT_FALSE(isShown("btn_clash_back"));
}

struct TopArenaOfTwoTest : OtherGame, TopArenaTest {};

TEST_F(TopArenaOfTwoTest, WhoIsAttackedReadsItAndLosesHisRank) {
  enter("mid");
  server::Player &mid = *server_->players().findByName("mid"), &max = *server_->players().findByName("max");
  server_->perform([&] {
    // Each id is taken out, added at the end and turned round to the front. From a, max, b, mid
    // comes max, a, b, mid and then mid, max, a, b: mid is first and max second. Both must stand
    // in the order already, since what find() returns is erased.
    auto& order = *server_->players().world().state<proto::TopArenaOrder>().mutable_players();
    for (int64_t id : {max.id(), mid.id()}) {
      order.erase(std::find(order.begin(), order.end(), id));
      order.Add(id);
      std::rotate(order.begin(), order.end() - 1, order.end());
    }
    // Meant to put mid among those whom max can attack; the second client below goes for
    // arena_attack_1.
    max.state<proto::TopArenaState>().add_enemies(mid.id());
  });
  loginOther("max", *server_);
  for (auto* line : {"wait mainBtnJingJi", "run 1", "open 10081", "wait arena_attack_1", "run 3", "tap arena_attack_1",
                     "wait btn_clash_fight", "run 1", "tap btn_clash_fight", "wait btn_clash_replay_3 30"})
    other(line);
  step("tap topBtnClick_4");
  step("wait " + max.info().nickname());
  // The two have changed places: mid was first and now stands where max was.
  EXPECT_EQ((*g_topArena)->rank(), 2);
  // Attacker and defender each keep a report of the same clash, and both must name the same fights
  // and the same change of rank.
  server_->perform([&] {
    auto& defended = mid.state<proto::TopArenaState>().reports(0);
    auto& attacked = max.state<proto::TopArenaState>().reports(0);
    EXPECT_EQ(std::vector(defended.reporter_id().begin(), defended.reporter_id().end()),
              std::vector(attacked.reporter_id().begin(), attacked.reporter_id().end()));
    EXPECT_EQ(defended.change_rank(), attacked.change_rank());
  });
}

TEST_F(TopArenaTest, TheOrderOfTheDefenceIsSavedAndNobodyStandsInTwoTeams) {
  enter("mid");
  step("tap topBtnClick_1");
  step("tap btn_adjust");
  play(2);
  // Nothing has been moved yet, so saving must be answered with the message that the teams are
  // unchanged.
  step("tap btn_fight");
  step("wait 阵容没有变化");
  step("drag Rect_Coin_1 -120 0");
  step("tap btn_team_down");
  play(2);
  step("tap btn_one");  // the second team is full: those of the others stay where they are
  step("tap btn_fight");
  step("wait 防守阵容已保存");
  play(1);
  // The set drops a hero who is met twice, while placed counts him again. Three teams of five give
  // 15 for both; 15 placed with 14 in the set would mean that someone stands in two teams. A 0 is
  // an empty place and counts for neither.
  std::set<int> heroes;
  int placed = 0;
  server_->perform([&] {
    for (auto& team : server_->players().find(g_roleData->player.id)->state<proto::TopArenaState>().lineup()) {
      for (int hero : team.heroes()) {
        if (hero) {
          heroes.insert(hero);
          ++placed;
        }
      }
    }
  });
  EXPECT_EQ(placed, 15);
  EXPECT_EQ(heroes.size(), 15u);
}

TEST_F(TopArenaTest, CoinsComeTogetherByTheHourAndAreTakenOnce) {
  enter("mid");
  int64_t coins = g_roleData->player.toparena_money;
  step("tap topBtnClick_5");
  play(1);
  step("tap btn_take_coins");
  play(3);
  EXPECT_GT(g_roleData->player.toparena_money, coins);
  step("tap 确定");
  play(1);
  // The coins grow by the hour and were taken seconds ago, so this tap has to find none.
  step("tap btn_take_coins");
  step("wait 暂时没有可领取的巅峰币");
}

TEST_F(TopArenaTest, WhoLacksTheTeamsIsToldSo) {
  login("new");
  g_topArena->ask();
  step("wait 阵容不足");
}

TEST_F(TopArenaTest, HighRanksHideSomeOfTheirTeams) {
  login("mid");  // the tables say: up to rank 10 two teams, up to rank 100 one
  // The limits belong to the better group: rank 10 still hides two teams and 11 one, rank 100 one
  // and 101 none.
  for (int rank : {1, 2, 10}) EXPECT_EQ(getHideNum(rank), (std::vector{1, 2})) << rank;
  EXPECT_EQ(getHideNum(11), std::vector{1});
  EXPECT_EQ(getHideNum(100), std::vector{1});
  EXPECT_TRUE(getHideNum(101).empty());
}

}  // namespace
}  // namespace zaro
