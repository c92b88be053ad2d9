/*
 * Finds the upright rectangle around a transformed one: all four corners are mapped, since turning
 * may make any of them the outermost, and the extremes of x and y are taken.
 */
#include "engine/geometry.h"

#include <algorithm>

namespace zaro {

Rect Affine::apply(const Rect& r) const {
  Vec2 corners[] = {apply(Vec2{r.x, r.y}), apply(Vec2{r.x + r.width, r.y}), apply(Vec2{r.x, r.y + r.height}),
                    apply(Vec2{r.x + r.width, r.y + r.height})};
  float left = corners[0].x, right = left, bottom = corners[0].y, top = bottom;
  for (Vec2 p : corners) {
    left = std::min(left, p.x);
    right = std::max(right, p.x);
    bottom = std::min(bottom, p.y);
    top = std::max(top, p.y);
  }
  return {left, bottom, right - left, top - bottom};
}

}  // namespace zaro
