// Client and server make enemies as strong as the player, each on a processor of its own.
#include "fights/strength.h"

#include <gtest/gtest.h>

#include <bit>

#include "sim/sim_world.h"

namespace zaro {
namespace {

// Both sides must reach the same fight, so even the last bit of a double counts here, which a
// comparison with a tolerance would let pass.
TEST(StrengthTest, EnemiesGrowAlikeToTheLastBitOnEveryProcessor) {
  SimWorld world;
  BattleEngine& engine = world.engine();
  uint64_t digest = 0;
  for (int level = 1; level <= 100; ++level) {
    for (double power : {83.0, 117.5, 4021.37}) {
      auto enemies = [&] {
        return team(engine, SideDefender, {fighter({.hp = power * 31, .power = power, .defence = power / 3})});
      };
      auto keep = [&](BattleTeam& team) {
        for (auto& unit : team.units) {
          // Each value is mixed in by its bits, and the order matters too. The multiplication
          // wraps, and as the factor is odd a difference isn't lost in later steps.
          for (UnitKey key : {UnitKey::max_hp, UnitKey::power, UnitKey::magic, UnitKey::defence})
            if (unit) digest = (digest ^ std::bit_cast<uint64_t>(unit->getValue(key))) * 0x100000001b3;
        }
      };
      // The functions change a team in place, so each gets a fresh one.
      auto gold = enemies(), hero = enemies(), boss = enemies(), war = enemies();
      growForGoldTrial(*gold, level);
      growForHeroTrial(*hero, level, 20, 0.037);
      growBoss(*boss, level);
      growForGuildWar(*war, level, 1 + level * 0.013);
      for (auto* grown : {&gold, &hero, &boss, &war}) keep(**grown);
    }
  }
  EXPECT_EQ(digest, 13323028004506262309u);
}

}  // namespace
}  // namespace zaro
