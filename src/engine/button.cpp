/*
 * Turns touches into a pressed look and clicks. handleTouch() follows the finger and goes through
 * setPressed() to onPressed(), which swaps the picture and scales the button; a finger lifted
 * inside while still pressed leads to click(), which checks the lock and the cool-down before it
 * runs the handler. The picture and the title are children that setContentSize() keeps centred.
 */
#include "engine/button.h"

#include "engine/action.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/touch.h"

namespace zaro {

constexpr ActionTag kSpring;  // the way back to rest after a finger has left

void Button::ctor(const std::string& normal, const std::string& pressed, const std::string& disabled) {
  setAnchor({0.5f, 0.5f});
  pressed_ = pressed;
  disabled_ = disabled;
  picture_ = make<Scale9Sprite>("", Scale9Sprite::Margins{});
  addChild(picture_, -1);
  setNormalPicture(normal);
  setTouchHandler([this](TouchPhase phase, Vec2 world) { return handleTouch(phase, world); });
}

void Button::setNormalPicture(const std::string& picture) {
  normal_ = picture;
  if (picture.empty()) return;
  picture_->setPicture(picture);
  // A stretching button keeps its size and fits the new picture to it; any other takes the
  // picture's size. The qualified call passes by an override in a subclass.
  if (stretches_) setContentSize(contentSize());
  else Button::setContentSize(picture_->pictureSize());
}

void Button::setMargins(Scale9Sprite::Margins margins) {
  stretches_ = true;
  picture_->setMargins(margins);
}

void Button::setContentSize(Size size) {
  Node::setContentSize(size);
  picture_->setContentSize(size);
  Vec2 middle{size.width / 2, size.height / 2};
  picture_->setPosition(middle);
  if (!title_) return;
  title_->setPosition(middle);
  title_->setMaxWidth(size.width * 0.88f);  // a long title stays inside
}

// The label is made when first asked for, and setting the present size again puts it in its place.
Label& Button::title() {
  if (!title_) {
    title_ = make<Label>("", 26);
    title_->setOutline({56, 26, 10}, 2);
    addChild(title_, 1);
    setContentSize(contentSize());
  }
  return *title_;
}

void Button::setTitle(const std::string& text) {
  if (text != shownText()) engine().touches().forget(*this);
  title().setText(text);
}

std::string Button::shownText() const { return title_ ? title_->text() : std::string(); }

void Button::setEnabled(bool enabled, bool greyWhenDisabled) {
  enabled_ = enabled;
  if (!enabled) setPressed(false);
  // Comes after setPressed(false), which may put the normal picture back and would otherwise cover
  // the disabled one.
  if (!disabled_.empty()) picture_->setPicture(enabled ? normal_ : disabled_);
  setGrey(!enabled && greyWhenDisabled && disabled_.empty());
}

void Button::setLocked(bool locked) {
  locked_ = locked;
  if (locked) setPressed(false);
}

void Button::onPressed(bool pressed) {
  if (!pressed_.empty()) picture_->setPicture(pressed ? pressed_ : normal_);
  if (pressed_.empty() || stretches_) picture_->setContentSize(contentSize());
  if (pressScale_ == 1) return;
  if (pressed) {
    // During the way back the scale is somewhere in between, so the rest scale noted earlier is
    // kept. Noting it anew would make the button drift in size with hasty taps.
    if (actionByTag(kSpring)) {
      stopActionByTag(kSpring);
    } else {
      restScaleX_ = scaleX();
      restScaleY_ = scaleY();
    }
    setScale(restScaleX_ * pressScale_, restScaleY_ * pressScale_);
  } else if (isRunning()) {
    // A press scale of 1.06 gives 0.94: the button dips to 94 percent of its rest size, then
    // swings back to it.
    float give = 2 - pressScale_;  // as far in as it came out
    runAction(act::sequence({act::scaleTo(0.07f, restScaleX_ * give, restScaleY_ * give),
                             act::ease(Ease::BackOut, act::scaleTo(0.16f, restScaleX_, restScaleY_))}))
        ->setTag(kSpring);
  } else {
    setScale(restScaleX_, restScaleY_);
  }
}

void Button::setPressed(bool pressed) {
  // onPressed() hears of changes only, so the rest scale isn't taken from a button already
  // enlarged.
  if (pressed == isPressed_) return;
  isPressed_ = pressed;
  onPressed(pressed);
}

bool Button::handleTouch(TouchPhase phase, Vec2 world) {
  // A handler may drop the last other reference to this button, which is still used afterwards.
  Ref<Button> alive(this);
  if (!enabled_) return keepTouch(phase, world);
  if (locked_) return true;                     // what was asked for is on its way
  bool inside = isShown() && touchHits(world);  // another finger may have hidden it
  if (phase == TouchPhase::Ended && !inside) phase = TouchPhase::Cancelled;
  if (phase == TouchPhase::Began) setPressed(true);
  // Sliding out ends the press and sliding back in doesn't renew it, so lifting the finger then
  // makes no click.
  if (phase == TouchPhase::Moved && !inside) setPressed(false);
  // Must be read before the next line clears isPressed_.
  bool clicks = phase == TouchPhase::Ended && isPressed_;
  if (phase != TouchPhase::Began && phase != TouchPhase::Moved) setPressed(false);
  if (auto touch = touch_) touch(phase, world);
  if (clicks) click();
  return phase == TouchPhase::Began || phase == TouchPhase::Lost || (clicks && click_);
}

// A button with a new meaning right after a click cools down anew: a hasty second tap was meant for the old one.
void Button::onClick(std::function<void()> handler) {
  click_ = std::move(handler);
  int64_t now = coolUntil_ ? engine().clock().millis() : 0;
  // After a click at 1000 with half a second to cool, a handler set at 1300 moves the end from
  // 1500 to 1800.
  if (now < coolUntil_) coolUntil_ = now + int64_t(coolTime_ * 1000);
}

void Button::click() {
  int64_t now = engine().clock().millis();
  if (!enabled_ || locked_ || now < coolUntil_) return;
  // Set before the handler runs, so that onClick() called from within it finds the cool-down
  // going.
  coolUntil_ = now + int64_t(coolTime_ * 1000);
  // Runs a copy, because the handler may replace click_ while it is at work.
  if (auto handler = click_) handler();
}

}  // namespace zaro
