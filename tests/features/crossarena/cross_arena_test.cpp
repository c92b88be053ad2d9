/*
 * Plays fights in the arena through its windows and checks what the server remembers and what the
 * client shows afterwards. Server state is edited inside server_->perform and read back as a copy
 * through state(). A test logs in first, since the player is looked up by the id that the login
 * leaves in g_roleData. Then it either enters the arena's own window or sets an enemy beforehand,
 * which makes the same call open the line-up instead; fight() goes on from the line-up in both
 * cases.
 */
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/arena_state.pb.h"
#include "proto/crossarena.pb.h"
#include "proto/crossarena_state.pb.h"
#include "proto/mail.pb.h"
#include "server/game_server.h"
#include "shell/function_type.h"
#include "support/fight_test.h"

namespace zaro {
namespace {

class CrossArenaTest : public FightTest {
 protected:
  // The copy is made inside perform, so an expectation compares one settled snapshot and changes
  // to the result don't reach the server.
  proto::CrossArenaState state() {
    proto::CrossArenaState state;
    server_->perform([&] { state = player().state<proto::CrossArenaState>(); });
    return state;
  }
  server::Player& player() { return *server_->players().find(g_roleData->player.id); }
  // Works only while no enemy is set: with one, the line-up opens and the button awaited here
  // doesn't come.
  void enter() {
    ASSERT_TRUE(g_functionType->openUIById(FunctionType::KUA_SERVER_ARENA));
    step("wait kfArena_btn_reward_click");
    play(1);
  }
  // From the line-up, as soon as it is there.
  void fight() {
    step("wait btn_one 20");
    play(1);
    step("tap btn_one");
    play(1);
    step("tap btn_fight");
  }
  // The weakest player of the world waits: the arena leads straight to the line-up.
  void findWeakest() {
    server_->perform([&] {
      auto& state = player().state<proto::CrossArenaState>();
      // Levels of 1 or from 1000 up are passed over, and of equals the first one found stays.
      // Levels 1, 30, 12, 12 choose 30, then the first 12. If nobody fits, the enemy remains as it
      // was.
      int least = 1000;
      for (int64_t id : server_->players().all()) {
        if (int level = server_->players().find(id)->info().level(); level < least && level > 1) {
          least = level;
          state.set_enemy(id);
        }
      }
    });
  }
};

TEST_F(CrossArenaTest, AWonFightWithAHiredHeroGivesAStarAndCanBeWatched) {
  login("mid");
  findWeakest();
  server_->perform([&] {
    auto& state = player().state<proto::CrossArenaState>();
    // A hero whom the player hasn't got is for hire.
    for (int64_t id : server_->players().all()) {
      for (auto& hero : server_->players().find(id)->record().heroes()) {
        // The first offer fills the list and so shuts out every later hero, which leaves one for
        // hire. The loop meets the player himself too, but his own heroes fail the second
        // condition.
        if (!state.mercenaries().empty() || player().hero(hero.entry())) continue;
        proto::BattlefieldMercenary& offer = *state.add_mercenaries();
        offer.set_entry(hero.entry());
        offer.set_renter(id);
        offer.set_price(1000);
        offer.set_quality(10);
      }
    }
  });
  int64_t gold = g_roleData->player.gold;
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::KUA_SERVER_ARENA));
  step("wait left_hero_coin_1");  // straight to the line-up
  play(1);
  step("tap left_hero_coin_1");
  play(1);
  step("tap hire_hero_1");
  play(1);
  step("tap btn_one");
  step("tap btn_fight");
  step("wait 助战");
  step("tap 确定");
  step("wait returnBtn 200");
  // Exactly the price of 1000 set above is gone, so gold has to be read before the hero is hired.
  EXPECT_EQ(g_roleData->player.gold, gold - 1000);
  EXPECT_EQ(state().medal_star(), 1);
  play(1);
  step("tap returnBtn");
  step("wait 9/10");
  step("tap kfArena_btn_battle_record_click");
  step("wait report_look_0");
  play(1);
  step("tap report_look_0");
  step("wait returnBtn 200");
  // The words of consolation belong to a defeat, so they mustn't stand under the replay of a won
  // fight.
  step("gone 胜败乃兵家常事");
  // Watching the record plays the fight again but doesn't count it again.
  EXPECT_EQ(state().medal_star(), 1);
}

TEST_F(CrossArenaTest, WhoLeavesAFightHasLostIt) {
  login("mid");
  enter();
  // With no stars a loss couldn't be seen; from two it leads to one.
  server_->perform([&] { player().state<proto::CrossArenaState>().set_medal_star(2); });
  step("tap btn_start_search");
  fight();
  step("wait stopBtn 30");
  play(5);
  step("tap stopBtn");
  step("wait 判负");
  step("tap btn_ok");
  step("wait 9/10 15");
  EXPECT_EQ(state().medal_star(), 1);
  EXPECT_EQ(state().enemy(), 0);
}

