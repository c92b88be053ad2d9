/*
 * Raises the attributes of an enemy team in place, by a factor that comes from the player's level
 * or from the caller. Empty places are skipped, and angels get no factor. Since the values are
 * multiplied where they stand, a second call on the same team would raise them again; each wave
 * should pass through once.
 */
#include "fights/strength.h"

#include <cmath>

#include "sim/battle_number.h"

namespace zaro {

using K = UnitKey;

template <class Grow>
static void forHeroes(BattleTeam& team, Grow grow) {
  for (auto& unit : team.units)
    if (unit && !unit->isAngel()) grow(*unit);
}

static void setLevel(BattleTeam& team, int level) {
  for (auto& unit : team.units)
    if (unit) unit->setValue(K::level, level);
}

static void multiply(BattleUnit& unit, std::initializer_list<K> attributes, double factor) {
  for (K key : attributes) unit.setValue(key, unit.getValue(key) * factor);
}

// Unlike the other attributes, max_hp is kept a whole number.
static void multiplyHp(BattleUnit& unit, double factor) {
  unit.setValue(K::max_hp, double(ToUint32(RoundX(unit.getValue(K::max_hp) * factor))));
}

void growForGoldTrial(BattleTeam& enemies, int level) {
  setLevel(enemies, level);
  double l = level;
  double factor = 0.01 * std::pow(l, 3) - 0.44 * std::pow(l, 2) + 21 * l - 56.3;
  // The order of the factors decides the last bit.
  forHeroes(enemies, [&](BattleUnit& unit) {
    for (K key : {K::power, K::magic}) {
      double share = unit.getValue(key) * 0.01;
      // Up to level 10 it is a tenth of the table value per level: half at 5, all of it at 10.
      // Then the cubic takes over: at level 20 the factor is 267.7, so 2.677 times the value.
      unit.setValue(key, level <= 10 ? share * l * 10 : share * factor);
    }
  });
}

void growForHeroTrial(BattleTeam& enemies, int level, int trialLevel, double step) {
  // At or below the trial's level nothing changes, not even the enemies' level.
  if (trialLevel >= level) return;
  setLevel(enemies, level);
  // Level 35 in a trial of level 30 with a step of 0.02 gives 1.1.
  double factor = 1 + (level - trialLevel) * step;
  forHeroes(enemies, [&](BattleUnit& unit) {
    multiply(unit, {K::power, K::magic, K::magic_defence, K::defence}, factor);
    multiplyHp(unit, factor);
  });
}

void growForGuildWar(BattleTeam& enemies, int level, double factor) {
  // The level is only written down here; the strength comes from the caller's factor alone.
  setLevel(enemies, level);
  forHeroes(enemies, [&](BattleUnit& unit) {
    multiplyHp(unit, factor);
    multiply(unit,
             {K::power, K::defence, K::magic, K::magic_defence, K::agility, K::hit_base, K::duck_base, K::crit_base,
              K::crit_damage_base, K::block_base, K::tenacity_base, K::hp_recovery, K::rage_recovery},
             factor);
  });
}

void growBoss(BattleTeam& enemies, int level) {
  double l = level;
  // Level 5 gives 0.5, level 10 about 0.96 and level 20 about 2.14.
  double factor = level < 10 ? l * 0.1 : 0.00008 * std::pow(l, 3) - 0.00352 * std::pow(l, 2) + 0.168 * l - 0.45;
  forHeroes(enemies, [&](BattleUnit& unit) {
    // Set inside the loop over heroes, so an angel keeps its own level here, unlike in the other
    // functions.
    unit.setValue(K::level, level);
    multiply(unit, {K::power, K::magic}, factor);
  });
}

}  // namespace zaro
