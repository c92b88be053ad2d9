/*
 * Moves and scales a target node so that a chosen point of it lies in the middle of a window,
 * within given bounds. Every movement ends in focusAt(), which clamps the point and reports the
 * change. Animated ways run through follow() as one tagged action, so a new way replaces the old.
 */
#include "widgets/mm_camara_2d.h"

#include <algorithm>

#include "engine/action.h"

namespace zaro {

constexpr ActionTag kWay;

Rect MMCamara2D::seen() const {
  Size size{window_.width / zoom_, window_.height / zoom_};
  return {focus_.x - size.width / 2, focus_.y - size.height / 2, size.width, size.height};
}

Vec2 MMCamara2D::within(Vec2 point, float zoom) const {
  auto inside = [](float at, float half, float from, float length) {
    // For a bound from 0 to 1000 and a view 800 wide the focus stays between 400 and 600. If the
    // bound is narrower than the view, max() keeps the limits in order for clamp, and the focus
    // stays at 400.
    return std::clamp(at, from + half, std::max(from + half, from + length - half));
  };
  return {inside(point.x, window_.width / 2 / zoom, bound_.x, bound_.width),
          inside(point.y, window_.height / 2 / zoom, bound_.y, bound_.height)};
}

void MMCamara2D::focusAt(Vec2 point, float zoom) {
  focus_ = within(point, zoom);
  zoom_ = zoom;
  target_->setScale(zoom);
  // With a window 800 wide, focus 300 and zoom 2 the node goes to -200, which puts the point at
  // -200 + 600 = 400, the middle.
  target_->setPosition(Vec2{window_.width / 2, window_.height / 2} - focus_ * zoom);
  if (moved_) moved_();
}

void MMCamara2D::follow(float seconds, std::function<void(float)> step, std::function<void()> done) {
  // A way that is interrupted here does not call its `done`.
  stop();
  target_
      ->runAction(act::sequence({act::follow(seconds, std::move(step)), act::call([done = std::move(done)] {
                                   if (done) done();
                                 })}))
      ->setTag(kWay);
}

void MMCamara2D::moveTo(Vec2 point, float zoom, float seconds, std::function<void()> done) {
  Vec2 from = focus_, to = within(point, zoom);
  float before = zoom_;
  auto step = [=, this](float part) {
    float way = eased(Ease::SineOut, part);
    // The last step takes the given zoom itself, free of rounding.
    focusAt(from + (to - from) * way, part < 1 ? before + (zoom - before) * way : zoom);
  };
  follow(seconds, step, std::move(done));
}

void MMCamara2D::fling(Vec2 way, std::function<void()> done) {
  constexpr float seconds = 20 / 30.f;
  // The way slows down towards its end: half the time covers 0.75 of it. focusAt() stops it at the
  // bounds.
  follow(
      seconds, [=, this, from = focus_](float part) { focusAt(from + way * (part * (2 - part)), zoom_); },
      std::move(done));
}

bool MMCamara2D::stop() {
  if (!target_->actionByTag(kWay)) return false;
  target_->stopActionByTag(kWay);
  return true;
}

}  // namespace zaro
