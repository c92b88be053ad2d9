// A week of each war with players of two guilds: each comes with his own client, the other one is away meanwhile.
#include "features/guildwar/war_test.h"
#include "net/net_manager.h"
#include "proto/mail.pb.h"
#include "support/fight_test.h"

namespace zaro {
namespace {

// Lets days and whole seasons pass over two players, mid and max, who log in by turns, and checks
// what each finds in his letters. come() brings one player's client to the map, sleep() moves the
// days on, and letters() reads the server's mail, so it also works for the one who is away.
// Several checks are made on two visits in a row, because a payment must not be repeated when its
// receiver comes back.
constexpr int kCoral = 70002;
constexpr int64_t kDay = 86400;

class WarWeekTest : public OnWarMap<FightTest> {
 protected:
  // Finds a player by name, whether or not he is the one logged in; the base class knows just the
  // one whose client is running.
  server::Player& player(const std::string& name) { return *server_->players().findByName(name); }

  void come(const std::string& name, War war) { enter(war, name); }
  struct Letters {
    int number = 0;
    int64_t coral = 0;
  };
  // Counts the letters with this title and adds up the coral in them. Other gifts are left out of
  // the sum, but their letters still count.
  Letters letters(const std::string& name, const std::string& title) {
    Letters all;
    for (auto& mail : player(name).state<proto::MailsRes>().mails()) {
      if (mail.subject() != title) continue;
      ++all.number;
      for (auto& gift : mail.attachments())
        if (gift.refer() == kCoral) all.coral += gift.amount();
    }
    return all;
  }

