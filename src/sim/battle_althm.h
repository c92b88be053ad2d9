// The battle's chance: 64 numbers that a server hands out, read in a circle, so that the fight can be run again.
#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "sim/battle_number.h"

namespace zaro {

class BattleLog;

class BattleAlthm {
 public:
  static constexpr int MAX_URANDOM_SIZE = 64;
  static constexpr int SCALE = 10000;

  // Exactly 64 whole numbers from 0 to 9999.
  static bool valid(const std::vector<uint32_t>& urandom);
  // A fresh list, for fights that no server started.
  static std::vector<uint32_t> Urandom();

  explicit BattleAlthm(std::vector<uint32_t> urandom, BattleLog* log = nullptr)
      : urandom_(std::move(urandom)), log_(log) {}

  double Random();        // the next number, from 0 to below 1
  double Intn(double n);  // a whole number from 0 to n - 1
  bool Happen(double chance);
  // An element of a list that isn't empty.
  template <class T>
  T Sample(const std::vector<T>& list) {
    return list[size_t(Intn(double(list.size())))];
  }
  // The position of one of the weights, or -1 when none has any.
  int ChoiceWeight(std::span<const double> weights);
  // The same counted from 1, for rules that number their cases so.
  std::optional<int> Choice(std::span<const double> weights);

  int curRandom() const { return int(current_); }  // position of the number read last, from 1
  const std::vector<uint32_t>& numbers() const { return urandom_; }

 private:
  std::vector<uint32_t> urandom_;
  size_t current_ = 0;
  BattleLog* log_;
};

}  // namespace zaro
