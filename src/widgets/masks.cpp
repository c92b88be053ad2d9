/*
 * Clips content to a picture or rectangle, and lays a shade over the whole window that takes
 * touches for a dialog. The two clipping nodes set the content's anchor to its lower left corner,
 * so the positions given are those of that corner. GameMaskPanel sends a tap and the back key to
 * the same `tapped_`.
 */
#include "widgets/masks.h"

#include "engine/engine.h"
#include "engine/sprite.h"
#include "engine/touch.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

void MMImgMask::ctor(const Ref<Node>& mask, Vec2 maskPosition, const Ref<Node>& content, Vec2 contentPosition) {
  mask->setAnchor(0, 0);
  mask->setPosition(maskPosition);
  content->setAnchor(0, 0);
  content->setPosition(contentPosition);
  ClipMask::ctor(mask);
  addChild(content);
}

void MMRectMask::ctor(Size size, Vec2 position, const Ref<Node>& content, Vec2 contentPosition) {
  ClipRect::ctor({position.x, position.y, size.width, size.height});
  content->setAnchor(0, 0);
  content->setPosition(contentPosition);
  addChild(content);
}

void GameMaskPanel::ctor(std::function<void()> tapped, const MaskStyle& style) {
  tapped_ = std::move(tapped);
  Vec2 corner = g_gameManager->getLeftBottomPos();
  if (style.picture.empty()) shade_ = make<ColorRect>(g_gameManager->winSize, C3_BLACK, style.opacity);
  else shade_ = createScale9Sprite(style.picture, {25, 25, 25, 25}, g_gameManager->winSize, {0, 0});
  shade_->setPosition(corner);
  addChild(shade_);
  // Without a touch handler the panel merely darkens, and onEnter is meant to leave the back key
  // alone as well.
  if (!style.touchable) return;
  setTouchHandler([this](TouchPhase phase, Vec2) {
    // Decided when the finger comes down and kept until it is lifted. A touch that is not meant is
    // still taken at its start, but calls nothing.
    if (phase == TouchPhase::Began) isMeant_ = engine().touches().isNoticed(*this, 200);
    // The copy keeps the function alive during its own call, even if that call removes this panel.
    auto tapped = isMeant_ ? tapped_ : nullptr;
    if (phase == TouchPhase::Ended && tapped) tapped();
    return phase == TouchPhase::Began || tapped;
  });
  if (tapped_) TouchDispatcher::setWayOut(*this);
}

void GameMaskPanel::onEnter() {
  if (!isTouchEnabled()) return;
  onBackKey(this, [this] {
    if (auto tapped = tapped_) tapped();
    return true;  // nothing behind it goes away
  });
}

void GameMaskPanel::visit(Renderer& renderer, const DrawState& parent) {
  DrawState window = parent;
  // Just the copy's transform is reset; the rest of the parent's drawing state is passed on.
  window.world = {};  // the dialog may move and grow, its mask stays
  Node::visit(renderer, window);
}

}  // namespace zaro
