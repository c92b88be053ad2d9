// Prices that rise with every purchase, as the tables write them: "50|2,100|3" costs 50 twice, then 100 three times.
#pragma once
#include <cstdint>
#include <string_view>

namespace zaro {

// The next price after `count` purchases; 0 when none is left.
int64_t getCostNum(std::string_view prices, int64_t count);
int64_t purchasesIn(std::string_view prices);  // that the list allows in all

}  // namespace zaro
