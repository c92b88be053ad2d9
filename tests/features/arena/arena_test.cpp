/*
 * Plays the arena through the real client by taps and waits, while a server in the same process
 * can be changed and read directly through server_->perform. A typical test enters the page, notes
 * some values, acts on the screen and then compares the client's g_arenaData and g_roleData with
 * the server's state. What is changed on the server behind the client's back becomes visible there
 * only after another exchange, so such tests reopen the page, ask again or open a list before they
 * look. Two tests leave the screen aside and draw opponents from a Ladder of their own. The last
 * one adds a second client, so that attacker and defender can be watched together.
 */
#include <set>

#include "engine/find.h"
#include "features/arena/arena_data.h"
#include "model/line_up.h"
#include "model/role_data.h"
#include "proto/arena_state.pb.h"
#include "proto/mail.pb.h"
#include "server/ladder.h"
#include "server/teams.h"
#include "shell/function_type.h"
#include "support/game_test.h"
#include "support/other_game.h"

namespace zaro {
namespace {

class ArenaTest : public GameTest {
 protected:
  // The assertion returns from this helper only, which is why it has to stay a void function. The
  // pause after the wait gives the page time to settle before the first tap.
  void enter(const std::string& player) {
    login(player);
    ASSERT_TRUE(g_functionType->openUIById(FunctionType::ARENA_TYPE));
    step("wait arena_attack_4");
    play(2);
  }
  // Of the player on the server.
  template <class Change>
  void change(Change change) {
    // The id comes from the client's role data, so a login must have come first. The change is
    // done when perform returns; callers read the locals it filled in the very next line.
    server_->perform([&] { change(*server_->players().find(g_roleData->player.id)); });
  }
};

TEST_F(ArenaTest, AnAttackIsFoughtCountedAndShownAndCanBeWatchedAgain) {
  enter("mid");
  int64_t left = limitsOf(**g_arenaData).left(), coins = g_roleData->player.arena_point;
  step("tap arena_attack_4");
  play(1);
  step("tap btn_one");
  step("tap btn_fight");
  step("wait returnBtn 180");
  bool won = false;
  // The fight may go either way, so the outcome is taken from the server's report and everything
  // below depends on it: 20 arena points for a win, 10 for a defeat.
  change([&](server::Player& player) { won = player.state<proto::ArenaState>().reports(0).is_win(); });
  EXPECT_EQ(g_roleData->player.arena_point, coins + (won ? 20 : 10));
  step("tap returnBtn");
  step(won ? "wait 挑战胜利" : "wait 挑战失败");
  EXPECT_EQ(limitsOf(**g_arenaData).left(), left - 1);
  play(3);
  // This dialog doesn't come after each fight, so it is closed only if it is there.
  if (isShown("btn_new_rank_ok")) step("tap btn_new_rank_ok");
  step("tap arena_attack_4");  // too early for another one
  step("wait 冷却中，花费10钻石立即清除");
  step("tap 确定");
  step("wait 冷却已清除");
  step("tap topBtnClick_4");
  step("wait report_look_0");
  step("tap report_look_0");
  step("wait returnBtn 180");
  // The words of comfort belong to a defeat, so the replay has to end as the fight did.
  step(won ? "gone 胜败乃兵家常事" : "wait 胜败乃兵家常事");
  step("tap returnBtn");
  step("wait arena_attack_4");
  // Neither clearing the cooldown nor watching the replay may use up an attempt: the count is
  // still one less than at the start.
  EXPECT_EQ(limitsOf(**g_arenaData).left(), left - 1);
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
  EXPECT_FALSE(isShown("GuideHand"));
}

TEST_F(ArenaTest, TheDefenceIsSavedWhereOthersMeetIt) {
  enter("mid");
  LineUp before = defenceOf(**g_arenaData);
  step("tap topBtnClick_1");
  step("wait btn_fight");
  play(1);
  step("drag Rect_Coin_1 -120 0");  // behind
  step("tap btn_fight");
  step("wait 防守阵容已保存");
  // Place 3 lies behind place 0, so the first hero has to turn up there after the drag.
  EXPECT_EQ(defenceOf(**g_arenaData).heroes[3], before.heroes[0]);
  // The server's copy is checked too, as that is what other players are matched against.
  change([&](server::Player& player) { EXPECT_EQ(server::defence(player).heroes(3), before.heroes[0]); });
}

TEST_F(ArenaTest, AScoreRewardIsTakenOnce) {
  enter("mid");
  change([](server::Player& player) { player.state<proto::ArenaState>().set_score(450); });
  // The score was set on the server alone; leaving the page and opening it again lets the client
  // hear of it.
  step("tap baseUIBackBtn");
  g_functionType->openUIById(FunctionType::ARENA_TYPE);
  step("wait arena_attack_4");
  play(2);
  int64_t gold = g_roleData->player.gold;
  step("tap topBtnClick_5");
  play(1);
  // 450 points are enough for the first chest but not for the second, so this one must be refused
  // before the first pays its 10000 gold.
  step("tap GET_REWARD_BTN2");
  step("wait 积分不足");
  step("tap GET_REWARD_BTN1");
  play(3);
  EXPECT_EQ(g_roleData->player.gold, gold + 10000);
  EXPECT_FALSE(checkIsCouldReward(**g_arenaData));
  step("tap 确定");
  step("gone GET_REWARD_BTN1");
}

// Wherever the player stands: four others, whom he didn't see before, and somebody above to climb past.
TEST_F(ArenaTest, EachDrawOffersOthers) {
  server::Order order;
  // The ids are added in ascending order, so each id is also its rank, and the checks below can
  // compare the two directly.
  for (int id = 1; id <= 100; ++id) order.Add(id);
  server::Ladder ladder(*server_, order, {});
  std::mt19937 random;
  for (int rank : {1, 2, 10, 55, 100}) {
    server::Order shown;
    for (int i = 0; i < 20; ++i) {
      // draw replaces the content of shown, so the former opponents have to be copied first. In
      // the first round the copy is empty and nothing can count as repeated.
      std::set<int64_t> before(shown.begin(), shown.end());
      ladder.draw(rank, shown, random);
      std::set<int64_t> now(shown.begin(), shown.end());
      // A set drops duplicates, so a size of four also proves that the four differ.
      ASSERT_EQ(now.size(), 4u) << rank;
      EXPECT_FALSE(now.contains(rank));
      EXPECT_TRUE(rank == 1 || *now.begin() < rank) << rank;
      // Ranks 1 and 2 are exempt: there a repeated opponent is accepted.
      if (rank >= 10) {
        for (int64_t id : now) EXPECT_FALSE(before.contains(id)) << id << " again, for rank " << rank;
      }
    }
  }
}

// Everybody further up would beat him.
TEST_F(ArenaTest, WhoStandsInTheLowerHalfMeetsHisNeighboursInEachDraw) {
  server::Order order;
  for (int id = 1; id <= 303; ++id) order.Add(id);
  server::Ladder ladder(*server_, order, {});
  std::mt19937 random;
  for (int rank : {200, 303}) {
    server::Order shown;
    for (int i = 0; i < 20; ++i) {
      ladder.draw(rank, shown, random);
      // The first draw must reach the next neighbour above, later ones may be one further away, as
      // the neighbour was shown just before. For rank 303, the last of all, the first draw has to
      // end with 302 and the others with 301 or 302.
      EXPECT_GE(*shown.rbegin(), rank - (i ? 2 : 1));
    }
  }
}

TEST_F(ArenaTest, AnAttackWhoseAnswerWasLostIsShownWhenItIsAskedForAgain) {
  enter("mid");
  step("tap arena_attack_1");
  play(1);
  step("tap btn_one");
  bool isEntering = false;  // while it is true, training pauses
  struct : EventTarget {
  } watcher;
  qx_eventManager->addEventListener<NoData>(LINE_BEGIN_ENTER_FIGHT, &watcher, [&](auto&) { isEntering = true; });
  qx_eventManager->addEventListener<NoData>(LINE_END_ENTER_FIGHT, &watcher, [&](auto&) { isEntering = false; });
  loseAnswer([this] { step("tap btn_fight"); });
  // The end of entering must be announced even though no answer came, or training would stay
  // paused.
  EXPECT_FALSE(isEntering);
  EXPECT_EQ((*g_arenaData)->daily_count(), 1);
  step("gone 恭喜获得 0.1");  // the fight's result will show the rewards
  // The second tap asks for the same attack again. It must lead into the fight without being
  // counted twice, so the server's daily count is still 1 below.
  step("tap btn_fight");
  step("wait stopBtn 30");
  change([](server::Player& player) { EXPECT_EQ(player.state<proto::ArenaState>().daily_count(), 1); });
}

// The player doesn't ask again: what the attack has brought is told all the same, and nothing that came later.
TEST_F(ArenaTest, AnAttackWhoseAnswerIsGivenUpTellsItsDiamonds) {
  enter("mid");
  change([this](server::Player& player) {  // whoever is attacked has one hero left
    for (int64_t enemy : player.state<proto::ArenaState>().enemies())
      server_->players().find(enemy)->state<proto::Team>().mutable_heroes()->Truncate(1);
  });
  int64_t diamonds = g_roleData->player.diamond;
  step("tap arena_attack_4");
  play(1);
  step("tap btn_one");
  loseAnswer([this] { step("tap btn_fight"); });
  // The diamonds are already in the client's account although the answer was lost; only the notice
  // about them is still owed.
  ASSERT_GT(g_roleData->player.diamond, diamonds);
  constexpr int kParcel = 50004;
  // The parcel arrives after the attack, so the notice at the end must not mention it.
  change([](server::Player& player) { player.give(ITEM_TYPE, 1, kParcel); });
  play(35);  // a heartbeat's answer tells it
  step("server stop");
  play(30);
  step("tap btn_cancel");  // he doesn't wait for the network
  step("tap baseUIBackBtn");
  step("wait 恭喜获得");
  EXPECT_FALSE(isShown("补给箱"));
}

TEST_F(ArenaTest, TheNextDayBringsLettersForRankAndScore) {
  enter("mid");
  auto letters = [&] {
    int count = 0;
    change([&](server::Player& player) { count = player.state<proto::MailsRes>().mails_size(); });
    return count;
  };
  int before = letters();
  change([](server::Player& player) {
    // With the day mark set back to 1, the next request, the one for the ranking, starts a new day
    // on the server.
    player.state<proto::Account>().set_new_day(1);
    player.state<proto::ArenaState>().set_score(700);
    player.state<proto::ArenaState>().set_prize_score(1);  // the second chest waits
  });
  step("tap topBtnClick_3");
  step("wait RankRow1");
  // One letter pays for the rank, the other for the chest that 700 points had earned but nobody
  // took. The score then starts again from zero.
  EXPECT_EQ(letters(), before + 2);
  EXPECT_EQ((*g_arenaData)->score(), 0);
}

TEST_F(ArenaTest, WhoFallsAfterTheDayBeganIsPaidForTheRankThatHeHad) {
  enter("mid");
  change([&](server::Player& player) {
    auto& order = *server_->players().world().state<proto::ArenaOrder>().mutable_players();
    auto own = std::find(order.begin(), order.end(), player.id());
    // Moves the player to the front and shifts those before him down by one: A, B, own becomes
    // own, A, B. beginDay has to run while he stands there, as it keeps his rank. The second
    // rotation then sends him to the very end, A, B, own, so a payment by the present rank would
    // show.
    std::rotate(order.begin(), own, own + 1);
    server_->beginDay(player);
    std::rotate(order.begin(), order.begin() + 1, order.end());
    // Without a mark of what has been paid, visits pays once more.
    player.state<proto::ArenaMemory>().clear_paid_until();
    server_->visits(player);
    constexpr int kFirstPrize = 500;
    auto& letter = *player.state<proto::MailsRes>().mails().rbegin();
    ASSERT_GT(letter.attachments_size(), 0);
    EXPECT_EQ(letter.attachments(0).amount(), kFirstPrize);
  });
}

// When the day began, the server was an older version, which kept no ranks.
TEST_F(ArenaTest, WhoseRankWasNotKeptIsPaidForThatOfNow) {
  enter("mid");
  change([&](server::Player& player) {
    player.state<proto::ArenaMemory>().Clear();
    int before = player.state<proto::MailsRes>().mails_size();
    server_->visits(player);
    // Only the arrival of a letter is checked, not its amount, which depends on where the player
    // stands now.
    EXPECT_EQ(player.state<proto::MailsRes>().mails_size(), before + 1);
  });
}

TEST_F(ArenaTest, WhoAttacksCannotLeaveBeforeHeHasHeard) {
  enter("mid");
  step("tap arena_attack_1");
  play(1);
  step("tap btn_one");
  step("tap baseUIBackBtn");  // before an attack the player may leave
  step("tap arena_attack_1");
  play(1);
  // The delay keeps the answer on its way while the back button is clicked. Both clicks go
  // straight to the buttons, and the fight must begin all the same.
  step("server delay 1");
  for (const char* button : {"btn_fight", "baseUIBackBtn"})  // two fingers at once
    dynamic_cast<Button*>(findShown(button).at(0))->click();
  step("wait stopBtn 30");
}

TEST_F(ArenaTest, AnOpenRankingFollowsThePlayersRank) {
  enter("mid");
  step("tap topBtnClick_3");
  step("wait RankRow1");
  step("wait 我的排名：" + toText((*g_arenaData)->rank()));
  server_->perform([&] {
    auto& order = *server_->players().world().state<proto::ArenaOrder>().mutable_players();
    // Takes the last player of the order and puts him right before our own: A, own, B, C becomes
    // A, C, own, B, so rank 2 turns into 3. If the player were last himself, nothing would move.
    std::rotate(std::find(order.begin(), order.end(), g_roleData->player.id), order.end() - 1, order.end());
  });
  g_arenaData->ask();
  // The expected text is built before the answer to ask has come in, so rank() is still the old
  // one and needs the added 1.
  step("wait 我的排名：" + toText((*g_arenaData)->rank() + 1));
}

struct ArenaOfTwoTest : OtherGame, ArenaTest {};

TEST_F(ArenaOfTwoTest, WhoIsAttackedSeesItAndBothReadTheSameReport) {
  std::string attacker, defender;
  // Looks both players up afresh on each call, notes their nicknames for the checks on screen, and
  // hands over mid with his state, then max with his.
  auto states = [&](auto use) {
    server_->perform([&] {
      server::Player &mid = *server_->players().findByName("mid"), &max = *server_->players().findByName("max");
      attacker = max.info().nickname();
      defender = mid.info().nickname();
      use(mid, mid.state<proto::ArenaState>(), max, max.state<proto::ArenaState>());
    });
  };
  enter("mid");
  states([&](auto& mid, auto&, auto& max, auto& attacks) {
    auto& order = *server_->players().world().state<proto::ArenaOrder>().mutable_players();
    // Each one is taken out, added at the end and rotated to the front, so the one handled last
    // stands first: mid is 1 and max is 2. The win of max then swaps them.
    for (int64_t id : {max.id(), mid.id()}) {
      order.erase(std::find(order.begin(), order.end(), id));
      order.Add(id);
      std::rotate(order.begin(), order.end() - 1, order.end());
    }
    // Max counts as having been first before, so his win sets no new record; the taps below don't
    // reckon with btn_new_rank_ok.
    attacks.set_best_rank(1);
    attacks.add_enemies(mid.id());
  });
  g_arenaData->ask();
  play(1);
  EXPECT_EQ((*g_arenaData)->rank(), 1);
  loginOther("max", *server_);
  for (auto* line : {"wait mainBtnJingJi", "run 1", "open 10080", "wait arena_attack_1", "run 3", "tap arena_attack_1",
                     "wait btn_one", "run 1", "tap btn_one", "run 1", "tap btn_fight", "wait stopBtn 30"})
    other(line);
  play(1);
  // The defender's client must learn of the lost rank although the test doesn't ask for it here.
  EXPECT_EQ((*g_arenaData)->rank(), 2);
  step("tap topBtnClick_4");
  step("wait " + attacker);
  for (auto* line : {"wait returnBtn 180", "tap returnBtn", "wait 挑战胜利", "run 3", "tap topBtnClick_4"}) other(line);
  other("wait " + defender);
  states([](auto&, const proto::ArenaState& defends, auto&, const proto::ArenaState& attacks) {
    EXPECT_EQ(defends.reports(0).reporter_id(), attacks.reports(0).reporter_id());
    EXPECT_FALSE(defends.reports(0).is_win());
  });
}

}  // namespace
}  // namespace zaro
