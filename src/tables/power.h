// The power rating of a unit: what the game shows as its strength. It weighs attributes so that equal power means an
// even fight.
#pragma once

namespace zaro {

struct PowerAttributes {
  double max_hp = 0, attack = 0, defence = 0, magic_defence = 0, agility = 0;
  int spellLevels = 0;  // of all its skills together
  double hit_base = 0, duck_base = 0, crit_base = 0, crit_damage_base = 0, block_base = 0, tenacity_base = 0;
};

inline int unitPower(const PowerAttributes& unit) {
  double rates =
      unit.hit_base + unit.duck_base + unit.crit_base + unit.crit_damage_base + unit.block_base + unit.tenacity_base;
  return int(unit.max_hp * 0.15 + unit.attack * 1.6 + (unit.defence + unit.magic_defence) * 1.2 + unit.agility * 0.3 +
             unit.spellLevels * 2 + rates * 0.2);
}

}  // namespace zaro
