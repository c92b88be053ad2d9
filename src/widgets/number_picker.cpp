/*
 * Keeps a number within two limits and lets the player step it by tapping or holding either
 * button. Both ways go through count() to setValue(), which clamps, draws and reports the value. A
 * press arms a delayed action that re-arms itself while the button is held, and isHeld_ carries
 * over to the click at release, so that a hold doesn't count once more.
 */
#include "widgets/number_picker.h"

#include "base/text.h"
#include "engine/action.h"
#include "services/media_player.h"
#include "widgets/gui_creator.h"

namespace zaro {

static constexpr ActionTag kRepeat;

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
  // Needs the label and both buttons, since setValue() writes to them. changed_ is still unset, so
  // clamping the start value tells nobody.
  setLimits(least, most);
  changed_ = std::move(changed);
}

Ref<MMSButton> NumberPicker::addButton(const char* picture, float x, int step) {
  auto button = add_btn(g_load_ui + picture, step < 0 ? "btn_minus" : "btn_plus", x, height() / 2, this);
  button->setCoolTime(0);
  button->onClick([this, step] {
    if (std::exchange(isHeld_, false)) return;  // it has counted already
    g_mediaManager->playEffect("GameCommonBtnClick");
    count(step);
  });
  button->onTouch([this, step, button = button.get()](TouchPhase phase, Vec2 world) {
    if (phase == TouchPhase::Moved && button->touchHits(world)) return;
    // Anything but a move within the button ends the running count.
    stopActionByTag(kRepeat);
    if (phase != TouchPhase::Began) return;
    isHeld_ = false;
    goOn(step, rest_);
  });
  return button;
}

void NumberPicker::goOn(int step, float wait) {
  auto next = [this, step] {
    isHeld_ = true;
    // At a limit the chain ends, so one hold calls tooMany_ at most once.
    if (count(step)) goOn(step, pace_);
  };
  performWithDelay(next, wait)->setTag(kRepeat);
}

bool NumberPicker::count(int step) {
  bool isEnd = step > 0 ? value_ >= most_ : value_ <= least_;
  if (isEnd && step > 0 && tooMany_) tooMany_();
  if (!isEnd) setValue(value_ + step);
  return !isEnd;
}

void NumberPicker::setValue(int value) {
  // std::clamp needs its bounds in order: with least 1 and most 0 the value becomes 1 and both
  // buttons turn grey.
  value = std::clamp(value, least_, std::max(least_, most_));
  bool changes = value != value_;
  value_ = value;
  label_->setText(toText(value));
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
