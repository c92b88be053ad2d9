#include "server/rules/rewards.h"

#include "tables/sql_manager.h"

namespace zaro::server {

static std::vector<proto::Drop> dropsOf(const SqlManager& tables, int64_t drop, std::mt19937* random) {
  std::vector<proto::Drop> drops;
  RowList groups;
  tables.getRecords("drop_group", "drop_id", std::to_string(drop), groups);
  for (auto& group : groups) {
    if (random && std::uniform_real_distribution<>(0, 1)(*random) >= group.number("chance")) continue;
    RowList rows;
    tables.getRecords("drop_base", "drop_group_id", group.text("drop_group_id"), rows);
    for (auto& row : rows) {
      auto& reward = drops.emplace_back();
      reward.set_category(int(row.integer("drop_type")));
      reward.set_refer(int(row.integer("item_id")));
      reward.set_amount(row.integer("amount"));
    }
  }
  return drops;
}

std::vector<proto::Drop> rollDrop(const SqlManager& tables, int64_t drop, std::mt19937& random) {
  return dropsOf(tables, drop, &random);
}

std::vector<proto::Drop> wholeDrop(const SqlManager& tables, int64_t drop) { return dropsOf(tables, drop, nullptr); }

}  // namespace zaro::server
