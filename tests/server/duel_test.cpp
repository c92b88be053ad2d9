// Players who live in the server's world fight each other, and their fights can be watched again.
#include <gtest/gtest.h>
#include <sqlite3.h>

#include "fights/wave_fight.h"
#include "programs/scratch_folder.h"
#include "proto/fight_kind.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/teams.h"

namespace zaro::server {
namespace {

// Builds the fight from the record alone: team 0 attacks, team 1 is the single wave, and the
// random numbers are those that were kept. With other numbers the same teams could end
// differently.
WaveFightResult runAgain(GameServer& server, const proto::FightRecordRes& kept) {
  WaveFight again;
  for (auto& unit : kept.teams(0).team().units()) again.attackers.push_back(toFighter(unit));
  again.waves.emplace_back();
  for (auto& unit : kept.teams(1).team().units()) again.waves[0].fighters.push_back(toFighter(unit));
  again.options.urandom.assign(kept.urandom().begin(), kept.urandom().end());
  return runFight(server.battles(), again);
}

TEST(DuelTest, AKeptFightEndsTheSameWhenItIsRunAgain) {
  ScratchFolder home("duel");
  GameServer server({.folder = home.path});
  server.perform([&] {
    auto team = [&](int64_t id) {
      Player& player = *server.players().find(id);
      return fightTeam(server, player, defence(player));
    };
    auto all = server.players().all();
    // The test needs places 5 and last in the list; a failure leaves the lambda, before they are
    // used.
    ASSERT_GT(all.size(), 300u);
    proto::FightRecordRes fight;
    fight.set_fight_type(FightKind::ARENA);
    duel(server, fight, team(all.back()), {team(all[5])});
    EXPECT_EQ(fight.fight_result(), proto::FIGHT_WON) << "level 80 against level 9";
    int64_t id = server.players().keepFight(fight);

    auto kept = server.players().fight(id);
    ASSERT_TRUE(kept);
    WaveFightResult result = runAgain(server, *kept);
    EXPECT_EQ(result.ticks, kept->ticks());
    EXPECT_EQ(result.star, kept->fight_score());
    // The fight just kept has the highest number, so there is nothing after it.
    EXPECT_FALSE(server.players().fight(id + 1));
  });
}

// The players' file tells its rules in user_version. Under older ones skills had other numbers and heroes other power.
TEST(DuelTest, AfterAChangeOfRulesOldFightsAreForgottenAndEverybodysPowerIsNew) {
  ScratchFolder home("rules");
  int power = 0;
  {
    GameServer server({.folder = home.path});
    server.perform([&] {
      // The right power is remembered and a wrong one put in its place. The block then ends the
      // server, so that the file can be changed from outside.
      auto& hero = *server.players().findByName("max")->record().mutable_heroes(0);
      power = hero.ability();
      hero.set_ability(1);
    });
  }
  sqlite3* db = nullptr;
  ASSERT_EQ(sqlite3_open((home.path + "/players.db").c_str(), &db), SQLITE_OK);
  // Pretends that the file was written under rules 1 and holds a fight numbered 7.
  sqlite3_exec(db, "pragma user_version = 1; insert into fight values (7, '')", nullptr, nullptr, nullptr);
  sqlite3_close(db);

  GameServer server({.folder = home.path});
  server.perform([&] {
    EXPECT_FALSE(server.players().fight(7));
    // Fight 7 is gone, but its number stays used: the next one is 8.
    EXPECT_EQ(server.players().keepFight({}), 8) << "a report of the seventh would show another fight";
    EXPECT_TRUE(server.players().fight(8));
    // The power is worked out anew and is no longer the 1 that was stored.
    EXPECT_EQ(server.players().findByName("max")->record().heroes(0).ability(), power);
  });
}

}  // namespace
}  // namespace zaro::server
