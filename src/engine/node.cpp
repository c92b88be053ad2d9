/*
 * Keeps the display tree: who belongs to whom, where each node lies, and what it runs. Coming onto
 * the display and leaving it pass down through enter() and exit(), which call hooks that may
 * themselves change the tree; the loops therefore work on copies of the child list and hold
 * references. Place is cached in each node as a local transform, while world transforms are worked
 * out anew from the ancestors. visit() sorts the children when needed and draws them around their
 * parent, handing down a DrawState.
 */
#include "engine/node.h"

#include <algorithm>
#include <optional>

#include "engine/action.h"
#include "engine/clock.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/node_touch.h"
#include "engine/scheduler.h"

namespace zaro {

Node::Node() = default;

Node::~Node() {
  ActionManager::get().remove(this);
  if (updateScheduled_) ActionManager::get().removeUpdate(this);
  // Children may be held elsewhere and outlive this node, so their plain pointer to it must go.
  for (auto& child : children_) child->parent_ = nullptr;
}

// --- place and look

void Node::setPosition(Vec2 position) {
  position_ = position;
  // Marking this node is enough: its descendants cache no world transform that could grow stale.
  transformDirty_ = true;
}

void Node::setAnchor(Vec2 anchor) {
  anchor_ = anchor;
  transformDirty_ = true;
}

void Node::setContentSize(Size size) {
  size_ = size;
  transformDirty_ = true;
}

void Node::setScale(float x, float y) {
  scaleX_ = x;
  scaleY_ = y;
  transformDirty_ = true;
}

void Node::setRotation(float degrees) {
  rotation_ = degrees;
  transformDirty_ = true;
}

bool Node::isShown() const {
  if (!running_) return false;
  for (const Node* node = this; node; node = node->parent_)
    if (!node->visible_) return false;
  return true;
}

// --- tree

void Node::setZOrder(int z) {
  if (z == zOrder_) return;
  zOrder_ = z;
  if (!parent_) return;
  // Among equals the node that changed last stands in front.
  auto& siblings = parent_->children_;
  auto self = std::find(siblings.begin(), siblings.end(), this);
  // Moves the node to the end and closes the gap: from A, B, C a change to B gives A, C, B. The
  // stable sort later keeps that order among equal z.
  std::rotate(self, self + 1, siblings.end());
  parent_->sortNeeded_ = true;
}

void Node::addChild(const Ref<Node>& added, int z) {
  // The argument may refer to an entry in the old parent's list, which the removal below erases;
  // this copy keeps the child alive.
  Ref<Node> child = added;
  if (!child) return;
  if (child->parent_) child->removeFromParent(false);
  child->parent_ = this;
  child->zOrder_ = z;
  // Adding in rising z, the usual case, needs no sort; a last child of z 5 followed by one of z 2
  // does.
  sortNeeded_ = sortNeeded_ || (!children_.empty() && children_.back()->zOrder_ > z);
  children_.push_back(child);
  if (running_) {
    child->enter();
    // onEnter() may have taken the child off again, and then the second hook must not come.
    if (child->running_) child->onEnterTransitionFinish();
  }
}

void Node::detach(size_t index, bool cleanup) {
  Ref<Node> child = children_[index];
  // The child may be the caller of this very removal, so it has to outlive the call.
  keepUntilFrameEnd(child);
  if (child->running_) {
    child->onExitTransitionStart();
    child->exit();
  }
  if (cleanup) child->cleanup();
  // The hooks may have changed the list.
  auto at = std::find(children_.begin(), children_.end(), child);
  // A hook has already removed the child, which has then been dealt with.
  if (at == children_.end()) return;
  children_.erase(at);
  child->parent_ = nullptr;
}

void Node::removeChild(Node* child, bool cleanup) {
  auto at = std::find(children_.begin(), children_.end(), child);
  if (at != children_.end()) detach(at - children_.begin(), cleanup);
}

void Node::removeFromParent(bool cleanup) {
  if (parent_) parent_->removeChild(this, cleanup);
}

void Node::removeAllChildren(bool cleanup) {
  // Limits the rounds to the initial number of children, so hooks that add new ones while others
  // leave can't keep this going for ever.
  for (size_t most = children_.size(); most && !children_.empty(); --most) detach(children_.size() - 1, cleanup);
}

Node* Node::childByTag(int tag) const {
  for (auto& child : children_)
    if (child->tag_ == tag) return child.get();
  return nullptr;
}

Node* Node::childByName(std::string_view name) const {
  for (auto& child : children_)
    if (child->name_ == name) return child.get();
  // Direct children go before deeper ones; below them the search finishes one branch before the
  // next.
  for (auto& child : children_)
    if (Node* found = child->childByName(name)) return found;
  return nullptr;
}

void Node::sortChildren() {
  if (!sortNeeded_) return;
  sortNeeded_ = false;
  std::stable_sort(children_.begin(), children_.end(), [](auto& a, auto& b) { return a->zOrder_ < b->zOrder_; });
}

void Node::enter() {
  if (running_) return;
  Ref<Node> self(this);
  // Set before the children enter, so that a child added by one of their hooks enters at once
  // through addChild(); it isn't in the copied list.
  running_ = true;
  if (touch_) touch_->cameAt = engine().clock().millis();
  auto children = children_;
  for (auto& child : children)
    if (child->parent_ == this) child->enter();
  onEnter();
}

void Node::exit() {
  if (!running_) return;
  Ref<Node> self(this);
  running_ = false;
  auto children = children_;
  for (auto& child : children) child->exit();
  onExit();
}

void Node::cleanup() {
  Ref<Node> self(this);
  stopAllActions();
  auto children = children_;
  for (auto& child : children) child->cleanup();
  onCleanup();
}

// --- coordinates

const Affine& Node::localTransform() const {
  if (transformDirty_) {
    transformDirty_ = false;
    float cos = 1, sin = 0;
    if (rotation_ != 0) {
      // The minus sign makes positive degrees turn clockwise with y pointing up: 90 takes (1, 0)
      // to (0, -1).
      float radians = rotation_ * float(-M_PI / 180);
      cos = std::cos(radians);
      sin = std::sin(radians);
    }
    Affine& t = transform_;
    t = {cos * scaleX_, sin * scaleX_, -sin * scaleY_, cos * scaleY_, 0, 0};
    // The anchor point must land on the position. With size 100 by 40, anchor 0.5 and scale 2 at
    // (200, 100), the foot is (50, 20) and the origin goes to (100, 60).
    Vec2 foot{anchor_.x * size_.width, anchor_.y * size_.height};
    t.tx = position_.x - (t.a * foot.x + t.c * foot.y);
    t.ty = position_.y - (t.b * foot.x + t.d * foot.y);
  }
  return transform_;
}

Affine Node::worldTransform() const {
  Affine world = localTransform();
  // The parent's transform stands on the left, so a point goes through the child's first.
  for (const Node* node = parent_; node; node = node->parent_) world = node->localTransform() * world;
  return world;
}

Rect Node::boundingBox() const { return localTransform().apply(Rect{0, 0, size_.width, size_.height}); }
Rect Node::worldRect() const { return worldTransform().apply(Rect{0, 0, size_.width, size_.height}); }

// --- actions and timers

Ref<Action> Node::runAction(const Ref<Action>& action) {
  if (!action) return action;
  actions_.push_back(action);
  ActionManager::get().addActions(this);
  return action;
}

void Node::stepActions(float seconds) {
  stepping_ = true;
  // The count is fixed beforehand, so an action started by another waits for the next call. An
  // index and a held reference stay good when that start makes the list grow.
  for (size_t i = 0, count = actions_.size(); i < count; ++i) {
    Ref<Action> action = actions_[i];
    if (action->done_) continue;
    bool done = true;  // what fails is over: it would fail again with each frame
    auto step = [&] {
      // The mark is set before start() runs, so start() is entered just once.
      if (!std::exchange(action->started_, true)) action->start(*this);
      done = action->advance(*this, seconds) >= 0;
    };
    engine().guard(std::ref(step));
    if (done) action->done_ = true;
  }
  stepping_ = false;
  // Actions stopped during the loop were merely marked, because erasing them there would shift the
  // indices.
  std::erase_if(actions_, [](auto& action) { return action->done_; });
}

void Node::stopAction(Action* action) {
  if (!action) return;
  // The list may hold the last reference, and erasing it would destroy the action while it is in
  // use here.
  Ref<Action> stopped(action);
  auto at = std::find(actions_.begin(), actions_.end(), action);
  if (at == actions_.end()) return;
  action->done_ = true;
  if (!stepping_) actions_.erase(at);
}

void Node::stopActionByTag(const ActionTag& tag) { stopAction(actionByTag(tag)); }

Action* Node::actionByTag(const ActionTag& tag) const {
  for (auto& action : actions_)
    if (action->tag_ == &tag && !action->done_) return action.get();
  return nullptr;
}

void Node::stopAllActions() {
  for (auto& action : actions_) action->done_ = true;
  // The list is emptied before the actions are destroyed, so whatever their end sets off finds no
  // half-cleared list.
  if (!stepping_) std::exchange(actions_, {}).clear();
}

bool Node::hasActions() const {
  return std::any_of(actions_.begin(), actions_.end(), [](auto& action) { return !action->done_; });
}

Ref<Action> Node::schedule(std::function<void()> call, float seconds) {
  // The delay comes first: with 2 seconds the calls come after about 2, 4 and 6, not at once.
  return runAction(act::repeatForever(act::sequence({act::delay(seconds), act::call(std::move(call))})));
}

Ref<Action> Node::performWithDelay(std::function<void()> call, float seconds) {
  return runAction(act::sequence({act::delay(seconds), act::call(std::move(call))}));
}

void Node::scheduleUpdate(int priority) {
  updateScheduled_ = true;
  ActionManager::get().addUpdate(this, priority);
}

void Node::unscheduleUpdate() {
  if (!updateScheduled_) return;
  updateScheduled_ = false;
  ActionManager::get().removeUpdate(this);
}

// --- touch

void Node::setTouchHandler(TouchHandler handler, int priority) {
  // Created on first use by whichever touch setter comes first, so the setters can be called in
  // any order.
  if (!touch_) touch_ = std::make_unique<TouchSetup>();
  touch_->handler = std::move(handler);
  touch_->priority = priority;
}

void Node::setTouchEnabled(bool enabled) {
  if (!touch_) touch_ = std::make_unique<TouchSetup>();
  touch_->enabled = enabled;
}

bool Node::isTouchEnabled() const { return touch_ && touch_->enabled && touch_->handler; }

void Node::setTouchRect(const Rect& rect) {
  if (!touch_) touch_ = std::make_unique<TouchSetup>();
  touch_->rect = rect;
}

void Node::setTouchSwallow(bool swallow) {
  if (!touch_) touch_ = std::make_unique<TouchSetup>();
  touch_->swallow = swallow;
}

bool Node::touchHits(Vec2 world) const {
  constexpr float kNothing = 1e-6f;
  Affine transform = worldTransform();
  // Such a transform, from a scale of 0 for instance, has no usable inverse for the test below.
  if (std::abs(transform.a * transform.d - transform.b * transform.c) < kNothing) return false;  // it can't be seen
  Rect area = touch_ && touch_->rect ? *touch_->rect : Rect{0, 0, size_.width, size_.height};
  return area.contains(transform.inverse().apply(world));
}

// --- drawing

DrawState Node::stateIn(const DrawState& parent) const {
  constexpr float unit = 1 / 255.f;
  // Factors multiply down the tree: half opacity under a parent at 0.5 gives 0.25. Grey and
  // additive, once set above, can't be taken back by a child.
  return {parent.world * localTransform(), parent.red * (color_.r * unit),   parent.green * (color_.g * unit),
          parent.blue * (color_.b * unit), parent.alpha * (opacity_ * unit), parent.grey || grey_,
          parent.additive || additive_};
}

void Node::visit(Renderer& renderer, const DrawState& parent) {
  if (!visible_) return;
  DrawState own = stateIn(parent);
  if (children_.empty()) return draw(renderer, own);
  sortChildren();
  size_t i = 0;
  // Relies on the sort just done: the loop stops at the first z of 0 or more, and the second loop
  // goes on from there, in front of the node's own picture.
  for (; i < children_.size() && children_[i]->zOrder_ < 0; ++i) children_[i]->visit(renderer, own);
  draw(renderer, own);
  for (; i < children_.size(); ++i) children_[i]->visit(renderer, own);
}

}  // namespace zaro
