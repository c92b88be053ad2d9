// Players who live in the server's world fight each other, and their fights can be watched again.
#include <gtest/gtest.h>
#include <sqlite3.h>

#include <fstream>
#include <sstream>

#include "fights/wave_fight.h"
#include "programs/scratch_folder.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/teams.h"

namespace zaro::server {
namespace {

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
    ASSERT_GT(all.size(), 300u);
    proto::FightRecordRes fight;
    fight.set_fight_type(5);
    duel(server, fight, team(all.back()), {team(all[5])});
    EXPECT_EQ(fight.fight_result(), 1) << "level 80 against level 9";
    int64_t id = server.players().keepFight(fight);

    auto kept = server.players().fight(id);
    ASSERT_TRUE(kept);
    WaveFightResult result = runAgain(server, *kept);
    EXPECT_EQ(result.ticks, kept->ticks());
    EXPECT_EQ(result.star, kept->fight_score());
    EXPECT_FALSE(server.players().fight(id + 1));
  });
}

// Skills have had other numbers. Who was strong by those is measured anew.
TEST(DuelTest, AfterAChangeOfRulesOldFightsEndAsTheyDidAndEverybodysPowerIsNew) {
  ScratchFolder home("rules");
  std::ostringstream record;
  record << std::ifstream("tests/server/fight_by_rules_1.bin", std::ios::binary).rdbuf();
  proto::FightRecordRes before;
  ASSERT_TRUE(before.ParseFromString(record.str()));
  int power = 0;
  {
    GameServer server({.folder = home.path});
    server.perform([&] {
      auto& hero = *server.players().findByName("max")->record().mutable_heroes(0);
      power = hero.ability(), hero.set_ability(1);
    });
  }
  sqlite3* db = nullptr;
  ASSERT_EQ(sqlite3_open((home.path + "/players.db").c_str(), &db), SQLITE_OK);
  sqlite3_stmt* insert = nullptr;
  sqlite3_prepare_v2(db, "insert into fight values (7, ?)", -1, &insert, nullptr);
  sqlite3_bind_blob(insert, 1, record.str().data(), int(record.str().size()), SQLITE_TRANSIENT);
  EXPECT_EQ(sqlite3_step(insert), SQLITE_DONE);
  sqlite3_finalize(insert);
  sqlite3_exec(db, "pragma user_version = 1", nullptr, nullptr, nullptr);
  sqlite3_close(db);

  GameServer server({.folder = home.path});
  server.perform([&] {
    WaveFightResult result = runAgain(server, server.players().fight(7).value());
    EXPECT_EQ(result.ticks, before.ticks());
    EXPECT_EQ(result.star, before.fight_score());
    EXPECT_EQ(server.players().findByName("max")->record().heroes(0).ability(), power);
  });
}

}  // namespace
}  // namespace zaro::server
