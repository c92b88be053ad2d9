/*
 * Draws a part of a picture by cutting its rectangle, by resizing a nine-slice child or by a fan
 * of triangles, and draws a fading ribbon through a list of points. The two progress classes keep
 * a percentage that decides the geometry. The streak ages its points in `update` and builds its
 * mesh anew in `draw`.
 */
#include "engine/progress.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/renderer.h"

namespace zaro {

void ProgressBar::ctor(const std::string& picture, From from) {
  Sprite::ctor(picture);
  from_ = from;
}

// The first call makes the child that shows the bar from then on; `draw` sees `slices_` and stays
// out of the way. The percentage is applied again to give the child its size.
void ProgressBar::setMargins(Scale9Sprite::Margins margins) {
  if (!slices_) {
    slices_ = make<Scale9Sprite>("", margins);
    slices_->setAnchor({0, 0});
    slices_->setTexture(texture_);
    addChild(slices_);
  }
  slices_->setMargins(margins);
  setPercent(percent_);
}

// A bar 200 wide at 25 percent from the right gets slices 50 wide at x 150. Without slices the
// value is only kept for `draw`.
void ProgressBar::setPercent(float percent) {
  percent_ = std::clamp(percent, 0.f, 100.f);
  if (!slices_) return;
  float w = width() * percent_ / 100, h = height() * percent_ / 100;
  bool across = from_ == From::Left || from_ == From::Right;
  slices_->setContentSize(across ? Size{w, height()} : Size{width(), h});
  slices_->setPosition(from_ == From::Right ? width() - w : 0, from_ == From::Top ? height() - h : 0);
  slices_->setVisible(percent_ > 0);
}

void ProgressBar::draw(Renderer& renderer, const DrawState& state) {
  if (!texture_ || slices_) return;
  float part = percent_ / 100;
  // `from` is in pixels of the picture, `to` in the node's coordinates. Both shrink by the same
  // share, so the picture is cut and not squeezed.
  Rect from = part_, to{0, 0, width(), height()};
  if (from_ == From::Left || from_ == From::Right) {
    from.width *= part;
    to.width *= part;
    if (from_ == From::Right) {
      from.x += part_.width - from.width;
      to.x = width() - to.width;
    }
  } else {
    from.height *= part;
    to.height *= part;
    // Pixel rows run downwards: filled from the bottom at 30 percent, a picture 100 high is read
    // from row 70 on.
    if (from_ == From::Bottom) from.y += part_.height - from.height;
    else to.y = height() - to.height;
  }
  renderer.image(*texture_, from, to, state);
}

Ref<Action> RadialProgress::run(float from, float to, float seconds) {
  setPercent(from);
  return runAction(act::follow(seconds, [this, from, to](float t) { setPercent(from + (to - from) * t); }));
}

void RadialProgress::draw(Renderer& renderer, const DrawState& state) {
  if (!texture_ || percent_ <= 0) return;
  // A fan around the centre: the top, each corner passed, and the end point on the edge.
  float w = width(), h = height(), end = std::min(percent_, 100.f) / 100 * 360;
  auto edge = [&](float degrees) {  // clockwise from the top
    float radians = degrees * float(M_PI / 180), x = std::sin(radians), y = std::cos(radians);
    // Stretches the direction until it meets the border of a unit square: 45 degrees gives the
    // corner (1, 1), 90 degrees the point (1, 0.5).
    float reach = 0.5f / std::max(std::abs(x), std::abs(y));
    return Vec2{0.5f + x * reach * (reversed_ ? -1 : 1), 0.5f + y * reach};
  };
  std::vector<MeshPoint> points;
  auto add = [&](Vec2 part) {
    points.push_back(
        {{part.x * w, part.y * h}, {part_.x + part.x * part_.width, part_.y + (1 - part.y) * part_.height}});
  };
  add({0.5f, 0.5f});
  add(edge(0));
  // At 50 percent the end is at 180 degrees, so the corners at 45 and 135 are added: five points
  // with centre, top and end, which make three triangles.
  for (float corner : {45.f, 135.f, 225.f, 315.f})
    if (corner < end) add(edge(corner));
  add(edge(end));
  std::vector<uint16_t> triangles;
  for (size_t i = 1; i + 1 < points.size(); ++i)
    for (size_t corner : {size_t(0), i, i + 1}) triangles.push_back(uint16_t(corner));
  renderer.mesh(texture_.get(), points, triangles, state);
}

void MotionStreak::ctor(float fade, float least, float width, Color color, const std::string& picture) {
  fade_ = fade;
  least_ = least;
  width_ = width;
  setColor(color);
  if (!picture.empty()) texture_ = engine().textures().load(picture);
}

// A point nearer than `least_` to the last one is dropped, so a slow node doesn't pile them up.
void MotionStreak::addPoint(Vec2 point) {
  if (points_.empty() || (points_.back().at - point).length() >= least_) points_.push_back({point, 0});
}

void MotionStreak::update(float seconds) {
  for (Point& point : points_) point.age += seconds;
  std::erase_if(points_, [&](const Point& point) { return point.age > fade_; });
  // Once the followed node is gone no points are added and the rest fades out.
  if (Node* node = followed_.get()) addPoint(toLocal(node->toWorld({node->width() / 2, node->height() / 2})));
}

void MotionStreak::draw(Renderer& renderer, const DrawState& state) {
  // One point makes no line, and `part` below would divide by zero.
  if (points_.size() < 2) return;
  std::vector<MeshPoint> mesh;
  std::vector<uint16_t> triangles;
  Size size = texture_ ? texture_->size() : Size{};
  for (size_t i = 0; i < points_.size(); ++i) {
    // The direction runs from the neighbour before to the one after, so the ribbon bends evenly;
    // an end point stands in for its missing neighbour.
    Vec2 along = points_[std::min(i + 1, points_.size() - 1)].at - points_[i ? i - 1 : 0].at;
    float length = std::max(along.length(), 0.001f), half = width_ / 2;
    Vec2 side{-along.y / length * half, along.x / length * half};
    // The oldest point has part 0 and the left edge of the picture. With a fade of 2 seconds, an
    // age of 0.5 leaves an alpha of 0.75.
    float part = float(i) / float(points_.size() - 1), alpha = 1 - points_[i].age / fade_;
    mesh.push_back({points_[i].at + side, {part * size.width, 0}, alpha});
    mesh.push_back({points_[i].at - side, {part * size.width, size.height}, alpha});
    if (i == 0) continue;
    uint16_t at = uint16_t(i * 2);
    // Joins this pair of points to the one before: for `at` 2 the triangles are 0, 1, 2 and 2, 1,
    // 3.
    for (int corner : {-2, -1, 0, 0, -1, 1}) triangles.push_back(uint16_t(at + corner));
  }
  renderer.mesh(texture_.get(), mesh, triangles, state);
}

}  // namespace zaro
