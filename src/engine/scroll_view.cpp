/*
 * Shows content larger than its window, moved by finger, wheel or program and clipped when drawn.
 * ScrollView moves an inner node: touches add up the finger's way, and update() turns that into a
 * speed, carries the content on after release and draws it back from beyond an end. Scrolls by
 * program run as an action tagged kGlide, which a new touch stops. PageView moves a strip of pages
 * built on demand and has no update of its own, since releasing the finger picks a page and starts
 * such an action.
 */
#include "engine/scroll_view.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/renderer.h"

namespace zaro {
namespace {

constexpr float kDragStart = 10;    // so far a finger moves before a press becomes a drag
constexpr float kGliding = 100;     // points a second; what moves more slowly can be tapped
constexpr float kRest = 0.1f;       // a finger that has rested so long flings nothing,
constexpr float kSlip = 30;         // nor does one that went no further
constexpr float kArrived = 10;      // a page this near to its place can be tapped
constexpr float kCullMargin = 100;  // content this near to the window is still drawn
constexpr ActionTag kGlide;         // it scrolls by itself

}  // namespace

void ScrollView::ctor(Size size, Direction direction) {
  direction_ = direction;
  // Must exist before setContentSize, which reads its size.
  inner_ = make<Node>();
  addChild(inner_);
  inner_->setContentSize(size);
  setContentSize(size);
  setTouchHandler([this](TouchPhase phase, Vec2 world) { return handleTouch(phase, world); });
}

void ScrollView::setContentSize(Size size) {
  Node::setContentSize(size);
  setInnerSize(inner_->contentSize());
}

// The content is never smaller than the window, and its top edge stays where it was. Growing from
// 400 to 600 in a window of 400 moves y from 0 to -200, so the same top part is still seen.
void ScrollView::setInnerSize(Size size) {
  size.width = std::max(size.width, width());
  size.height = std::max(size.height, height());
  float top = inner_->y() + inner_->height();
  inner_->setContentSize(size);
  moveInner(within({inner_->x(), top - size.height}));
}

// The nearest position that leaves no gap at an edge. With a window of 400 and content of 600, y
// runs from -200 (top in view) to 0 (bottom in view).
Vec2 ScrollView::within(Vec2 p) const {
  return {std::clamp(p.x, std::min(0.f, width() - inner_->width()), 0.f),
          std::clamp(p.y, std::min(0.f, height() - inner_->height()), 0.f)};
}

void ScrollView::moveInner(Vec2 position) {
  if (position == inner_->position()) return;
  inner_->setPosition(position);
}

void ScrollView::setOffset(Vec2 position) {
  stop();
  moveInner(within(position));
}

// False means there is nothing to scroll, while at an end it is still true. Positive notches go
// towards the top or the left.
bool ScrollView::turnWheel(float notches) {
  constexpr float step = 80;
  bool across = direction_ == Direction::Horizontal;
  if (!enabled_ || (across ? inner_->width() <= width() : inner_->height() <= height())) return false;
  setOffset(inner_->position() + (across ? Vec2{notches * step, 0} : Vec2{0, -notches * step}));
  return true;
}

void ScrollView::stop() {
  inner_->stopActionByTag(kGlide);
  speed_ = {};
  if (!dragging_) unscheduleUpdate();  // else the finger may yet leave it beyond an end
}

// Counts from the top, though y grows upwards: with 200 of room, y = -200 gives 0 and y = 0 gives
// 100. Content that fits gives 0.
float ScrollView::percent() const {
  if (direction_ == Direction::Horizontal) {
    float room = inner_->width() - width();
    return room > 0 ? -inner_->x() / room * 100 : 0;
  }
  float room = inner_->height() - height();
  return room > 0 ? 100 + inner_->y() / room * 100 : 0;
}

void ScrollView::scrollToPercent(float percent, float seconds, bool slowing) {
  stop();
  float part = std::clamp(percent, 0.f, 100.f) / 100;
  Vec2 to = inner_->position();
  if (direction_ != Direction::Vertical) to.x = (width() - inner_->width()) * part;
  // The reverse of percent(): 25 percent of 200 of room gives y = -150.
  if (direction_ != Direction::Horizontal) to.y = (height() - inner_->height()) * (1 - part);
  glide(to, seconds, slowing ? std::optional(Ease::QuadOut) : std::nullopt);
}

void ScrollView::glide(Vec2 to, float seconds, std::optional<Ease> ease) {
  // Ends an earlier glide and any fling, which would otherwise move the content at the same time.
  stop();
  if (seconds <= 0) return moveInner(to);
  Vec2 from = inner_->position();
  auto follow = act::follow(seconds, [this, from, to](float t) { moveInner(from + (to - from) * t); });
  inner_->runAction(ease ? act::ease(*ease, follow) : follow)->setTag(kGlide);
}

bool ScrollView::takesDrag(Vec2 moved) const {
  if (!enabled_) return false;
  float x = std::abs(moved.x), y = std::abs(moved.y);
  // The finger must go further along than across, so an even diagonal is left alone.
  if (direction_ == Direction::Vertical) return y > kDragStart && y > x;
  if (direction_ == Direction::Horizontal) return x > kDragStart && x > y;
  return std::max(x, y) > kDragStart;
}

bool ScrollView::catchGlide() {
  if (dragging_) return false;
  // Taking the speed also halts the fling, so a second question gets false. Glides by program
  // leave speed_ at zero and don't count here.
  return std::exchange(speed_, {}).length() > kGliding;
}

bool ScrollView::handleTouch(TouchPhase phase, Vec2 world) {
  if (!enabled_) return false;
  switch (phase) {
    case TouchPhase::Began:
      stop();
      dragging_ = true;
      last_ = world;
      way_ = {};
      gone_ = idle_ = 0;
      scheduleUpdate();
      break;
    case TouchPhase::Moved: {
      Vec2 step = toLocal(world) - toLocal(last_);  // as it lies now: its window may have grown
      last_ = world;
      if (direction_ == Direction::Vertical) step.x = 0;
      if (direction_ == Direction::Horizontal) step.y = 0;
      Vec2 to = inner_->position() + step, inside = within(to);
      if (!bounce_) {
        to = inside;
        // Beyond an end the content follows the finger at half the way.
      } else if (to.x != inside.x || to.y != inside.y) {
        to = inner_->position() + step * 0.5f;
      }
      // The full step counts even where the content follows at half, so the speed is the finger's.
      way_ = way_ + step;
      gone_ += step.length();
      moveInner(to);
      break;
    }
    default:
      dragging_ = false;
      // Clearing way_ too keeps the next update from making a speed of it. The update stays
      // scheduled, as the content may still have to come back from beyond an end.
      if (gone_ <= kSlip) speed_ = way_ = {};
      break;
  }
  return phase == TouchPhase::Began;
}

void ScrollView::update(float seconds) {
  idle_ += seconds;
  if (way_.length() > 0) {
    // Mixes 40 percent of the old speed with 60 of the new, which evens out jerky touches. From
    // rest, 10 points in 0.02 seconds give 500 * 0.6 = 300 a second. idle_ runs since the last
    // movement and starts anew here.
    Vec2 speed = speed_ * 0.4f + std::exchange(way_, {}) * (0.6f / std::exchange(idle_, 0.f));
    // A finger that left within this frame went on for a part of it only.
    if (dragging_ || speed.length() > speed_.length()) speed_ = speed;
  } else if (dragging_ && idle_ > kRest) {
    speed_ = {};
  }
  if (dragging_) return;
  Vec2 position = inner_->position(), inside = within(position);
  Vec2 beyond = inside - position;
  if (beyond.length() > 0.5f) {
    // Beyond an end the speed dies much faster than inside, and the content returns by a share of
    // the distance: a fifth in a frame of 1/60 second. The cap at 1 keeps a long frame from
    // overshooting.
    speed_ = speed_ * std::pow(0.0001f, seconds);
    position = position + beyond * std::min(1.f, seconds * 12);
  }
  position = position + speed_ * seconds;
  // A power of the time, so that 5 percent is left after a second at any frame rate.
  speed_ = speed_ * std::pow(0.05f, seconds);
  if (!bounce_) {
    Vec2 end = within(position);
    if (end.x != position.x) speed_.x = 0;
    if (end.y != position.y) speed_.y = 0;
    position = end;
  }
  moveInner(position);
  // Half a point is also where the pull above ends, so the content can't hang between the two.
  // stop() then ends the updates.
  if (speed_.length() < 8 && (within(position) - position).length() <= 0.5f) {
    moveInner(within(position));
    stop();
  }
}

void ScrollView::visit(Renderer& renderer, const DrawState& parent) {
  if (!isVisible()) return;
  Vec2 at = inner_->position();
  // The window in the inner node's coordinates. At y = -200 with a height of 400 it reaches from
  // 100 to 700, margins included.
  Rect window{-at.x - kCullMargin, -at.y - kCullMargin, width() + 2 * kCullMargin, height() + 2 * kCullMargin};
  std::vector<Node*> hidden;
  // Children out of sight are hidden for this one drawing and shown again below. One without a
  // width is always drawn, as its box doesn't tell where its content lies.
  for (auto& child : inner_->children()) {
    if (!child->isVisible() || child->width() <= 0 || child->boundingBox().overlaps(window)) continue;
    child->setVisible(false);
    hidden.push_back(child.get());
  }
  renderer.pushClip({0, 0, width(), height()}, stateIn(parent));
  Node::visit(renderer, parent);
  renderer.popClip();
  for (Node* child : hidden) child->setVisible(true);
}

// --- pages

void PageView::ctor(Size size) {
  setContentSize(size);
  strip_ = make<Node>();
  addChild(strip_);
  setTouchHandler([this](TouchPhase phase, Vec2 world) { return handleTouch(phase, world); });
}

void PageView::setPages(int count, std::function<Ref<Node>(int)> make) {
  strip_->removeAllChildren();
  strip_->setPosition(0, 0);
  pages_.assign(size_t(std::max(count, 0)), nullptr);
  make_ = std::move(make);
  current_ = 0;
  // Only the first page is built now, the others when a drag or a turn needs them.
  need(0);
}

void PageView::need(int index) {
  if (index < 0 || index >= pageCount() || pages_[size_t(index)]) return;
  Ref<Node> page = make_ ? make_(index) : nullptr;
  // The slot stays empty, so the maker is asked again next time.
  if (!page) return;
  pages_[size_t(index)] = page;
  page->setPosition(page->position() + Vec2{float(index) * width(), 0});
  strip_->addChild(page);
}

void PageView::turnTo(int index, bool animated) {
  if (pages_.empty()) return;
  index = std::clamp(index, 0, pageCount() - 1);
  need(index);
  bool turned = index != current_;
  current_ = index;
  strip_->stopActionByTag(kGlide);
  isFlung_ = false;
  Vec2 to{-float(index) * width(), 0};
  if (animated) strip_->runAction(act::ease(Ease::QuadOut, act::moveTo(0.3f / speed_, to)))->setTag(kGlide);
  else strip_->setPosition(to);
  // Called last, when the state is already the new one, and through a copy, as the handler may set
  // another in its place.
  if (auto handler = turned_; handler && turned) handler(index);
}

bool PageView::takesDrag(Vec2 moved) const {
  return std::abs(moved.x) > kDragStart && std::abs(moved.x) > std::abs(moved.y);
}

bool PageView::catchGlide() {
  // Only a page sent off by a finger and still more than kArrived from its place counts as
  // gliding.
  float left = std::abs(strip_->x() + float(current_) * width());
  return isFlung_ && left > kArrived && strip_->actionByTag(kGlide);
}

bool PageView::handleTouch(TouchPhase phase, Vec2 world) {
  if (phase == TouchPhase::Began) {
    strip_->stopActionByTag(kGlide);
    start_ = world;
    grabbed_ = strip_->x();
    return pageCount() > 0;
  }
  float moved = toLocal(world).x - toLocal(start_).x;
  if (phase == TouchPhase::Moved) {
    // Builds the neighbour that comes into view. Past the first or last page need() does nothing.
    need(current_ + (moved < 0 ? 1 : -1));
    float x = grabbed_ + moved, least = -float(pageCount() - 1) * width();
    // Beyond the ends the strip follows at half: with three pages of 300 the least is -600, and
    // -640 becomes -620.
    strip_->setX(x > 0 ? x / 2 : x < least ? least + (x - least) / 2 : x);
  } else {
    // A sixth of the width turns the page: at 300, a drag of 60 to the left goes on and one of 40
    // springs back.
    turnTo(current_ + (moved < -width() / 6 ? 1 : moved > width() / 6 ? -1 : 0));
    // Must follow turnTo, which resets it.
    isFlung_ = true;
  }
  return false;
}

void PageView::visit(Renderer& renderer, const DrawState& parent) {
  if (!isVisible()) return;
  renderer.pushClip({0, 0, width(), height()}, stateIn(parent));
  Node::visit(renderer, parent);
  renderer.popClip();
}

}  // namespace zaro
