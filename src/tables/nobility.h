// What a nobility level brings beside attributes.
#pragma once
#include "tables/row.h"

namespace zaro {

inline constexpr int kNobleGoldLevel = 25;  // of nobility_level_info: from there on the gold trial's rewards are larger

// By how much, as a fraction; the VIP level counts as well. `privilege` is the row of kNobleGoldLevel.
double nobleGoldRate(const Row& privilege, int64_t nobility, int64_t vip);

}  // namespace zaro
