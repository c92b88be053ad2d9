/*
 * Parses a price list into steps and walks them from the first, to price the next purchase or to
 * add up how many there are.
 */
#include "tables/price_list.h"

#include "base/text.h"

namespace zaro {

namespace {

struct Step {
  int64_t price = 0, times = 0;
};
std::vector<Step> stepsOf(std::string_view prices) {
  std::vector<Step> steps;
  for (auto& step : split(prices, ","))
    if (auto pair = split(step, "|"); pair.size() > 1) steps.push_back({toInt(pair[0]), toInt(pair[1])});
  return steps;
}

}  // namespace

int64_t getCostNum(std::string_view prices, int64_t count) {
  // With "50|2,100|3" and count 2, the first step leaves 0 and the second -3, so 100 is next.
  for (auto& step : stepsOf(prices))
    if ((count -= step.times) < 0) return step.price;
  return 0;
}

int64_t purchasesIn(std::string_view prices) {
  int64_t all = 0;
  for (auto& step : stepsOf(prices)) all += step.times;
  return all;
}

}  // namespace zaro
