// A number between a minus and a plus button. Holding one counts on.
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
  void setPace(float rest, float pace) {  // of a held button, in seconds
    rest_ = rest;
    pace_ = pace;
  }
  void onTooMany(std::function<void()> told) { tooMany_ = std::move(told); }  // the player counts beyond the end

 private:
  Ref<MMSButton> addButton(const char* picture, float x, int step);
  bool count(int step);  // false at the end
  void goOn(int step, float wait);

  Ref<Label> label_;
  Ref<MMSButton> minus_, plus_;
  std::function<void(int)> changed_;
  std::function<void()> tooMany_;
  int value_ = 0, least_ = 0, most_ = 0;
  float rest_ = 1, pace_ = 0.1f;
  bool isHeld_ = false;  // long enough to count on
};

}  // namespace zaro
