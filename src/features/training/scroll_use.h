// Scrolls on their way from the bag to a unit: chosen by the player, given by his finger, confirmed by the server. What
// he has given counts at once, so that quick taps waste nothing and a resting finger isn't disturbed by answers.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "engine/scheduler.h"
#include "features/training/hold_counter.h"
#include "features/training/train_cell.h"
#include "features/training/train_items.h"

namespace zaro {

class ScrollUse : public EventTarget {
 public:
  struct Handlers {
    std::function<void()> changed;         // other numbers are left now
    std::function<void(bool rests)> rest;  // a finger stays on a slot, and gives more and more
  };
  explicit ScrollUse(Handlers handlers) : handlers_(std::move(handlers)) {}

  // What a finger has given by now stays given.
  void choose(TrainBlock* scroll, bool common = false);  // null: none; of common ones a finger takes handfuls
  TrainBlock* chosen() const { return scroll_.get(); }
  void touch(TrainCell& slot, TouchPhase phase);  // one finger gives at a time
  void end();                                     // as if it had been lifted
  void passFrame();

  // What the server hasn't told of yet.
  int64_t items(int item) const;
  int64_t exp(int slot) const;
  void told();  // its latest word on the slots: holds whatever was answered before

 private:
  struct Gift {
    int number, slot, item;
    int64_t amount, exp;
    bool answered = false;
  };
  void begin(TrainCell& slot);
  void give(int64_t amount);
  int64_t expOf(int64_t amount) const;

  Handlers handlers_;
  Ref<TrainBlock> scroll_;
  bool common_ = false;
  Ref<TrainCell> slot_;                 // under the finger
  Timer rests_;                         // it stays there ...
  std::optional<HoldCounter> counter_;  // ... and uses so many
  bool isFull_ = false;                 // the player knows that the unit takes no more
  std::vector<Gift> gifts_;             // in the order in which they were given
  int last_ = 0;
};

}  // namespace zaro
