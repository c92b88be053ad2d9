/*
 * Scrolls free content along one axis, with a thin bar to show the place. scrollMaxL_ holds the
 * content's length, and setLength passes it to the inner node. Nodes come in two ways:
 * addScrollNode stacks them one after another and remembers where each begins, while addContent
 * leaves them where they are and only lengthens the panel.
 */
#include "widgets/mm_scroll_panel.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/sprite.h"
#include "services/colors.h"

namespace zaro {

void MMScrollPanel::ctor(float x, float y, float width, float height, bool isVertical) {
  isVertical_ = isVertical;
  ScrollView::ctor({width, height}, isVertical ? Direction::Vertical : Direction::Horizontal);
  setPosition(x, y);
  scrollMaxL_ = isVertical ? height : width;
}

void MMScrollPanel::setLength(float length) {
  scrollMaxL_ = length;
  setInnerSize(isVertical_ ? Size{width(), length} : Size{length, height()});
}

void MMScrollPanel::addScrollNode(const Ref<Node>& node, float gap) {
  if (!node) return;
  // The length starts as the window's own, which must not count as content before the first
  // stacked node.
  if (stacked_.empty()) scrollMaxL_ = 0;
  Rect box = node->boundingBox();
  stacked_.push_back({node.get(), scrollMaxL_ + gap, gap});
  inner().addChild(node);
  setLength(scrollMaxL_ + gap + (isVertical_ ? box.height : box.width));
  // Upright positions count from the bottom, so a longer panel moves the place of all earlier
  // nodes as well.
  for (auto& [placed, from, _] : stacked_) {
    Rect now = placed->boundingBox();
    // Shifts by the box's edge, so anchor and scale do not matter. In an inner height of 400, a
    // node 100 high that begins at 120 gets its lower edge at 180.
    if (isVertical_) placed->setY(placed->y() + inner().height() - from - now.height - now.y);
    else placed->setX(placed->x() + from - now.x);
  }
}

void MMScrollPanel::addContent(const Ref<Node>& node) {
  if (!node) return;
  inner().addChild(node);
  Rect box = node->boundingBox();
  setLength(std::max(scrollMaxL_, isVertical_ ? box.y + box.height : box.x + box.width));
}

void MMScrollPanel::removeContent(Node* node) {
  if (!node || node->parent() != &inner()) return;
  scrollMaxL_ -= isVertical_ ? node->height() : node->width();
  if (auto at = std::ranges::find(stacked_, node, &Stacked::node); at != stacked_.end()) {
    // Only stacked nodes brought a gap with them.
    scrollMaxL_ -= at->gap;
    stacked_.erase(at);
  }
  node->removeFromParent();
}

void MMScrollPanel::clearListHdr() {
  stop();
  inner().removeAllChildren();
  stacked_.clear();
  setLength(0);
  setPercent(0);
}

void MMScrollPanel::setInnerContainerSize(Size size) {
  scrollMaxL_ = isVertical_ ? size.height : size.width;
  setInnerSize(size);
}

void MMScrollPanel::setScrollMoveHdr(float offset, float seconds) {
  glide(within(isVertical_ ? Vec2{0, offset} : Vec2{offset, 0}), seconds, Ease::SineIn);
}

namespace {

// Reads the view's position each frame, so scrolling code need not tell it anything. The view is
// not owned: showSlider makes this its child.
class Slider : public Node {
 public:
  void ctor(const ScrollView* view, bool always) {
    view_ = view;
    always_ = always;
    bar_ = make<ColorRect>(Size(), C3_YELLOW_GOLD, 180.f);
    addChild(bar_);
    scheduleUpdate();
  }

 protected:
  void update(float seconds) override {
    constexpr float kWide = 6, kStay = 1.5f, kFade = 0.5f;
    bool upright = view_->direction() == ScrollView::Direction::Vertical;
    Vec2 place = view_->inner().position();
    float room = upright ? view_->height() : view_->width();
    // The share of the content in view. A window of 400 over 1000 gives 0.4; with the inner node
    // at -300 the bar goes from 120 to 280.
    float part = room / (upright ? view_->inner().height() : view_->inner().width());
    // Past an end the bar gets shorter.
    float from = -(upright ? place.y : place.x) * part, to = std::min(from + room * part, room);
    // Only after `to` is known: pulled 50 past the end, the bar goes from -20 to 140 and is cut to
    // 140 instead of 160.
    from = std::max(from, 0.f);
    // Hidden when all the content fits.
    bar_->setVisible(part < 1);
    bar_->setContentSize(upright ? Size{kWide, to - from} : Size{to - from, kWide});
    bar_->setPosition(upright ? Vec2{view_->width() - kWide, from} : Vec2{from, 0});
    bool moved = place.x != last_.x || place.y != last_.y;
    last_ = place;
    quiet_ = moved || always_ ? 0 : quiet_ + seconds;
    // Full for 1.5 seconds of rest, then fading for half a second: half visible at 1.75. Any
    // movement sets it back to full.
    setOpacity(255 * std::clamp((kStay + kFade - quiet_) / kFade, 0.f, 1.f));
  }

 private:
  const ScrollView* view_ = nullptr;
  Ref<Node> bar_;
  Vec2 last_;
  float quiet_ = 0;
  bool always_ = true;
};

}  // namespace

void MMScrollPanel::showSlider(bool always) { addChild(make<Slider>(this, always), 1); }

// Takes a fraction from 0 to 1, unlike the percent of scrollToPercent.
void MMScrollPanel::setPercent(float part) { scrollToPercent(part * 100); }

}  // namespace zaro
