/*
 * Moves a strip of stacked pages behind a clipping window, and lets a scroll panel show the first
 * of several contents. A touch drags the strip directly; its end goes through moveTo, which
 * settles on a whole page.
 */
#include "widgets/scroll_pages.h"

#include <algorithm>

#include "engine/action.h"

namespace zaro {

void MMScrollPagePanel::ctor(Size page) {
  ClipRect::ctor({0, 0, page.width, page.height});
  setContentSize(page);
  strip_ = make<Node>();
  addChild(strip_);
  setTouchHandler([this](TouchPhase phase, Vec2 world) { return onTouch(phase, world); });
}

void MMScrollPagePanel::addPage(const Ref<Node>& page) {
  page->setAnchor(0, 0);
  // The strip's y grows upwards, so page 2 lies at -2 * height, and moveTo raises the strip by the
  // same amount to show it.
  page->setPosition(0, -height() * float(pages_++));
  strip_->addChild(page);
}

void MMScrollPagePanel::moveTo(int page, float seconds) {
  // With no pages yet the upper bound is still 0, which keeps the clamp's range valid.
  page_ = std::clamp(page, 0, std::max(pages_ - 1, 0));
  strip_->stopAllActions();
  strip_->runAction(act::ease(Ease::SineOut, act::moveTo(seconds, {0, height() * float(page_)})));
}

bool MMScrollPagePanel::onTouch(TouchPhase phase, Vec2 world) {
  constexpr float kFling = 40;
  float y = toLocal(world).y, moved = y - grabbed_;
  if (phase == TouchPhase::Began) {
    strip_->stopAllActions();
    grabbed_ = y;
    start_ = strip_->y();
  } else if (phase == TouchPhase::Moved) {
    strip_->setY(start_ + moved);
  } else {
    // Dragging up by 50 gives page_ + 1, down by 50 page_ - 1; within 40 either way the same page
    // slides back. moveTo stops this at the first and last page.
    moveTo(page_ + (moved > kFling) - (moved < -kFling));
  }
  return phase == TouchPhase::Began;
}

void MMScrollLayer::pushDisplayObj(const std::vector<Ref<Node>>& contents) {
  displayAry_.insert(displayAry_.end(), contents.begin(), contents.end());
}

void MMScrollLayer::show() {
  if (!displayAry_.empty()) addScrollNode(displayAry_.front());
}

void MMScrollLayer::clearAllDispLayObj() {
  displayAry_.clear();
  clearListHdr();
}

}  // namespace zaro
