// What a title of nobility brings beside attributes.
#pragma once
#include "tables/row.h"

namespace zaro {

inline constexpr int kNobleGoldLevel = 25;  // of nobility_level_info: from there on the gold trial's rewards are larger

// By how much, as a fraction; the VIP level counts as well. `privilege` is the row of kNobleGoldLevel.
double nobleGoldRate(const Row& privilege, int64_t nobility, int64_t vip);

struct NoblePrivilege {
  int64_t times = 0;
  double value = 0;
};
// `titles` is the whole table nobility_level_info; `effect` one of its effect types.
NoblePrivilege noblePrivilege(const RowList& titles, int effect, int64_t title, int64_t vip);

inline constexpr int kNobleArenaAttacks = 16;

}  // namespace zaro
