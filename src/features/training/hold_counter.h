// How many items a resting finger uses up: slowly at first, then faster, and from large stocks in larger handfuls.
#pragma once
#include <cstdint>

namespace zaro {

class HoldCounter {
 public:
  HoldCounter(int64_t owned, bool handfuls) : owned_(owned), handfuls_(handfuls) {}

  int64_t step();  // a frame has passed: gives how many more are used now
  int64_t used() const { return used_; }
  bool isEmpty() const { return used_ >= owned_; }

 private:
  int64_t owned_, used_ = 0;
  bool handfuls_;
  int frames_ = 0, period_ = 6, usesInPeriod_ = 0;
};

}  // namespace zaro