TEST_F(CrossArenaTest, WhatCouldNotBeToldCountsWithTheNextLogin) {
  login("mid");
  server_->perform([&] { player().state<proto::CrossArenaState>().set_medal_star(2); });
  // Sets the enemy while the server still runs, and stops it only when the fight is on screen. The
  // server thus knows that the fight has begun but can't hear how it ends.
  auto beginAndLoseTheLink = [&] {
    findWeakest();
    ASSERT_TRUE(g_functionType->openUIById(FunctionType::KUA_SERVER_ARENA));
    fight();
    step("wait stopBtn 30");
    step("server stop");
  };
  beginAndLoseTheLink();
  step("tap stopBtn");
  step("tap btn_ok");
  step("server start");
  login("mid");
  EXPECT_EQ(state().medal_star(), 1) << "who leaves has lost, whatever he does with the link";
  beginAndLoseTheLink();
  step("tap autoBtn");
  // The fight runs to its end, and only then does the client find that it can't deliver the
  // result.
  step("wait 重试 600");
  step("tap 返回主城");
  step("server start");
  login("mid");
  // The loss took the stars from 2 to 1, and this win brings them back to 2.
  EXPECT_EQ(state().medal_star(), 2) << "that one was fought, and won";
}

TEST_F(CrossArenaTest, ASeasonEndsWithALetterAndNewMedals) {
  login("mid");
  enter();
  auto letters = [&] {
    int count = 0;
    server_->perform([&] {
      auto& mails = player().state<proto::MailsRes>().mails();
      count = int(
          std::count_if(mails.begin(), mails.end(), [](auto& mail) { return mail.subject() == "跨服竞技场赛季奖励"; }));
    });
    return count;
  };
  // Setting the remembered season back makes the present one look later: with 5 stored and
  // seasonsLater 1, memory says 4 while the calendar still says 5. With 0 only the day is new. The
  // visit to the battle record lets the change take effect before the caller looks.
  auto beginDay = [&](int seasonsLater) {
    server_->perform([&] {
      auto& memory = player().state<proto::CrossArenaMemory>();
      memory.set_season(memory.season() - seasonsLater);
      player().state<proto::Account>().set_new_day(1);
    });
    step("tap kfArena_btn_battle_record_click");
    play(1);
    step("back");
    play(1);
  };
  server_->perform([&] {
    player().state<proto::CrossArenaState>().set_medal_level(3);
    player().state<proto::CrossArenaState>().set_prizes(0b111);
  });
  // A new day alone must neither send the letter nor touch the medals; only then does the next
  // call prove that the season did it.
  beginDay(0);
  EXPECT_EQ(letters(), 0);
  EXPECT_EQ(state().medal_level(), 3);
  beginDay(1);
  EXPECT_EQ(letters(), 1);
  EXPECT_EQ(state().medal_level(), 1);
  EXPECT_EQ(state().prizes(), 0u) << "what the medals bring can be had again";
}

// From its first Monday to the next season: medals are won on the way, and what they bring comes once.
TEST_F(CrossArenaTest, ASeasonIsPlayedFromItsFirstDayToItsPrize) {
  constexpr int64_t kDay = 86400, kMonday = 4;  // the first one of 1970
  constexpr int kWeek = 7;
  auto daysLeft = [&] {
    int64_t length = server_->variable("BATTLEFIELD_SEASON_DAYS");
    // The second before nextDay() still lies in today, so the division gives today's number since
    // 1970. With a length of 28 and day 20000, 19996 % 28 is 4 and 24 days are left. On a season's
    // first day the remainder is 0 and the whole length is left, never 0.
    return int(length - ((server_->nextDay() - 1) / kDay - kMonday) % length);
  };
  auto win = [&] {
    findWeakest();
    g_functionType->openUIById(FunctionType::KUA_SERVER_ARENA);
    fightOn();
    step("wait kfArena_btn_reward_click 30");
    play(4);  // the star flies in
  };
  login("mid");
  sleep(daysLeft());
  login("mid");
  enter();
  step("wait 1段");
  for (int i = 0; i < 3; ++i) win();
  step("wait 2段");
  // Three wins have used three of the ten attempts.
  step("wait 7/10");
  step("tap medal_prize_1");
  step("wait 恭喜获得");
  // Three more weeks with one win each stay within the season and make six wins in all. The count
  // is back at 10/10 each time.
  for (int week = 1; week < 4; ++week) {
    sleep(kWeek);
    login("mid");
    enter();
    step("wait 10/10");
    win();
  }
  step("wait 3段");
  sleep(daysLeft());
  login("mid");
  EXPECT_EQ(state().medal_level(), 1);
  EXPECT_EQ(state().medal_star(), 0);
  // Read after the season has changed but before the letter is opened, so the difference is what
  // the letter brings.
  int64_t coins = g_roleData->player.battlefield_point;
  step("open 10200");
  step("wait 跨服竞技场赛季奖励");
  step("tap 跨服竞技场赛季奖励");
  step("wait btn_take");
  step("tap btn_take");
  step("wait 恭喜获得");
  // Together 650. The prize tapped on the way isn't part of the sum, as it was already taken.
  constexpr int kSeason = 300, kSecondMedal = 150, kThirdMedal = 200;
  EXPECT_EQ(g_roleData->player.battlefield_point, coins + kSeason + kSecondMedal + kThirdMedal);
  step("tap 确定");
  play(1);
  enter();
  step("wait 1段");
  win();
  EXPECT_EQ(state().medal_star(), 1);
}

