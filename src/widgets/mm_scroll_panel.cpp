#include "widgets/mm_scroll_panel.h"

#include <algorithm>

#include "engine/action.h"

namespace zaro {

static constexpr int kGlide = 19980801;  // tag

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
  if (stacked_.empty()) scrollMaxL_ = 0;
  Rect box = node->boundingBox();
  stacked_.push_back({node.get(), scrollMaxL_ + gap});
  inner().addChild(node);
  setLength(scrollMaxL_ + gap + (isVertical_ ? box.height : box.width));
  for (auto& [placed, from] : stacked_) {
    Rect now = placed->boundingBox();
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
  std::erase_if(stacked_, [&](auto& stacked) { return stacked.node == node; });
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
  Vec2 to = isVertical_ ? Vec2{0, offset} : Vec2{offset, 0};
  inner().stopActionByTag(kGlide);
  if (seconds <= 0) return setOffset(to);
  Vec2 from = inner().position();
  auto glide = act::follow(seconds, [this, from, to](float part) { setOffset(from + (to - from) * part); });
  inner().runAction(act::ease(Ease::SineIn, glide))->setTag(kGlide);
}

void MMScrollPanel::setPercent(float part) { scrollToPercent(part * 100); }

}  // namespace zaro
