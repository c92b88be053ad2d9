// What a title of nobility allows: more of something a day, the more the higher the VIP level.
#pragma once
#include "tables/row.h"

namespace zaro {

struct NoblePrivilege {
  int64_t times = 0;
  double value = 0;
};
// `titles` is the whole table nobility_level_info; `effect` one of its effect types.
NoblePrivilege noblePrivilege(const RowList& titles, int effect, int64_t title, int64_t vip);

inline constexpr int kNobleArenaAttacks = 16;

}  // namespace zaro
