#include <gtest/gtest.h>

#include "sim/sim_world.h"

namespace zaro {

static uint32_t op(int slot, int guid, int tick) { return uint32_t(slot - 1) << 24 | uint32_t(guid) << 16 | uint32_t(tick); }

// Worked out by hand. The faster hero (guid 1) strikes at ticks 0 and 6, the other (guid 2) at tick 3: each wind-up of 2
// ticks and flight of 1 ends 3 ticks later, and nobody acts while he is attacked. 100 hp less twice 60 is a death at tick 9.
TEST(BattleTest, TwoHeroesStrikeInTurn) {
  SimWorld world;
  Battle& battle = fight(world.engine(), {fighter({.power = 60, .agility = 20})}, {fighter({.power = 30})});
  BattleResult result = world.engine().run();
  EXPECT_EQ(result.error, "");
  EXPECT_TRUE(result.attackerWin);
  EXPECT_EQ(result.score, 3);
  EXPECT_EQ(result.ticks, 10);
  EXPECT_EQ(result.round, 2);
  EXPECT_EQ(result.commands, (std::vector{op(5, 1, 0), op(5, 2, 3), op(5, 1, 6)}));
  // One number a tick, one to aim each strike, four for each that landed: hit, critical, block and the last factor.
  EXPECT_EQ(battle.algorithm.curRandom(), 10 + 3 + 3 * 4);
  EXPECT_EQ(battle.team(SideAttacker).at(1)->getValue(UnitKey::hp), 70);
  EXPECT_EQ(battle.team(SideAttacker).at(1)->getValue(UnitKey::out_damage), 100);
}

}  // namespace zaro
