// Scrolls on their way from the bag to a unit: chosen by the player, given by his finger, confirmed by the server. What
// he has given counts at once, so that quick taps waste nothing and a resting finger isn't disturbed by answers.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "features/training/hold_counter.h"
#include "features/training/train_cell.h"
#include "features/training/train_items.h"

namespace zaro {

class ScrollUse : public EventTarget {
 public:
  // `changed`: other numbers are left now.
  explicit ScrollUse(std::function<void()> changed) : changed_(std::move(changed)) {}

  // What a finger has given by now stays given.
  void choose(TrainBlock* scroll, bool common = false);  // null: none; of common ones a finger takes handfuls
  TrainBlock* chosen() const { return scroll_.get(); }
  // One finger gives at a time: a tap one scroll, one that rests more and more of them.
  void begin(TrainCell& slot);
  void rest(TrainCell& slot);
  void end(TrainCell& slot, bool tapped);
  void end();     // as if it had been lifted
  void giveUp();  // the touch means nothing any more: what it has counted stays in the bag
  void passFrame();

  // What the server hasn't told of yet.
  int64_t items(int item) const;
  int64_t exp(int slot) const;
  void told();  // the server has told the slots anew, with every gift that it answered

 private:
  struct Gift {
    int number, slot, item;
    int64_t amount, exp;
    bool answered = false;
  };
  void give(int64_t amount);
  int64_t expOf(int64_t amount) const;
  int64_t left() const;  // of the chosen scroll

  std::function<void()> changed_;
  Ref<TrainBlock> scroll_;
  bool common_ = false;
  Ref<TrainCell> slot_;                 // under the finger
  std::optional<HoldCounter> counter_;  // it stays there, and uses so many
  bool isFull_ = false;                 // the player knows that the unit takes no more
  std::vector<Gift> gifts_;             // in the order in which they were given
  int last_ = 0;
};

}  // namespace zaro
