/*
 * Paces a resting finger: one use every six frames at first, after six uses every five, and so on
 * down to one per frame.
 */
#include "features/training/hold_counter.h"

#include <algorithm>

namespace zaro {

int64_t HoldCounter::step() {
  if (++frames_ < period_) return 0;
  frames_ = 0;
  if (++usesInPeriod_ >= period_) {
    usesInPeriod_ = 0;
    period_ = std::max(1, period_ - 1);
  }
  // Rounded up: 250 used so far make a handful of 3.
  int64_t handful = handfuls_ ? std::max<int64_t>(1, (used_ + 99) / 100) : 1;
  handful = std::min(handful, owned_ - used_);
  used_ += handful;
  return handful;
}

}  // namespace zaro
