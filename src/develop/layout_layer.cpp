/*
 * Gives layers that are built from layout files their life: entering and leaving, keys, touches,
 * animations and events. Entering reports the layer to the hooker and the scene, registers its
 * keys and then calls its own hook. Touches arrive at one of two handlers, which pass them on to
 * the hooks by phase. Events for other layers go through parentScene_, and without one they count
 * as not handled. The modal variant adds a background over the whole window and can close at the
 * back key.
 */
#include "develop/layout_layer.h"

#include "base/log.h"
#include "develop/layout_scene.h"
#include "develop/ui_hooker.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/sprite.h"
#include "engine/touch.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "widgets/mm_button.h"

namespace zaro {

constexpr float kFrame = 1 / 30.f;

// The layout is loaded before onLayerLoad(), so that hook finds the children and animations. It is
// called as well when there is no layout name or the loading failed.
void CCSNormalLayerBase::ctor(const std::string& layoutName) {
  MMNode::ctor();
  layerName_ = layoutName;
  setName(layoutName);
  if (!layoutName.empty()) loadLayout(*this, layoutName, animations_);
  onLayerLoad();
}

void CCSNormalLayerBase::onEnter() {
  MMNode::onEnter();
  if (QXCCSUIHooker) QXCCSUIHooker->hitLayerHooker(layerName_.empty() ? className(*this) : layerName_, true, *this);
  if (parentScene_) parentScene_->onUIComponentEnter(layerName_, *this);
  keysEnter(this);
  onLayerEnter();
}

void CCSNormalLayerBase::onExit() {
  if (QXCCSUIHooker) QXCCSUIHooker->hitLayerHooker(layerName_.empty() ? className(*this) : layerName_, false, *this);
  if (parentScene_) parentScene_->onUIComponentExit(layerName_, *this);
  // Forgets the shown node, so a key asked for while the layer is away is just remembered until
  // keysEnter() registers it at the next entry.
  keysEnter(nullptr);
  onLayerExit();
  MMNode::onExit();
}

// --- keys and touches

void KeypadEvents::registerKeypadEvent(bool back, bool menu) {
  // Registers the keys that are newly wanted: after (true, false), a call with (true, true) adds
  // just the menu key. The flags change afterwards because the comparison needs their old values.
  registerKeys(back && !backKeypadFlag_, menu && !menuKeypadFlag_);
  backKeypadFlag_ = back;
  menuKeypadFlag_ = menu;
}

void KeypadEvents::keysEnter(MMNode* shown) {
  shown_ = shown;
  registerKeys(backKeypadFlag_, menuKeypadFlag_);
}

void KeypadEvents::registerKeys(bool back, bool menu) {
  if (!qx_keypadHandler || !shown_) return;
  if (back) qx_keypadHandler->registerBackKeyHandler(shown_, [this] { return pressBackKey(); });
  if (menu) qx_keypadHandler->registerMenuKeyHandler(shown_, [this] { return onMenuKeyEvent(); });
}

void CCSNormalLayerBase::registerTouchEvent(bool swallow, int priority, bool several) {
  swallows_ = swallow;
  auto handle = several ? &CCSNormalLayerBase::handleTouches : &CCSNormalLayerBase::handleTouch;
  setTouchHandler([this, handle](TouchPhase phase, Vec2 world) { return (this->*handle)(phase, world); }, priority);
  setTouchSwallow(swallow);
  TouchDispatcher::setSeveral(*this, several);
}

// One below the parent's number, so -128 gives -129. It is worked out at the call; a later change
// of the parent's priority doesn't reach the child.
bool CCSNormalLayerBase::assignChildPriorityForParent(const Node* parent, Node* child) {
  if (!parent || !child) return false;
  TouchDispatcher::setPriority(*child, TouchDispatcher::priorityOf(*parent) - 1);
  return true;
}

bool CCSNormalLayerBase::handleTouch(TouchPhase phase, Vec2 world) {
  switch (phase) {
    // A modal layer claims the touch even when its hook declines it.
    case TouchPhase::Began: return onTouchBegin(world) || isModal();
    case TouchPhase::Moved: onTouchMove(world); return true;
    case TouchPhase::Ended: onTouchEnd(world); return true;
    case TouchPhase::Cancelled:
    case TouchPhase::Lost: onTouchCancel(world); return true;
  }
  return false;
}

bool CCSNormalLayerBase::handleTouches(TouchPhase phase, Vec2 world) {
  // At the beginning the new finger is added to the points by hand. The end and the cancelling
  // pass on just the finger concerned, not those that remain.
  std::vector<Vec2> points = engine().touches().pointsOn(*this);
  if (phase == TouchPhase::Began) {
    points.push_back(world);
    return onTouchesBegin(points) || isModal();
  }
  if (phase == TouchPhase::Moved) onTouchesMove(points);
  if (phase == TouchPhase::Ended) onTouchesEnd({world});
  if (phase == TouchPhase::Cancelled || phase == TouchPhase::Lost) onTouchesCancel({world});
  return true;
}

bool CCSNormalLayerBase::registerMenuHandler(const std::string& nodeName, std::function<void()> handler) {
  auto* button = childByName<MMSButton>(nodeName);
  if (!button) {
    trace("register menu handler {%s} failed", nodeName.c_str());
    return false;
  }
  button->setOnClickHandlerWithSound(std::move(handler));
  return true;
}

// --- animations

void CCSNormalLayerBase::registerAnimationCallback(const std::string& name, std::function<void()> handler) {
  // An empty handler is ignored, and the one registered before stays.
  if (handler) animationCB_[name] = std::move(handler);
}

// Makes one sequence on the layer: each step starts its motions together, waits its seconds, then
// makes its call. Steps of 0.2 and 0.3 seconds start at 0 and 0.2, and `ended` runs at 0.5. A node
// is looked up when its step begins; if it is missing, the motions are skipped but the wait and
// the call still take place.
bool CCSNormalLayerBase::startAnimation(const std::string& name, std::function<void()> ended) {
  auto found = animations_.find(name);
  if (found == animations_.end()) return false;
  act::ActionList steps;
  for (auto& step : found->second) {
    steps.push_back(act::call([this, step] {
      Node* node = step.node.empty() ? this : childByName(step.node);
      if (!node) return;
      if (step.to) node->runAction(act::moveTo(step.seconds, *step.to));
      if (step.opacity) node->runAction(act::fadeTo(step.seconds, *step.opacity));
      if (step.scale) node->runAction(act::scaleTo(step.seconds, *step.scale));
    }));
    steps.push_back(act::delay(step.seconds));
    if (step.call.empty()) continue;
    steps.push_back(act::call([this, call = step.call] {
      auto handler = animationCB_.find(call);
      if (handler != animationCB_.end()) handler->second();
      onAnimationCallback(call);
    }));
  }
  if (ended) steps.push_back(act::call(std::move(ended)));
  runAction(act::sequence(steps));
  return true;
}

bool CCSNormalLayerBase::startAndCallAtFrame(const std::string& name, const std::vector<int>& frames,
                                             const std::function<void()>& call) {
  if (!startAnimation(name)) return false;
  // Frames count from the animation's start at 30 a second, so frame 15 calls after half a second.
  for (int frame : frames) performWithDelay(call, float(frame) * kFrame);
  return true;
}

// --- events and the end

bool CCSNormalLayerBase::sendSceneEvent(const std::string& event, const std::any& data) {
  return parentScene_ && parentScene_->onSceneEvent(event, data);
}

bool CCSNormalLayerBase::sendLayerEvent(const std::string& layer, const std::string& event, const std::any& data) {
  if (layer == layerName_) return onLayerEvent(event, data);
  return parentScene_ && parentScene_->sendLayerEvent(layer, event, data);
}

bool CCSNormalLayerBase::delayToClose(float seconds) {
  // Written this way round so that NaN is refused along with zero and negative times.
  if (!(seconds > 0)) return false;
  performWithDelay([this] { close(); }, seconds);
  return true;
}

// --- the modal ones

void CCSModelLayerBase::ctor(const std::string& layoutName, Color background, float opacity) {
  // Background and touches come before the layout, so onLayerLoad() can already change either of
  // them.
  setBackgroundColor(background, opacity);
  registerTouchEvent(true);
  CCSNormalLayerBase::ctor(layoutName);
}

void CCSModelLayerBase::setBackgroundColor(Color color, float opacity) {
  if (background_) background_->removeFromParent();
  background_ = make<ColorRect>(g_gameManager->winSize, color, opacity);
  addChild(background_, -1000);
  // Before the layer is running its place in the window isn't settled; onEnter() sets the position
  // then.
  if (isRunning()) background_->setPosition(toLocal(g_gameManager->getLeftBottomPos()));
}

void CCSModelLayerBase::onEnter() {
  CCSNormalLayerBase::onEnter();
  background_->setPosition(toLocal(g_gameManager->getLeftBottomPos()));  // the whole window, wherever the layer stands
}

void CCSModelLayerBase::closeAtReturn(bool closes) {
  // Registers the back key just when closing gets switched on, and passes the menu key's present
  // state along so that it doesn't change.
  if (closes && !returnKeyClose_) registerKeypadEvent(true, hearsMenuKey());
  returnKeyClose_ = closes;
}

bool CCSModelLayerBase::pressBackKey() {
  // The hook hears the key even when the layer is about to close; its answer counts only if
  // closing is off.
  bool used = onBackKeyEvent();
  if (!returnKeyClose_) return used;
  close();
  return true;
}

}  // namespace zaro
