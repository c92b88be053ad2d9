// Fights of all kinds from a seed: a world with every effect, buff and target code, and teams that use them.
#pragma once
#include "sim/sim_world.h"

namespace zaro {

// The same numbers on every compiler.
class Dice {
 public:
  explicit Dice(uint64_t seed) : state_(seed) {}
  uint64_t next() {
    uint64_t z = state_ += 0x9e3779b97f4a7c15;
    z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9;
    z = (z ^ z >> 27) * 0x94d049bb133111eb;
    return z ^ z >> 31;
  }
  int roll(int lowest, int highest) { return lowest + int(next() % uint64_t(highest - lowest + 1)); }
  bool chance(int percent) { return roll(1, 100) <= percent; }
  double share(int lowest, int highest) { return roll(lowest, highest) / 100.0; }  // in hundredths
  template <class T>
  const T& of(const std::vector<T>& list) {
    return list[size_t(roll(0, int(list.size()) - 1))];
  }

 private:
  uint64_t state_;
};

// Fills the world with some 200 spells, 80 buffs and 40 fighters.
void fillWorld(SimWorld& world);

struct RandomFight {
  std::vector<ServerFightUnit> attackers, defenders;
  BattleOptions options;
};
RandomFight randomFight(Dice& dice);

// The same, with parts of the input spoiled as a damaged or hostile record would be.
RandomFight spoiledFight(Dice& dice);

}  // namespace zaro
