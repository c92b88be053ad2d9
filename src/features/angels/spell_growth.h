// How far a skill or an aura of an angel can rise with the player's gold.
#pragma once
#include "tables/row.h"

namespace zaro {

struct SpellGrowth {
  Row target;         // the skill at the level it reaches
  int64_t price = 0;  // of all levels on the way
};
// No skill rises above its angel's level.
SpellGrowth growSpell(const Row& spell, int64_t gold, int64_t angelLevel);

}  // namespace zaro
