#include "tables/price_list.h"

#include "base/text.h"

namespace zaro {

int64_t getCostNum(std::string_view prices, int64_t count) {
  int64_t times = 0;
  for (auto& step : split(prices, ",")) {
    auto pair = split(step, "|");
    if (pair.size() < 2) continue;
    times += toInt(pair[1]);
    if (count < times) return toInt(pair[0]);
  }
  return 0;
}

}  // namespace zaro