  // Beats a mine's defence and stays there.
  void conquer(const proto::HeldMine& mine) {
    // After the victory a defence has to be lined up and saved, and the way back to the island
    // shows that this is done.
    openMineAttack({mine.island(), mine.id(), mine.idx()});
    fightOn();
    step("wait btn_save 60");
    play(1);
    step("tap btn_one");
    play(1);
    step("tap btn_save");
    step("wait mine_1");
  }
};

TEST_F(WarWeekTest, AMineIsTakenLostAndGivenUpAndPaysEachOfItsOwners) {
  come("mid", War::First);
  proto::HeldMine* mine = nullptr;
  // His and the rival's mines are freed before the choice in the same pass, so a mine just freed
  // on island 102 may be chosen too.
  for (auto& one : *server::warWorld(*server_).mutable_mines()) {
    if (one.owner() == player("mid").id() || one.owner() == player("max").id()) one.clear_owner();  // theirs by chance
    if (!mine && one.island() == 102 && !one.owner()) mine = &one;
  }
  ASSERT_TRUE(mine);
  conquer(*mine);
  EXPECT_EQ(mine->owner(), player("mid").id());
  int64_t begin = server_->now();

  sleep(1);
  come("max", War::First);
  conquer(*mine);
  EXPECT_EQ(mine->owner(), player("max").id());
  // The loser has the rest, although he is away, and hears of it once.
  constexpr int kLeast = 12, kMost = 18;  // an hour
  Letters rest = letters("mid", "矿点产出");
  double hours = double(server_->now() - begin) / 3600;
  // The yield per hour lies between 12 and 18. After 25 hours that means more than 288, with one
  // hour of slack, and less than 450.
  EXPECT_GT(rest.coral, int64_t(hours * kLeast) - kLeast);
  EXPECT_LT(rest.coral, int64_t(hours * kMost));
  come("mid", War::First);
  EXPECT_EQ(letters("mid", "矿点产出").coral, rest.coral);
  EXPECT_EQ(player("mid").state<proto::WarMember>().records(0).enemy_nickname(), player("max").info().nickname());

  // From here the count runs for the new owner, from the moment the server says he took the mine.
  begin = mine->since();
  sleep(3);
  come("max", War::First);
  EXPECT_EQ(letters("max", "矿点产出").number, 1) << "for all mornings that he was away";
  play(2);
  proto::WarGiveUpReq giveUp;
  giveUp.set_mine_id(mine->id());
  // Sent over the client's connection without a window. Giving up pays what is still owed, so the
  // sum below covers the whole time of holding.
  g_socketManager->request<proto::WarGiveUpRes>(giveUp, nullptr, {});
  play(2);
  EXPECT_EQ(mine->owner(), 0);
  hours = double(server_->now() - begin) / 3600;
  EXPECT_GT(letters("max", "矿点产出").coral, int64_t(hours * kLeast) - 2);
  EXPECT_LT(letters("max", "矿点产出").coral, int64_t(hours * kMost));

  // The rewards of the days and of the season find both, once.
  int before = letters("mid", "群岛争霸奖励").number;
  // The division cuts off the part of a day, and one more day leads past the end: with two and a
  // half days left it sleeps three.
  sleep(int((server::seasonEnd(*server_) - server_->now()) / kDay) + 1);
  for (auto* name : {"mid", "max"}) come(name, War::First);
  EXPECT_EQ(letters("mid", "群岛争霸奖励").number, before + 2) << "chests that nobody opened, and the season";
  int all = letters("mid", "群岛争霸奖励").number;
  come("mid", War::First);
  EXPECT_EQ(letters("mid", "群岛争霸奖励").number, all);
}

// A season ends at 05:00, and nobody fights in the night before.
TEST_F(WarWeekTest, ASeasonEndsIsSettledAndBeginsAnew) {
  constexpr int64_t kHour = 3600;
  constexpr std::pair<int, const char*> kStates[] = {{6, "赛季已结束"}, {2, "赛季结算中"}, {0, "新赛季即将开始"}};
  come("mid", War::Second);
  server::GuildRanking ranking;
  // The hours have to fall, since time only runs forward. For 6 the loop stops when at most seven
  // hours are left, in steps of ten minutes, so between 22:00 and 22:10 for an end at 05:00.
  for (auto& [hours, text] : kStates) {
    game_->app = nullptr;
    while (server::seasonEnd(*server_) - server_->now() > (hours + 1) * kHour) engine_->frame(600, false);
    login("mid");
    g_warEntry->enter(War::Second);
    step(std::string("wait ") + text);
    EXPECT_FALSE(g_war);
    auto now = server::guildsByMerit(server::spardaWorld(*server_).merits(), false);
    // The first round notes the ranking; the later ones must find the same.
    if (ranking.empty()) ranking = now;
    EXPECT_EQ(ranking, now) << "nobody earns merits by then";
  }
  sleep(1);
  come("mid", War::Second);
}

TEST_F(WarWeekTest, WhatIsGatheredComesHomeLessWhatWasRobbed) {
  come("mid", War::Second);
  auto& war = server::spardaWorld(*server_);
  // Searches anew at each call, because the mine may be gone after a robbery or a night; null
  // means that he has none.
  auto ofMid = [&]() -> proto::Dig* {
    for (auto& dig : *war.mutable_digs())
      if (dig.owner() == player("mid").id()) return &dig;
    return nullptr;
  };
  ASSERT_TRUE(ofMid()) << "whoever comes for the first time has a mine";
  int id = ofMid()->id();
  int64_t before = ofMid()->lost();

  come("max", War::Second);
  openMine2(id);
  step("wait btn_attack");
  play(1);
  step("tap btn_attack");
  step("wait btn_giveup");
  robTeamAfterTeam();
  // A robbery takes from the yield but doesn't end the mine, which goes on until its time is over.
  ASSERT_TRUE(ofMid());
  EXPECT_GT(ofMid()->lost(), before);
  EXPECT_FALSE(player("mid").state<proto::SpardaMember>().records(0).is_win());

  sleep(1);
  for (int visit = 0; visit < 2; ++visit) {
    come("mid", War::Second);
    // The gathering ended while he was away. One letter comes for it, and a second visit must not
    // bring another.
    EXPECT_EQ(letters("mid", "采集完成").number, 1);
  }
  EXPECT_FALSE(ofMid());
  sleep(int((server::seasonEnd(*server_) - server_->now()) / kDay) + 1);
  for (int visit = 0; visit < 2; ++visit) {
    come("mid", War::Second);
    EXPECT_EQ(letters("mid", "群岛争霸奖励").number, 1);
  }
}

}  // namespace
}  // namespace zaro
