/*
 * Builds the stack of layers, takes nodes off them when their owners leave, and tells whether
 * something stands before a given layer. Owned nodes are checked in each layer's update. Open
 * boxes are counted apart from the layers, and the count and the layers' contents together decide
 * what is covered.
 */
#include "services/layer_manager.h"

#include <algorithm>
#include <functional>

#include "engine/director.h"
#include "engine/engine.h"
#include "engine/scheduler.h"

namespace zaro {

LayerManager* g_LayerManager = nullptr;

OpenBox::OpenBox() {
  // The count changes before the event, so listeners that ask count() see the new state.
  ++count_;
  qx_eventManager->dispatchEvent(Alert_Box_Show);
}

OpenBox::~OpenBox() {
  --count_;
  qx_eventManager->dispatchEvent(Alert_Box_Close);
}

void Layer::ctor() {
  constexpr int kLast = 1000;  // an owner who only changes his parent is on the display again by then
  MMNode::ctor();
  scheduleUpdate(kLast);
}

void Layer::addChild(const Ref<Node>& node, const Owner& owner, int depth) {
  // The layer keeps only a weak reference here; being a child is what keeps the node alive.
  owned_.push_back({node, owner});
  Node::addChild(node, depth);
}

void Layer::update(float) {
  // A node that was destroyed or moved to another parent is no longer this layer's concern.
  auto isHere = [this](const Owned& one) { return one.node && one.node->parent() == this; };
  // An index stays good when addChild makes owned_ grow during a removal; an iterator would not.
  // Entries are erased only after the loop for the same reason.
  for (size_t i = 0; i < owned_.size(); ++i)  // who leaves may bring something new
    if (isHere(owned_[i]) && owned_[i].owner.hasLeft()) owned_[i].node->removeFromParent();
  std::erase_if(owned_, std::not_fn(isHere));
}

LayerManager::LayerManager() {
  auto add = [this](Ref<Layer>& layer, const char* name) {
    layer = make<Layer>();
    layer->setName(name);
    engine().director().topNode().addChild(layer);
    all_.push_back(layer.get());
  };
  // The order of these calls is the order on the screen: each layer lies before those added
  // earlier.
  add(uiLayer, "uiLayer");
  add(mainUILayer, "mainUILayer");
  add(chatLayer, "chatLayer");
  add(maskLayer, "maskLayer");
  add(dragLayer, "dragLayer");
  add(storyLayer, "storyLayer");
  add(loadingLayer, "loadingLayer");
  add(alertLayer, "alertLayer");
  add(waitLayer, "waitLayer");
  add(msgLayer, "msgLayer");
  add(happyLandingLayer, "happyLandingLayer");
}

LayerManager::~LayerManager() {
  // The top node holds the layers as well, so dropping the members alone would leave them on the
  // display.
  for (Layer* layer : all_) layer->removeFromParent();
}

static bool showsAnything(const MMNode& layer, const Node* but = nullptr) {
  return std::ranges::any_of(layer.children(), [but](auto& node) { return node->isShown() && node.get() != but; });
}

bool LayerManager::isCovered(const Ref<Layer>& layer, const Node* but) const {
  // A hidden msgLayer means that setAsking(true) is in force: an open question covers everything.
  if (OpenBox::count() > 0 || !msgLayer->isVisible()) return true;
  // From front to back, ending at the layer asked about, since what lies behind can't cover it. So
  // waitLayer is covered only by msgLayer, while a layer not listed, such as uiLayer, is checked
  // against all four.
  for (auto& front : {msgLayer, waitLayer, storyLayer, dragLayer}) {
    if (front == layer) return false;
    if (showsAnything(*front, but)) return true;
  }
  return false;
}

bool LayerManager::isWaiting() const { return showsAnything(*waitLayer); }

void LayerManager::setAsking(bool asking) {
  // Hiding keeps the contents, so both come back as they were once the question closes.
  waitLayer->setVisible(!asking);
  msgLayer->setVisible(!asking);
}

// Leaves loadingLayer and happyLandingLayer alone. The chat layer empties 0.2 seconds later, along
// with anything put there meanwhile; the captured reference keeps the layer alive until then.
void LayerManager::clearAll() {
  for (auto& layer : {uiLayer, mainUILayer, maskLayer, dragLayer, storyLayer, alertLayer, waitLayer, msgLayer})
    layer->removeAllChildren();
  // A text field must not go in the middle of its own input.
  engine().scheduler().later(0.2f, [chat = chatLayer] { chat->removeAllChildren(); });
}

void LayerManager::clear() {
  clearAll();
  loadingLayer->removeAllChildren();
}

}  // namespace zaro
