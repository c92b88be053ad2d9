// What the gold trial pays for damage. Less for each band more, and never above what the player's level allows.
#pragma once
#include <cstdint>
#include <utility>
#include <vector>

namespace zaro {

class SqlManager;

class GoldTrialRates {
 public:
  GoldTrialRates(const SqlManager& tables, int64_t level);

  struct Coins {
    int64_t gold = 0;
    bool isLimited = false;
  };
  Coins of(int64_t damage) const;
  int64_t damageForCoin() const { return damageForCoin_; }  // that lets one more coin fly

 private:
  std::vector<std::pair<int64_t, int64_t>> bands_;  // damage up to which 100 points give so much gold
  int64_t limit_ = 0, damageForCoin_ = 0;
};

}  // namespace zaro
