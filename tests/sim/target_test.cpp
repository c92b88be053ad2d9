/*
 * Checks which units a target code reaches, in which order, and how many random numbers the choice
 * uses up. Every case starts a fresh fight on the same engine with the same line-up, kills the
 * defenders' place 3 and lets the attackers' only fighter choose.
 */
#include <gtest/gtest.h>

#include "sim/sim_world.h"

namespace zaro {

using Places = std::vector<int>;

// The defenders: places 1, 2, 4, 5 and 6 live, 3 is dead. The one who chooses is the attackers' place 3.
//   place   1     2     4     5     6
//   hp     50%   20%   90%   20%   60%   (of 100, 1000, 100, 100, 100)
//   energy 10    40    40     0    30
//   power   5     9     7     9     1
TEST(TargetTest, EachCodeReachesItsUnitsInOrder) {
  // `number` is what every random draw yields in that case. Ties show in the order: for 350,
  // places 5 and 2 both have 20%, so 20 hp comes before 200, and place 1 with 50% is last.
  struct {
    int code;
    uint32_t number;
    Places places;
    int draws;
  } cases[] = {
      {104, 0, {2}, 0},  // nobody opposite: the nearest in front
      {2104, 0, {3}, 0},
      {105, 0, {2}, 0},
      {106, 0, {6}, 0},
      {111, 9999, {2}, 1},
      {113, 0, {4}, 1},
      {211, 9999, {2, 1}, 2},
      {121, 0, {1}, 1},
      {123, 0, {6}, 1},
      {190, 5000, {4}, 1},
      {290, 9999, {6, 5}, 2},
      {191, 0, {1}, 2},
      {220, 9999, {6}, 1},
      {310, 9999, {4, 5, 6}, 1},
      {224, 0, {6}, 0},
      {311, 0, {1, 2}, 0},
      {313, 0, {4, 5, 6}, 0},
      {314, 0, {1, 2}, 0},
      {322, 0, {2, 5}, 0},
      {999, 0, {1, 2, 4, 5, 6}, 0},
      {150, 0, {5}, 0},  // of equal shares the fewer hp
      {350, 0, {5, 2, 1}, 0},
      {251, 0, {6, 4}, 0},
      {152, 0, {5}, 0},
      {360, 0, {2, 5, 4}, 0},
      {170, 0, {2}, 0},
      {280, 0, {2, 4}, 0},
      {281, 0, {1, 5}, 0},
      {382, 0, {4, 6, 5}, 0},
      {3190, 5000, {4}, 1},  // only 2 chooses the own side
      {2352, 0, {3, 3, 3}, 0},
      {2190, 0, {3}, 0},
  };
  SimWorld world;
  std::vector<ServerFightUnit> defenders;
  struct {
    int place;
    double maximum, hp, energy, power;
  } units[] = {{1, 100, 50, 10, 5}, {2, 1000, 200, 40, 9}, {3, 100, 100, 0, 1},
               {4, 100, 90, 40, 7}, {5, 100, 20, 0, 9},    {6, 100, 60, 30, 1}};
  for (auto& it : units) {
    // fighter() takes hp as the maximum, so the present hp and the energy are set on the unit
    // afterwards.
    defenders.push_back(fighter({.place = it.place, .hp = it.maximum, .power = it.power}));
    defenders.back().hp = it.hp;
    defenders.back().energy = it.energy;
  }
  for (auto& it : cases) {
    SCOPED_TRACE(it.code);
    Battle& battle = fight(world.engine(), {fighter({.place = 3})}, defenders,
                           {.urandom = always(it.number), .defender_save_hp = true});
    // Place 3 joins alive and dies only now, so the team holds a dead unit that no code may
    // choose. A 3 among the expected places is the attacker himself, reached by the codes from
    // 2104 to 2352 that begin with the own side's 2.
    world.engine().Kill(*battle.team(SideDefender).at(3));
    std::vector<BattleUnit*> chosen;
    // A refused code ends the whole test here; the trace above tells which one it was.
    ASSERT_TRUE(battle.Select(it.code, *battle.team(SideAttacker).at(3), chosen));
    Places places;
    for (auto* unit : chosen) places.push_back(unit->place());
    EXPECT_EQ(places, it.places);
    EXPECT_EQ(battle.algorithm.curRandom(), it.draws);
  }
  // Uses the battle that the last case left in the engine, and expects an unknown code to be
  // refused.
  std::vector<BattleUnit*> none;
  EXPECT_FALSE(world.engine().battle()->Select(107, *world.engine().battle()->team(SideAttacker).at(3), none));
}

}  // namespace zaro
