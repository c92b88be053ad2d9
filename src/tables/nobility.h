// What titles of nobility bring beside attributes: each privilege comes with a title, and grows with the VIP level.
#pragma once
#include "tables/row.h"

namespace zaro {

// Their effect types in the table nobility_level_info.
inline constexpr int kNobleEnergy = 6, kNobleGold = 7, kNobleMeals = 15, kNobleArenaAttacks = 16, kNobleTrialGold = 17;

// How much a privilege is for this player, 0 without the title: the energy of a meal, the part by which the gold trial
// pays more. `titles` is the whole table.
double nobleAmount(const RowList& titles, int effect, int64_t title, int64_t vip);

// Of those that count by the day: how often, and the part that each time brings more.
struct NoblePrivilege {
  int64_t times = 0;
  double value = 0;
};
NoblePrivilege noblePrivilege(const RowList& titles, int effect, int64_t title, int64_t vip);

}  // namespace zaro
