// Nothing that a player can buy, draw, make, open, sell, smelt or sweep brings back more than it cost.
#include <gtest/gtest.h>

#include <algorithm>

#include "tables/sql_manager.h"

namespace zaro::pack {
namespace {

enum { Gold = 1, Diamonds = 9, Item = 20, Smelting = 61, SweepTicket = 1300, SilverBell = 1002, GoldBell = 1003 };

class Economy : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(tables_.openDB("res/data/split")) << "run build/zaro-pack";
    for (auto& item : table("item_info")) items_[item.integer("entry")] = item;
  }
  RowList table(const char* name) const {
    RowList rows;
    tables_.getTable(name, rows);
    return rows;
  }
  RowList rows(const char* name, const char* column, int64_t value) const {
    RowList found;
    tables_.getRecords(name, column, std::to_string(value), found);
    return found;
  }
  double variable(const char* key) const {
    RowList found;
    tables_.getRecords("variables", "key", key, found);
    return found.at(0).number("value");
  }

  // How much of a currency things become, on average.
  double worth(int64_t kind, int64_t item, double amount, int currency) const {
    return kind == currency ? amount : kind == Item ? amount * worth(item, currency) : 0;
  }
  double worth(int64_t item, int currency) const {
    auto at = items_.find(item);
    if (at == items_.end()) return 0;
    if (item == SilverBell || item == GoldBell)
      return item == SilverBell ? drawn(2, currency) : kVipDraws * drawn(3, currency);
    double direct = currency == Gold       ? at->second.number("price")
                    : currency == Smelting ? at->second.number("smelt_score") * variable("ARTIFACT_SMELT_POINT_SCALE")
                                           : 0;
    return std::max(direct, dropped(at->second.integer("opens"), currency));
  }
  double dropped(int64_t drop, int currency) const {
    double sum = 0;
    for (auto& group : drop ? rows("drop_group", "drop_id", drop) : RowList())
      for (auto& row : rows("drop_base", "drop_group_id", group.integer("drop_group_id")))
        sum += group.number("chance") *
               worth(row.integer("drop_type"), row.integer("item_id"), row.number("amount"), currency);
    return sum;
  }
  double drawn(int pool, int currency) const {
    double sum = 0, weights = 0;
    for (auto& row : rows("gacha_soul_drop", "pool", pool)) {
      weights += row.number("weight");
      sum += row.number("weight") *
             worth(row.integer("drop_type"), row.integer("item_id"), row.number("amount"), currency);
    }
    return sum / weights;
  }

  static constexpr int kVipDraws = 6;
  SqlManager tables_;
  std::map<int64_t, Row> items_;
};

TEST_F(Economy, GoodsAreWorthLessThanTheirPrice) {
  constexpr double discount = 0.8;
  for (auto& goods : table("merchandise_info")) {
    int currency = int(goods.integer("price_type"));
    EXPECT_LT(goods.number("amount") * worth(goods.integer("item"), currency), goods.number("price") * discount)
        << goods.text("item") << " in store " << goods.text("store");
  }
}

TEST_F(Economy, WhatIsMadeSellsForLessThanItsParts) {
  for (auto& recipe : table("item_composite")) {
    double parts = recipe.number("cost");
    for (std::string i : {"0", "1", "2"})
      parts += recipe.number("amount" + i) * worth(recipe.integer("item" + i), Gold);
    EXPECT_LT(worth(recipe.integer("item_id"), Gold), parts) << recipe.text("item_id");
  }
}

TEST_F(Economy, DrawsAndChestsDontPayForThemselves) {
  for (auto& draw : table("gacha_info")) {
    int64_t entry = draw.integer("entry");
    int currency = int(draw.integer("cost_type")), pool = entry == 3000000 ? 3 : currency == Gold ? 1 : 2;
    int count = entry == 1300000 || entry == 2500000 ? 10 : pool == 3 ? kVipDraws : 1;
    EXPECT_LT(count * drawn(pool, currency), draw.number("cost")) << entry;
  }
  double cheapest = table("angeltrials_treasure_cost").at(0).number("cost");
  for (int group = 1; group <= 4; ++group) {
    double sum = 0;
    auto chest = rows("angeltrials_treasure_drop", "drop_group", group);
    for (auto& row : chest)
      sum += worth(row.integer("drop_type"), row.integer("drop_entry"), row.number("drop_amount"), Diamonds);
    EXPECT_LT(sum / double(chest.size()), cheapest) << "depth " << group;
  }
}

TEST_F(Economy, SweepsAndLevelsDontPayForTheNext) {
  constexpr double energyOfALevel = 5, xpOfEnergy = 10;
  for (auto& stage : table("stage_info"))
    for (auto& group : rows("drop_group", "drop_id", stage.integer("visible_drops")))
      for (auto& row : rows("drop_base", "drop_group_id", group.integer("drop_group_id")))
        EXPECT_NE(row.integer("item_id"), SweepTicket) << "in stage " << stage.text("entry");
  for (auto& level : table("xp_for_level"))
    EXPECT_GT(level.number("player_xp_for_next_level"), energyOfALevel * xpOfEnergy) << level.text("lvl");
}

}  // namespace
}  // namespace zaro::pack
