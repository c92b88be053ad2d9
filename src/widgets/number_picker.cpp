#include "widgets/number_picker.h"

#include "base/text.h"
#include "engine/action.h"
#include "widgets/gui_creator.h"

namespace zaro {

static constexpr int kRepeat = 19981301;  // tag

void NumberPicker::ctor(int value, int least, int most, std::function<void(int)> changed) {
  constexpr Size size{230, 54};
  setAnchor(0.5f, 0.5f);
  setContentSize(size);
  auto ground = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {14, 14, 14, 14}, {110, 46});
  ground->setPosition(size.width / 2, size.height / 2);
  addChild(ground);
  label_ = createMMLabel("", 26, {size.width / 2, size.height / 2});
  addChild(label_);
  minus_ = addButton("btn/decBtn_green.png", 26, -1);
  plus_ = addButton("btn/addBtn_green.png", size.width - 26, 1);
  value_ = value;
  setLimits(least, most);
  changed_ = std::move(changed);
}

Ref<MMSButton> NumberPicker::addButton(const char* picture, float x, int step) {
  auto button = add_btn(g_load_ui + picture, step < 0 ? "btn_minus" : "btn_plus", x, height() / 2, this);
  button->onTouch([this, step](TouchPhase phase, Vec2) {
    if (phase == TouchPhase::Moved) return;
    stopActionByTag(kRepeat);
    if (phase == TouchPhase::Began) count(step, 0.4f);
  });
  return button;
}

void NumberPicker::count(int step, float wait) {
  if (step > 0 && value_ >= most_) {
    if (tooMany_) tooMany_();
    return;
  }
  setValue(value_ + step);
  performWithDelay([this, step, wait] { count(step, std::max(0.03f, wait * 0.8f)); }, wait)->setTag(kRepeat);
}

void NumberPicker::setValue(int value) {
  value = std::clamp(value, least_, std::max(least_, most_));
  bool changes = value != value_;
  value_ = value;
  label_->setText(toText(int64_t(value)));
  minus_->setGrey(value <= least_);
  plus_->setGrey(value >= most_);
  if (changes && changed_) changed_(value);
}

void NumberPicker::setLimits(int least, int most) {
  least_ = least;
  most_ = most;
  setValue(value_);
}

}  // namespace zaro
