// A buff on a unit, and one that hangs over the whole battle.
#pragma once
#include <array>

#include "sim/battle_prototype.h"

namespace zaro {

class BattleUnit;

struct BattleBuff {
  int guid = 0;
  const BattleBuffInfo* bi = nullptr;
  int i = 0;  // turns of its owner that it has seen
  int duration = 0;
  BattleUnit* provider = nullptr;          // who gave it
  double capacity = 0, remain = 0;         // of a shield
  int count = 0;                           // hits or controls it has blocked
  double hpLimitChange = 0, hpChange = 0;  // made by a maximum-hp buff
  // The spell effect it came from, if any.
  const BattleSpellInitiativeEffect* sie = nullptr;

  bool Valid() const;  // false once a buff that lives by its giver has outlived it
};

// Gives buffs to chosen units in the rounds it names.
struct BattleDelegateBuff {
  int guid = 0;
  const BattleBuffInfo* bi = nullptr;
  BattleUnit* provider = nullptr;
  int delay = 0;  // rounds left
};

}  // namespace zaro
