// The power rating of a unit: what the game shows as its strength. It weighs attributes so that equal power means an
// even fight.
#pragma once

namespace zaro {

struct PowerAttributes {
  double max_hp = 0, attack = 0, defence = 0, magic_defence = 0, agility = 0;
  int spellLevels = 0;  // of all its skills together
};

inline int unitPower(const PowerAttributes& unit) {
  return int(unit.max_hp * 0.15 + unit.attack * 1.6 + (unit.defence + unit.magic_defence) * 1.2 + unit.agility * 0.3 +
             unit.spellLevels * 8);
}

}  // namespace zaro
