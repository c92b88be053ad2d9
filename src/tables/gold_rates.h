// The gold that diamonds buy: each purchase of a day brings more. Screens show it beforehand, the server pays it.
#pragma once
#include <cmath>

#include "tables/nobility.h"

namespace zaro {

// Of the table `variables`: GOLD_BUY_BASE, GOLD_BUY_LEVEL_BASE and GOLD_BUY_TIMES_RATIO.
struct GoldRates {
  double base = 0, perLevel = 0, ratio = 0;

  // What the purchase of that number brings, from 1 on; `bonus` is the player's privilege kNobleGold.
  double gold(int number, int64_t playerLevel, const NoblePrivilege& bonus) const {
    double gold = (base + perLevel * double(playerLevel)) * std::pow(number, ratio);
    return number <= bonus.times ? gold + std::ceil(gold * bonus.value) : gold;
  }
};

}  // namespace zaro
