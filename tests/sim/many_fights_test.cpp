#include <gtest/gtest.h>

#include <bit>

#include "sim/random_fights.h"

namespace zaro {

static uint64_t mix(uint64_t digest, uint64_t value) { return (digest ^ value) * 0x100000001b3; }

static uint64_t digestOf(const BattleEngine& engine) {
  BattleResult result = engine.result();
  uint64_t digest = 0xcbf29ce484222325;
  for (uint64_t value : {uint64_t(result.attackerWin), uint64_t(result.score), uint64_t(result.ticks),
                         uint64_t(result.round), uint64_t(engine.battle()->algorithm.curRandom())})
    digest = mix(digest, value);
  for (uint32_t code : result.commands) digest = mix(digest, code);
  for (int side : {SideAttacker, SideDefender})
    for (auto& unit : engine.battle()->team(side).units)
      for (UnitKey key : {UnitKey::hp, UnitKey::energy, UnitKey::out_damage, UnitKey::out_heal})
        if (unit) digest = mix(digest, std::bit_cast<uint64_t>(unit->getValue(key)));
  return digest;
}

// Servers run the same fights and compare. A change of this number is a change of the rules: every server must follow.
TEST(ManyFightsTest, EndTheSameOnEveryCompilerAndOptimisation) {
  SimWorld world;
  fillWorld(world);
  Dice dice(2);
  uint64_t digest = 0;
  for (int i = 0; i < 1000; ++i) {
    RandomFight random = randomFight(dice);
    fight(world.engine(), random.attackers, random.defenders, random.options);
    EXPECT_EQ(world.engine().run().error, "");
    digest = mix(digest, digestOf(world.engine()));
  }
  EXPECT_EQ(digest, 0x81e8a3c58fa7241u);
}

}  // namespace zaro