TEST_F(CrossArenaTest, AFightStaysTheSameHoweverOftenItIsBegun) {
  login("mid");
  findWeakest();
  proto::BattlefieldFightBeginReq request;
  for (auto& hero : player().record().heroes())
    if (request.teams().heroes_size() < 5) request.mutable_teams()->add_heroes(hero.entry());
  request.mutable_teams()->add_heroes(0);
  request.mutable_teams()->set_angel(player().record().angels(0).angel_entry());
  // Returns the whole reply as bytes, so that any difference between two fights shows. The string
  // stays empty if no reply comes during play(1), which the first expectation rules out.
  auto begin = [&] {
    std::string told;
    g_socketManager->request<proto::BattlefieldFightBeginRes>(
        request, nullptr, [&](const proto::BattlefieldFightBeginRes& reply) { told = reply.SerializeAsString(); }, {},
        {.ownErrors = true});
    play(1);
    return told;
  };
  std::string first = begin();
  EXPECT_FALSE(first.empty());
  EXPECT_EQ(begin(), first) << "nobody draws until the numbers suit him";
  server_->perform([&] { player().state<proto::Account>().set_new_day(1); });
  EXPECT_EQ(begin(), first) << "a day may begin meanwhile";
  request.mutable_teams()->mutable_heroes()->SwapElements(0, 1);
  EXPECT_EQ(begin(), first) << "another team changes nothing";
  proto::BattlefieldFightEndReq other;
  other.set_refer(9999);
  g_socketManager->sendMsg(other, {.ownErrors = true});
  EXPECT_EQ(begin(), first) << "the report of another fight ends none";
}

TEST_F(CrossArenaTest, AFightThatCannotBeFoughtBarsNoOther) {
  errorsExpected_ = true;
  login("mid");
  findWeakest();
  auto begin = [&] {
    ASSERT_TRUE(g_functionType->openUIById(FunctionType::KUA_SERVER_ARENA));
    fight();
    play(1);
  };
  begin();
  login("mid");  // before anybody has struck
  // Spoils the fight that the server has stored, which therefore must have begun and have at least
  // one enemy unit. The second begin() is given this same fight again.
  server_->perform(
      [&] { player().state<proto::CrossArenaMemory>().mutable_fight()->mutable_enemyunits(0)->set_refer(999999); });
  begin();
  // The broken fight uses up one attempt and its enemy is cleared, so another can be looked for.
  step("wait 9/10 15");
  EXPECT_EQ(state().enemy(), 0);
}

TEST_F(CrossArenaTest, AHeroIsLentAndComesBackWithItsEarnings) {
  login("mid");
  enter();
  step("tap kfArena_btn_reward_click");
  play(1);
  step("tap btn_rent_1");
  play(1);
  int hero = g_roleData->sortHeroes().front()->entry;
  step("tap rent_hero_" + std::to_string(hero));
  step("tap btn_rent_ok");
  step("wait btn_call_back_1");
  EXPECT_EQ(state().rent(0).hero(), hero);
  // Makes the loan older by 3600, so that there are earnings to collect without waiting for them.
  server_->perform([&] {
    auto& rent = *player().state<proto::CrossArenaState>().mutable_rent(0);
    rent.set_rent_time(rent.rent_time() - 3600);
  });
  int64_t gold = g_roleData->player.gold;
  play(1);
  step("tap btn_call_back_1");
  // The place is free again once the button for lending is back in it.
  step("wait btn_rent_1");
  play(1);
  EXPECT_GT(g_roleData->player.gold, gold);
  EXPECT_TRUE(state().rent().empty());
}

}  // namespace
}  // namespace zaro
