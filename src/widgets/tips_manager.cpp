/*
 * Shows a tip on the drag layer, with a node as large as the window in front of it that waits for
 * the next touch. showTextTip builds a framed label and hands it to showTip, which hides the old
 * tip before it stores the new pair.
 */
#include "widgets/tips_manager.h"

#include <algorithm>

#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

TipsManager* g_tipsManager = nullptr;

void TipsManager::showTip(const Ref<Node>& tip, float x, float y) {
  hideTip();
  tip_ = tip;
  g_LayerManager->dragLayer->addChild(tip);
  x = std::max(0.f, std::min(x, g_gameManager->sceneWidth - tip->width()));
  y = std::max(0.f, std::min(y, g_gameManager->sceneHeight - tip->height()));
  // Adds the anchor's share back, so that x and y mean the lower left corner: 200 wide, anchor 0.5
  // and x 100 give 200.
  tip->setPosition(x + tip->anchor().x * tip->width(), y + tip->anchor().y * tip->height());
  touch_ = make<MMNode>();
  touch_->setPosition(g_gameManager->getLeftBottomPos());
  touch_->setContentSize(g_gameManager->winSize);
  touch_->setTouchHandler([this](TouchPhase phase, Vec2) {
    if (phase != TouchPhase::Began) hideTip();
    return true;
  });
  g_LayerManager->dragLayer->addChild(touch_, 1);
}

void TipsManager::showTextTip(const std::string& text, float x, float y, float width, float fontSize) {
  constexpr float kEdge = 15;
  auto label = createMMLabel(text, fontSize, {kEdge, kEdge}, {.dimensions = {width - 2 * kEdge, 0}, .anchor = {0, 0}});
  auto frame = createScale9Sprite(g_load_ui + "bg/tip_bg.png", {kEdge, kEdge, kEdge, kEdge},
                                  {width, label->height() + 2 * kEdge}, {0, 0});
  frame->addChild(label);
  showTip(frame, x, y);
}

// The member is emptied before its node leaves the parent, so calling this again does nothing.
void TipsManager::hideTip() {
  for (auto* node : {&tip_, &touch_})
    if (Ref<Node> old = std::exchange(*node, nullptr)) old->removeFromParent();
}

}  // namespace zaro
