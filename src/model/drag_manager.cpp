/*
 * Moves one icon at a time from startDrag through updateDrag to endDrag, which offers it to the
 * registered places of the same kind. The places are held weakly, so registering doesn't keep a
 * node alive.
 */
#include "model/drag_manager.h"

#include <algorithm>

#include "engine/action.h"
#include "services/layer_manager.h"

namespace zaro {

DragManager* g_dragManager = nullptr;

void DragManager::addReceiveDrag(Node* place, const std::string& kind, Receiver receive) {
  receiveList_.push_back({place, kind, std::move(receive)});
}

int DragManager::removeReceiveDrag(Node* place) {
  auto known =
      std::find_if(receiveList_.begin(), receiveList_.end(), [&](auto& one) { return one.node.get() == place; });
  if (known == receiveList_.end()) return 0;
  int position = int(known - receiveList_.begin()) + 1;
  receiveList_.erase(known);
  return position;
}

void DragManager::startDrag(const Ref<Node>& icon, Load load, const std::string& kind, Vec2 at) {
  // Must come first, since it clears the very fields that are filled below.
  stopDrag();
  icon_ = icon;
  load_ = std::move(load);
  dragType_ = kind;
  start_ = at;
  icon->setPosition(at);
  icon->removeFromParent(false);
  g_LayerManager->dragLayer->addChild(icon, load_.sender.get());
}

void DragManager::updateDrag(Vec2 at) {
  if (icon_) icon_->setPosition(at);
}

bool DragManager::endDrag(Vec2 at) {
  if (!icon_) return false;
  icon_->setPosition(at);
  // Where places overlap, the one registered first wins.
  for (auto& place : receiveList_) {
    if (place.kind != dragType_ || !place.node || !place.node->isShown() || !place.node->worldRect().contains(at))
      continue;
    Ref<Node> taker = place.node.get();
    Receiver receive = place.receive;  // it may change the list
    // Copied because stopDrag empties load_. The drag is over before the receiver runs, so it may
    // start another.
    Load load = load_;
    stopDrag();
    receive(taker.get(), load);
    return true;
  }
  // isDragging() stays true until the slide of 0.15 seconds has ended.
  icon_->runAction(act::sequence({act::moveTo(0.15f, start_), act::call([this] { stopDrag(); })}));
  return false;
}

void DragManager::stopDrag() {
  if (Ref<Node> icon = std::exchange(icon_, nullptr)) icon->removeFromParent();
  load_ = {};
}

}  // namespace zaro
