// Players who live in the server's world fight each other, and their fights can be watched again.
#include <gtest/gtest.h>

#include "fights/wave_fight.h"
#include "programs/scratch_folder.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/teams.h"

namespace zaro::server {
namespace {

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
    WaveFight again;
    for (auto& unit : kept->teams(0).team().units()) again.attackers.push_back(toFighter(unit));
    again.waves.emplace_back();
    for (auto& unit : kept->teams(1).team().units()) again.waves[0].fighters.push_back(toFighter(unit));
    again.options.urandom.assign(kept->urandom().begin(), kept->urandom().end());
    WaveFightResult result = runFight(server.battles(), again);
    EXPECT_EQ(result.ticks, kept->ticks());
    EXPECT_EQ(result.star, kept->fight_score());
    EXPECT_FALSE(server.players().fight(id + 1));
  });
}

}  // namespace
}  // namespace zaro::server
