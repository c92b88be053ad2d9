// A number between a minus and a plus button. Holding one counts on, faster and faster.
#pragma once
#include <functional>

#include "widgets/mm_button.h"

namespace zaro {

// Its position is its middle.
class NumberPicker : public MMNode {
 public:
  void ctor(int value, int least, int most, std::function<void(int value)> changed = {});
  int value() const { return value_; }
  void setValue(int value);  // kept within the limits; tells when it changes
  void setLimits(int least, int most);
  void onTooMany(std::function<void()> told) { tooMany_ = std::move(told); }  // the player counts beyond the end

 private:
  Ref<MMSButton> addButton(const char* picture, float x, int step);
  void count(int step, float wait);  // now, and on after the wait

  Ref<Label> label_;
  Ref<MMSButton> minus_, plus_;
  std::function<void(int)> changed_;
  std::function<void()> tooMany_;
  int value_ = 0, least_ = 0, most_ = 0;
};

}  // namespace zaro
