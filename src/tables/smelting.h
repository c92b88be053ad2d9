// What the furnace gives back for artifacts, their pieces and whatever else can be smelted. Screens show it beforehand,
// the server pays it.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

#include "tables/row.h"
#include "tables/row_kinds.h"

namespace zaro {

// Of the table `variables`: ARTIFACT_SMELT_POINT_SCALE, ..._GOLD_SCALE, ..._POTION_SCALE and ARTIFACT_EXP_GOLD_SCALE.
struct SmeltScales {
  double point = 0, gold = 0, potion = 0, expGold = 0;
};

struct SmeltReturn {
  int64_t points = 0, gold = 0, potions = 0, exp = 0;

  // Adds so many pieces, by their rows in item_info and artifact_info. `fed` is the experience that one has been fed.
  void add(const Row& item, const Row& artifact, int64_t fed, int64_t count, const SmeltScales& scales) {
    auto up = [](double value) { return int64_t(std::ceil(value - 1e-9)); };
    points += up(double(item.integer("smelt_score")) * scales.point) * count;
    gold += (up(double(artifact.integer("smelt_gold_return")) * scales.gold) +
             up(double(fed) * scales.expGold * scales.gold)) *
            count;
    potions += up(double(artifact.integer("smelt_potion_return")) * scales.potion) * count;
    exp += up(double(fed) * scales.potion) * count;
  }
  // The potions, and the experience as `food` that gives it, the largest first: entry and number. What remains below
  // the smallest is lost.
  std::vector<std::pair<int, int64_t>> items(std::vector<Row> food) const {
    std::sort(food.begin(), food.end(),
              [](auto& a, auto& b) { return a.integer("exp_score") > b.integer("exp_score"); });
    std::vector<std::pair<int, int64_t>> result;
    if (potions > 0) result.push_back({kArtifactPotion, potions});
    int64_t rest = exp;
    for (auto& item : food) {
      int64_t each = item.integer("exp_score"), amount = each > 0 ? rest / each : 0;
      if (amount <= 0) continue;
      result.push_back({int(item.integer("entry")), amount});
      rest %= each;
    }
    return result;
  }
};

}  // namespace zaro
