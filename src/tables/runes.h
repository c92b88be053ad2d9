// What raises a rune and what that costs, by the rows of its kind in rune_level_up.
#pragma once
#include <cmath>
#include <string_view>

#include "tables/growth.h"

namespace zaro {

class RuneLevels {
 public:
  RuneLevels() = default;
  RuneLevels(RowList rows, int64_t heroLevel) : rows_(std::move(rows)) {
    for (auto& row : rows_) highest = std::max(highest, int(row.integer("level")));
    top = reachedAt(heroLevel);
  }

  int top = 0;      // that the hero's level allows
  int highest = 0;  // of its kind

  const RowList& rows() const { return rows_; }
  int64_t at(int level, std::string_view column) const {
    for (auto& row : rows_)
      if (row.integer("level") == level) return row.integer(column);
    return 0;
  }
  int64_t need(int level) const { return at(level, "rune_need"); }
  int reachedAt(int64_t heroLevel) const {
    int level = 0;
    for (auto& row : rows_)
      if (row.integer("unlock_level") <= heroLevel) level = std::max(level, int(row.integer("level")));
    return level;
  }

  LevelGain gain(int level, int64_t exp, int64_t added) const {
    return gainLevels(level, exp, added, top, [this](int at) { return need(at); });
  }
  // Each part of a level costs that part of its price.
  int64_t gold(int level, const LevelGain& gain) const {
    double cost = 0;
    for (int64_t part : gain.parts) cost += price(level++, "gold", part);
    return int64_t(cost + 1e-9);
  }
  int64_t diamonds(int level, int64_t exp) const {  // for what is missing to the next level
    return int64_t(std::ceil(price(level, "diamond", std::max<int64_t>(need(level) - exp, 0)) - 1e-9));
  }

 private:
  double price(int level, std::string_view column, int64_t exp) const {
    return need(level) ? double(exp) * double(at(level, column)) / double(need(level)) : 0;
  }
  RowList rows_;
};

}  // namespace zaro
