/*
 * Builds reward messages and reads drops from two tables: a drop's id leads to its groups, and
 * each group's id to its rewards. Rolled and complete drops share one walk through the tables, and
 * differ only in whether a random generator is handed in.
 */
#include "server/rules/rewards.h"

#include <algorithm>

#include "proto/asset_type.h"
#include "tables/sql_manager.h"

namespace zaro::server {

proto::Drop makeDrop(int category, int64_t amount, int refer) {
  proto::Drop drop;
  drop.set_category(category);
  drop.set_refer(refer);
  drop.set_amount(amount);
  return drop;
}

static std::vector<proto::Drop> dropsOf(const SqlManager& tables, int64_t drop, std::mt19937* random) {
  std::vector<proto::Drop> drops;
  RowList groups;
  tables.getRecords("drop_group", "drop_id", std::to_string(drop), groups);
  for (auto& group : groups) {
    // One draw decides for the whole group: a chance of 0.25 lets it through when the draw is
    // below 0.25. Without a generator no group is skipped.
    if (random && std::uniform_real_distribution<>(0, 1)(*random) >= group.number("chance")) continue;
    RowList rows;
    tables.getRecords("drop_base", "drop_group_id", group.text("drop_group_id"), rows);
    for (auto& row : rows)
      drops.push_back(makeDrop(int(row.integer("drop_type")), row.integer("amount"), int(row.integer("item_id"))));
  }
  return drops;
}

std::vector<proto::Drop> rollDrop(const SqlManager& tables, int64_t drop, std::mt19937& random) {
  return dropsOf(tables, drop, &random);
}

std::vector<proto::Drop> wholeDrop(const SqlManager& tables, int64_t drop) { return dropsOf(tables, drop, nullptr); }

void addUp(std::vector<proto::Drop>& sum, const std::vector<proto::Drop>& drops) {
  for (auto& drop : drops) {
    // Searches the sum as it grows, so equal things within `drops` merge too.
    auto same = std::find_if(sum.begin(), sum.end(), [&](auto& one) {
      return one.category() == drop.category() && one.refer() == drop.refer() && drop.category() != HERO_TYPE;
    });
    if (same == sum.end()) sum.push_back(drop);
    else same->set_amount(same->amount() + drop.amount());
  }
}

}  // namespace zaro::server
