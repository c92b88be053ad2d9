/*
 * Reads the damage bands and the level's limit once, then pays for damage band by band and caps
 * the sum.
 */
#include "fights/gold_trial.h"

#include <algorithm>
#include <string>

#include "tables/sql_manager.h"

namespace zaro {

GoldTrialRates::GoldTrialRates(const SqlManager& tables, int64_t level) {
  RowList rows, limits;
  tables.getTable("gold_trails_exchange_info", rows);
  for (auto& row : rows) bands_.emplace_back(row.integer("damage"), row.integer("gold"));
  // of() walks the bands upwards, so they are sorted by damage whatever the table's order.
  std::sort(bands_.begin(), bands_.end());
  tables.getRecords("gold_trails_gold_limit", "level", std::to_string(level), limits);
  // Without a row for the level the limit stays 0, which of() takes as no limit.
  if (limits.empty()) return;
  limit_ = limits[0].integer("gold");
  damageForCoin_ = limits[0].integer("damgae");
}

GoldTrialRates::Coins GoldTrialRates::of(int64_t damage) const {
  Coins coins;
  int64_t from = 0;
  for (auto& [upTo, gold] : bands_) {
    // Each band pays only for its own part, rounded down. With bands (1000, 50) and (3000, 20),
    // damage 2000 gives 500 + 200 = 700. Damage beyond the last band pays nothing.
    coins.gold += int64_t(double(std::min(upTo, damage) - from) * 0.01 * double(gold));
    if (upTo > damage) break;
    from = upTo;
  }
  if (limit_ > 0 && coins.gold > limit_) return {limit_, true};
  return coins;
}

}  // namespace zaro
