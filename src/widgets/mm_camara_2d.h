// Shows part of a large map: moves and scales its node so that a point of it stands in the middle of a window, as far
// as the map's bounds allow. The node's parent has its origin in the window's lower left corner.
#pragma once
#include <functional>

#include "engine/node.h"

namespace zaro {

class MMCamara2D {
 public:
  void setTarget(Node* map, Size window) {
    target_ = map;
    window_ = window;
  }
  void setBound(Rect bound) { bound_ = bound; }  // of the map, in its own pixels
  void onMoved(std::function<void()> handler) { moved_ = std::move(handler); }

  Vec2 focus() const { return focus_; }
  float zoom() const { return zoom_; }
  Rect seen() const;

  void focusAt(Vec2 point, float zoom);
  void moveTo(Vec2 point, float zoom, float seconds, std::function<void()> done = {});
  // Goes on the way that a finger went, slower and slower.
  void fling(Vec2 way, std::function<void()> done = {});
  bool stop();  // whether it was on its way

 private:
  Vec2 within(Vec2 point, float zoom) const;
  void follow(float seconds, std::function<void(float part)> step, std::function<void()> done);

  Node* target_ = nullptr;
  Size window_;
  Rect bound_;
  Vec2 focus_;
  float zoom_ = 1;
  std::function<void()> moved_;
};

}  // namespace zaro
