// The battle's chance: 64 numbers that a server hands out, read in a circle, so that the fight can be run again.
#pragma once
#include <cstdint>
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

  explicit BattleAlthm(std::vector<uint32_t> urandom, BattleLog* log = nullptr);

  double Random();       // the next number, from 0 to below 1
  int Intn(int n);       // 0 to n - 1
  bool Happen(double chance);
  template <class List>
  auto Sample(const List& list) {  // an element of a list that isn't empty
    return list[Intn(int(list.size()))];
  }
  // The position of one of the weights, or -1 when none has any.
  int ChoiceWeight(const std::vector<double>& weights);

  int curRandom() const { return current_; }  // position of the number read last, from 1
  const std::vector<uint32_t>& urandom() const { return urandom_; }

 private:
  std::vector<uint32_t> urandom_;
  int current_ = 0;
  BattleLog* log_;
};

}  // namespace zaro
