// A picture to press: normal, pressed and disabled looks, a title, a cool-down that drops hasty second taps.
#pragma once
#include <functional>
#include <string>

#include "engine/label.h"
#include "engine/sprite.h"

namespace zaro {

class Button : public Node {
 public:
  // No picture makes an invisible button; give it a content size.
  void ctor(const std::string& normal = "", const std::string& pressed = "", const std::string& disabled = "");

  void setNormalPicture(const std::string& picture);
  void setPressedPicture(const std::string& picture) { pressed_ = picture; }
  void setMargins(Scale9Sprite::Margins margins);  // the picture stretches to the content size by nine slices
  void setContentSize(Size size) override;

  void setTitle(const std::string& text);
  Label& title();

  void setEnabled(bool enabled, bool greyWhenDisabled = true);
  bool isEnabled() const { return enabled_; }
  void setLocked(bool locked);  // takes no clicks and looks as it did
  void setCoolTime(float seconds) { coolTime_ = seconds; }
  void setPressScale(float scale) { pressScale_ = scale; }  // how the button answers a finger; 1: not at all

  void onClick(std::function<void()> handler);
  // Every phase of a touch, before the click. Cancelled also stands for a finger lifted outside.
  void onTouch(std::function<void(TouchPhase, Vec2 world)> handler) { touch_ = std::move(handler); }
  // What a tap does, cool-down included.
  void click();

  std::string shownText() const override;

 protected:
  virtual void onPressed(bool pressed);

 private:
  bool handleTouch(TouchPhase phase, Vec2 world);
  void setPressed(bool pressed);

  std::string normal_, pressed_, disabled_;
  Ref<Scale9Sprite> picture_;
  Ref<Label> title_;
  std::function<void()> click_;
  std::function<void(TouchPhase, Vec2)> touch_;
  float coolTime_ = 0.5f, pressScale_ = 1.06f, restScaleX_ = 1, restScaleY_ = 1;
  int64_t coolUntil_ = 0;
  bool enabled_ = true, locked_ = false, isPressed_ = false, stretches_ = false;
};

}  // namespace zaro
