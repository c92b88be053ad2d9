#include "engine/touch.h"

#include <algorithm>

#include "engine/director.h"
#include "engine/engine.h"
#include "engine/node_touch.h"
#include "engine/text_field.h"

namespace zaro {

bool isWithin(const Node* node, const Node* outer) {
  while (node && node != outer) node = node->parent();
  return node != nullptr;
}

static std::vector<const Node*> wayTo(const Node& node) {
  std::vector<const Node*> way;
  for (const Node* step = &node; step; step = step->parent()) way.push_back(step);
  std::reverse(way.begin(), way.end());
  return way;
}

bool isInFront(const Node& node, const Node& other) {
  if (&node == &other) return false;
  auto way = wayTo(node), otherWay = wayTo(other);
  if (way[0] != otherWay[0]) return way[0] == &engine().director().topNode();
  size_t fork = 1;
  while (fork < way.size() && fork < otherWay.size() && way[fork] == otherWay[fork]) ++fork;
  if (fork == way.size()) return otherWay[fork]->zOrder() < 0;
  if (fork == otherWay.size()) return way[fork]->zOrder() >= 0;
  if (way[fork]->zOrder() != otherWay[fork]->zOrder()) return way[fork]->zOrder() > otherWay[fork]->zOrder();
  for (auto& child : way[fork - 1]->children()) {
    if (child.get() == way[fork]) return false;
    if (child.get() == otherWay[fork]) return true;
  }
  return false;
}

void TouchDispatcher::collect(Node* node, Vec2 point, std::vector<Candidate>& found) {
  if (!node->visible_) return;
  node->sortChildren();
  auto& children = node->children_;
  bool inside = node->passesTouch(point);
  size_t i = children.size();
  for (; i > 0 && children[i - 1]->zOrder_ >= 0; --i)
    if (inside) collect(children[i - 1].get(), point, found);
  if (node->isTouchEnabled() && node->touchHits(point)) found.push_back({node, node->touch_->priority});
  for (; i > 0; --i)
    if (inside) collect(children[i - 1].get(), point, found);
}

std::vector<TouchDispatcher::Candidate> TouchDispatcher::candidates(Vec2 point) {
  std::vector<Candidate> found;
  Director& director = engine().director();
  collect(&director.topNode(), point, found);
  if (Scene* scene = director.runningScene()) collect(scene, point, found);
  std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.priority < b.priority; });
  return found;
}

Node* TouchDispatcher::nodeAt(Vec2 point) {
  auto found = candidates(point);
  return found.empty() ? nullptr : found.front().node.get();
}

int TouchDispatcher::priorityOf(const Node& node) { return node.touch_ ? node.touch_->priority : 0; }

void TouchDispatcher::setPriority(Node& node, int priority) {
  if (node.touch_) node.touch_->priority = priority;
}

void TouchDispatcher::setSeveral(Node& node, bool several) {
  if (node.touch_) node.touch_->several = several;
}

void TouchDispatcher::setWatching(Node& node, bool watches) {
  if (node.touch_) node.touch_->watches = watches;
}

std::vector<Vec2> TouchDispatcher::pointsOn(const Node& node) const {
  std::vector<Vec2> points;
  for (auto& [id, finger] : fingers_)
    if (std::any_of(finger.targets.begin(), finger.targets.end(), [&](auto& it) { return it.get() == &node; }))
      points.push_back(finger.now);
  return points;
}

bool TouchDispatcher::send(Node* node, TouchPhase phase, Vec2 point) {
  if (!node || !node->isRunning() || !node->touch_ || !node->touch_->handler) return false;
  Ref<Node> alive(node);
  TouchHandler handler = node->touch_->handler;  // the call may replace it
  return handler(phase, point);
}

// A node follows one finger, the last one that came, unless it asks for several: two would pull it to and fro.
void TouchDispatcher::letGo(Node* node) {
  for (auto& [id, finger] : fingers_) std::erase_if(finger.targets, [&](auto& target) { return target.get() == node; });
}

void TouchDispatcher::begin(int id, Vec2 point) {
  fingers_[id] = {{}, point, point};
  for (Candidate& candidate : candidates(point)) {
    Node* node = candidate.node.get();
    if (!node->isRunning() || !node->isTouchEnabled()) continue;  // an earlier one may have removed it
    bool swallow = node->touch_->swallow, several = node->touch_->several;
    if (!send(node, TouchPhase::Began, point)) continue;
    auto finger = fingers_.find(id);
    if (finger == fingers_.end()) return;
    if (!several) letGo(node);
    finger->second.targets.emplace_back(node);
    if (swallow) return;
  }
}

void TouchDispatcher::offerDrag(Finger& finger, Vec2 point) {
  if (finger.held) return;
  Vec2 moved = point - finger.start;
  auto follows = [&](Node* node) {
    return std::any_of(finger.targets.begin(), finger.targets.end(), [&](auto& it) { return it.get() == node; });
  };
  for (const auto& target : finger.targets) {
    Node* holder = target.get();
    for (Node* above = holder ? holder->parent() : nullptr; above; above = above->parent()) {
      if (!above->isTouchEnabled() || !above->takesDrag(moved)) continue;
      if (follows(above)) break;  // beside one that watches
      std::vector<Weak<Node>> leaving;
      for (auto& other : finger.targets)
        if (other && isWithin(other.get(), above) && !other->touch_->watches) leaving.push_back(other);
      Vec2 start = finger.start;
      for (auto& other : leaving) letGo(other.get());
      letGo(above);
      finger.targets.emplace_back(above);
      for (auto& other : leaving) send(other.get(), TouchPhase::Cancelled, point);
      send(above, TouchPhase::Began, start);
      return;
    }
  }
}

void TouchDispatcher::hold(Node& node) {
  for (auto& [id, finger] : fingers_) {
    auto others = finger.targets;
    if (!std::erase_if(others, [&](auto& target) { return target.get() == &node; })) continue;
    finger.held = true;
    finger.targets = {Weak<Node>(&node)};
    for (auto& other : others) send(other.get(), TouchPhase::Cancelled, Vec2(finger.now));
    return;
  }
}

void TouchDispatcher::handle(int id, TouchPhase phase, Vec2 point) {
  if (isLocked() && phase == TouchPhase::Began) return;
  if (phase == TouchPhase::Began) {
    TextField::touchBegan(point);
    return begin(id, point);
  }
  auto finger = fingers_.find(id);
  if (finger == fingers_.end()) return;
  finger->second.now = point;
  if (phase == TouchPhase::Moved) offerDrag(finger->second, point);
  auto targets = finger->second.targets;
  if (phase != TouchPhase::Moved) fingers_.erase(finger);
  for (auto& target : targets) send(target.get(), phase, point);
}

void TouchDispatcher::cancelAll() {
  for (auto& [id, finger] : std::exchange(fingers_, {}))
    for (auto& target : finger.targets) send(target.get(), TouchPhase::Cancelled, finger.start);
}

}  // namespace zaro
