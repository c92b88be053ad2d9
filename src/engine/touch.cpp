/*
 * Leads each finger from handle to the touch handlers of nodes and decides at the end whether a
 * tap counts. begin asks the nodes under the finger from the front and keeps those that want it as
 * targets; moves go to these, unless offerDrag hands the finger to a node above them; lift sends
 * Ended or Lost. A tap counts on what has been read: every finger carries a Sight with the time
 * from which each node counts as read, and lastTap_ passes it on to a quick next tap. Handlers may
 * change nodes and fingers during a call, hence the copies and the repeated lookups.
 */
#include "engine/touch.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/node_touch.h"
#include "engine/text_field.h"

namespace zaro {

constexpr float kTapWay = 40;      // a finger that went further has dragged something
constexpr float kSamePlace = 50;   // so near to each other two taps are meant for the same
constexpr float kStill = 10;       // what moves less, as a button that breathes, stays where it is
// What appears during quick taps counts as read only after this time.
constexpr int64_t kRead = 1000;    // milliseconds
constexpr int64_t kStopped = 280;  // so long a list stands still before anything in it is tapped

bool isWithin(const Node* node, const Node* outer) {
  while (node && node != outer) node = node->parent();
  // Null is within nothing, and nothing is within null.
  return node != nullptr;
}

// From the root down to the node itself, so that two ways can be compared from their common start.
static std::vector<const Node*> wayTo(const Node& node) {
  std::vector<const Node*> way;
  for (const Node* step = &node; step; step = step->parent()) way.push_back(step);
  std::reverse(way.begin(), way.end());
  return way;
}

bool isInFront(const Node& node, const Node& other) {
  if (&node == &other) return false;
  auto way = wayTo(node), otherWay = wayTo(other);
  // With different roots, only what hangs below the top node is in front.
  if (way[0] != otherWay[0]) return way[0] == &engine().director().topNode();
  size_t fork = 1;
  while (fork < way.size() && fork < otherWay.size() && way[fork] == otherWay[fork]) ++fork;
  // One holds the other. Children with a negative order lie behind their parent, the others before
  // it.
  if (fork == way.size()) return otherWay[fork]->zOrder() < 0;
  if (fork == otherWay.size()) return way[fork]->zOrder() >= 0;
  if (way[fork]->zOrder() != otherWay[fork]->zOrder()) return way[fork]->zOrder() > otherWay[fork]->zOrder();
  // With equal order the later child is in front, so whichever comes first here lies behind.
  for (auto& child : way[fork - 1]->children()) {
    if (child.get() == way[fork]) return false;
    if (child.get() == otherWay[fork]) return true;
  }
  return false;
}

// Adds nodes from front to back. With children of order -1, 0 and 2 that is 2, 0, the node itself,
// then -1. A node that doesn't let the point through keeps its children out, but may still be hit
// itself.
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
  // Lower priorities are asked first. The sort must be stable, since it keeps front before back
  // among equals.
  std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.priority < b.priority; });
  return found;
}

Node* TouchDispatcher::nodeAt(Vec2 point) {
  auto found = candidates(point);
  return found.empty() ? nullptr : found.front().node.get();
}

int TouchDispatcher::priorityOf(const Node& node) { return node.touch_ ? node.touch_->priority : 0; }

// Like the setters below, this does nothing for a node that takes no touches yet.
void TouchDispatcher::setPriority(Node& node, int priority) {
  if (node.touch_) node.touch_->priority = priority;
}

void TouchDispatcher::setSeveral(Node& node, bool several) {
  if (node.touch_) node.touch_->several = several;
}

void TouchDispatcher::setWatching(Node& node, bool watches) {
  if (node.touch_) node.touch_->watches = watches;
}

void TouchDispatcher::setQuick(Node& node) {
  if (node.touch_) node.touch_->quick = true;
}

void TouchDispatcher::setWayBack(Node& node) {
  // see stores `out` as leadsBack, and find lets a node with `back` pass for any entry that has
  // it. So a button with both hands on its being read to the next one.
  if (node.touch_) node.touch_->back = node.touch_->out = true;
}

void TouchDispatcher::setWayOut(Node& node) {
  if (node.touch_) node.touch_->out = true;
}

void TouchDispatcher::setMovable(Node& node) {
  if (node.touch_) node.touch_->movable = true;
}

void TouchDispatcher::setCovering(Node& node, bool covers) {
  // `covers` counts in isCovered, when a tap ends; `hides` counts in look, for what can be read.
  if (node.touch_) node.touch_->covers = node.touch_->hides = covers;
}

void TouchDispatcher::setClear(Node& node) {
  if (node.touch_) node.touch_->hides = false;
}

bool TouchDispatcher::contains(const Nodes& nodes, const Node* node) {
  return std::any_of(nodes.begin(), nodes.end(), [&](auto& it) { return it.get() == node; });
}

std::vector<Vec2> TouchDispatcher::pointsOn(const Node& node) const {
  std::vector<Vec2> points;
  for (auto& [id, finger] : fingers_)
    if (contains(finger.targets, &node)) points.push_back(finger.now);
  return points;
}

bool TouchDispatcher::send(Node* node, TouchPhase phase, Vec2 point) {
  if (!node || !node->touch_ || !node->touch_->handler) return false;
  if (!node->isRunning()) {
    if (phase == TouchPhase::Began || phase == TouchPhase::Moved) return false;
    // A node that has left the display can't be clicked any more, but still hears that its finger
    // is gone.
    phase = TouchPhase::Lost;
  }
  Ref<Node> alive(node);
  TouchHandler handler = node->touch_->handler;  // the call may replace it
  return handler(phase, point);
}

void TouchDispatcher::letGo(Node* node) {
  for (auto& [id, finger] : fingers_) std::erase_if(finger.targets, [&](auto& target) { return target.get() == node; });
}

// A node follows one finger, the last one that came, unless it asks for several: two would pull it to and fro. The
// one before counts as lifted, so that thumbs may take turns.
void TouchDispatcher::liftOthers(Node* node) {
  for (auto& [id, finger] : fingers_) {
    if (!contains(finger.targets, node)) continue;
    // Copied while isTap still holds, so that this node may get its click. For its other targets
    // the finger taps no more.
    Finger lifted = finger;
    lifted.targets = {Weak<Node>(node)};
    finger.isTap = false;
    letGo(node);
    if (node->touch_->movable) {
      send(node, TouchPhase::Lost, lifted.now);
      return;
    }
    return lift(lifted);
  }
}

// Looks upwards from the touched node for one that was gliding and gives it the finger, which then
// can't tap. Rows count as read 280 ms later: if a list stops at 1000, a quick tap lifted at 1200
// is lost, and one at 1290 clicks.
bool TouchDispatcher::catchGlide(int id, Node* touched, Vec2 point) {
  for (Node* node = touched; node; node = node->parent()) {
    if (!node->isTouchEnabled() || !node->catchGlide()) continue;
    Finger& finger = fingers_[id];
    finger.isTap = false;
    finger.targets = {Weak<Node>(node)};
    int64_t now = engine().clock().millis();
    lastTap_ = {look(point, now + kStopped), point, now + kHaste, Weak<Node>(node), now + kStopped};
    return send(node, TouchPhase::Began, point);
  }
  return false;
}

void TouchDispatcher::begin(int id, Vec2 point) {
  int64_t now = engine().clock().millis();
  // After a tap lifted at 1000, a finger at the same place before 1400 taps on and takes over what
  // was seen then. A button that appeared there at 1100 and is touched at 1200 counts as read from
  // 2200. Any other finger looks anew, and all it finds counts as read at once.
  bool tapsOn = now < lastTap_.until && (point - lastTap_.place).length() < kSamePlace;
  fingers_[id] = {.start = point, .now = point, .seen = tapsOn ? lastTap_.seen : look(point, now), .isMeant = tapsOn};
  auto found = candidates(point);
  if (!found.empty() && catchGlide(id, found.front().node.get(), point)) return;
  for (Candidate& candidate : found) {
    Node* node = candidate.node.get();
    if (!node->isRunning() || !node->isTouchEnabled()) continue;  // an earlier one may have removed it
    bool swallow = node->touch_->swallow;
    bool wasStopped = lastTap_.stopped && isWithin(node, lastTap_.stopped.get());
    // Must come before Began is sent, because the handler may ask isRead about this very finger.
    // Rows that a stopped list brings count as soon as it has stood still, not a full second
    // later.
    see(fingers_[id].seen, *node, !tapsOn ? now : wasStopped ? lastTap_.stillAt : now + kRead);
    if (!node->touch_->several) liftOthers(node);
    bool wanted = send(node, TouchPhase::Began, point);
    // Looked up again, as the handler may have removed the finger.
    auto finger = fingers_.find(id);
    if (finger == fingers_.end()) return;
    (wanted ? finger->second.targets : finger->second.passed).emplace_back(node);
    if (wanted && swallow) return;
  }
}

void TouchDispatcher::offerDrag(Finger& finger, Vec2 point) {
  if (finger.held) return;
  // Measured from where the finger came down, not from its last move.
  Vec2 moved = point - finger.start;
  for (const auto& target : finger.targets) {
    Node* holder = target.get();
    for (Node* above = holder ? holder->parent() : nullptr; above; above = above->parent()) {
      if (!above->isTouchEnabled() || !above->takesDrag(moved)) continue;
      if (contains(finger.targets, above)) break;  // it follows the finger already, beside a node that watches
      std::vector<Weak<Node>> leaving;
      for (auto& other : finger.targets)
        if (other && isWithin(other.get(), above) && !other->touch_->watches) leaving.push_back(other);
      Vec2 start = finger.start;
      finger.isTap = false;
      // All targets are settled before any handler runs. The node above is also taken from other
      // fingers, so that it follows just this one.
      for (auto& other : leaving) letGo(other.get());
      letGo(above);
      finger.targets.emplace_back(above);
      for (auto& other : leaving) send(other.get(), TouchPhase::Cancelled, point);
      // Began carries the starting point and handle sends Moved with the present one right after,
      // so the way until now isn't lost.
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
    // Without isTap, lift sends Ended whether or not the node has been read or covered.
    finger.isTap = false;
    finger.targets = {Weak<Node>(&node)};
    for (auto& other : others) send(other.get(), TouchPhase::Cancelled, finger.now);
    return;
  }
}

void TouchDispatcher::handle(int id, TouchPhase phase, Vec2 point) {
  if (phase == TouchPhase::Began) {
    TextField::touchBegan(point);
    return begin(id, point);
  }
  auto at = fingers_.find(id);
  // Fingers that loseAll has dropped may still move and lift; nobody hears of them.
  if (at == fingers_.end()) return;
  Finger& finger = at->second;
  finger.now = point;
  // Once set, this stays: coming back to the start doesn't make it a tap again.
  if ((point - finger.start).length() > kTapWay) finger.isTap = false;
  if (phase == TouchPhase::Moved) {
    offerDrag(finger, point);
    auto targets = finger.targets;
    for (auto& target : targets) send(target.get(), phase, point);
    return;
  }
  Finger lifted = finger;
  // Removed before the handlers run, so that pointsOn no longer counts it.
  fingers_.erase(at);
  if (phase == TouchPhase::Ended) return lift(lifted);
  for (auto& target : lifted.targets) send(target.get(), phase, point);
}

// What the player sees at a point, and close by: after a near miss the next tap follows at once, and must count.
TouchDispatcher::Sight TouchDispatcher::look(Vec2 point, int64_t readAt) {
  // Steps of 35 to each side; the corners are then 49.5 away, just within kSamePlace.
  constexpr float kStep = kSamePlace * 0.7f;
  Sight seen;
  for (float x : {0.f, -kStep, kStep}) {
    for (float y : {0.f, -kStep, kStep}) {
      for (auto& [node, priority] : candidates(point + Vec2{x, y})) {
        // The finger's own point comes first. A node that lies under it but turns up only from a
        // side point is hidden there, and isn't entered.
        if (bool isBeside = x || y; !isBeside || !node->touchHits(point)) see(seen, *node, readAt, isBeside);
        if (node->touch_->swallow && node->touch_->hides) break;
      }
    }
  }
  return seen;
}

// What is known, and lies where it lay or still under the finger, needn't be read again.
void TouchDispatcher::see(Sight& seen, Node& node, int64_t readAt, bool isBeside) {
  Seen now{Weak<Node>(&node), node.worldRect().center(), readAt, isBeside, node.touch_->out};
  Seen* known = find(seen, node);
  if (!known) seen.push_back(now);
  else if (known->isBeside && (known->place - now.place).length() >= kStill) *known = now;
}

TouchDispatcher::Seen* TouchDispatcher::find(Sight& seen, const Node& node) {
  auto found = std::find_if(seen.begin(), seen.end(),
                            [&](auto& it) { return it.node.get() == &node || (it.leadsBack && node.touch_->back); });
  return found == seen.end() ? nullptr : &*found;
}

bool TouchDispatcher::isRead(const Node& node) {
  return std::any_of(fingers_.begin(), fingers_.end(), [&](auto& it) { return isRead(node, it.second); });
}

bool TouchDispatcher::isRead(const Node& node, Finger& finger) {
  Seen* known = find(finger.seen, node);
  return node.touch_->quick || (known && known->readAt <= engine().clock().millis());
}

void TouchDispatcher::forget(const Node& node) {
  // Holds for fingers that are down and for quick taps after them. A tap that doesn't follow in
  // haste looks anew and counts at once.
  int64_t readAt = engine().clock().millis() + kRead;
  if (Seen* known = find(lastTap_.seen, node)) known->readAt = readAt;
  for (auto& [id, finger] : fingers_)
    if (Seen* known = find(finger.seen, node)) known->readAt = readAt;
}

bool TouchDispatcher::isNoticed(const Node& node, int64_t milliseconds) const {
  int64_t now = engine().clock().millis();
  return now >= lastTap_.until || now >= node.touch_->cameAt + milliseconds;
}

void TouchDispatcher::stretchHaste(int64_t milliseconds) {
  int64_t now = engine().clock().millis();
  // Only lengthens a haste that is still running: with an end at 1400, a call at 1200 for 1000
  // gives 2200, one for 100 changes nothing.
  if (now < lastTap_.until) lastTap_.until = std::max(lastTap_.until, now + milliseconds);
}

// Whether something has come to lie over the target since the finger came down. `found` is what lies there now.
bool TouchDispatcher::isCovered(const Node& target, const Finger& finger, const std::vector<Candidate>& found) {
  bool covered = false;
  for (auto& [node, priority] : found) {
    // What comes after the target is asked later and can't cover it. Nodes that were asked and
    // declined don't count as covering either.
    if (node.get() == &target) return covered;
    covered = covered || (node->touch_->swallow && node->touch_->covers && !contains(finger.passed, node.get()));
  }
  return target.touchHits(finger.start);  // else it has moved away, and says itself whether the finger is still on it
}

void TouchDispatcher::lift(Finger finger) {
  auto found = finger.isTap ? candidates(finger.start) : std::vector<Candidate>();
  // Decided for all targets before the first is told, since a handler may change what is shown or
  // read.
  std::vector<std::pair<Weak<Node>, TouchPhase>> ends;
  for (auto& target : finger.targets) {
    Node* node = target.get();
    bool counts =
        !finger.isTap || (node && node->isShown() && isRead(*node, finger) && !isCovered(*node, finger, found));
    ends.emplace_back(target, counts ? TouchPhase::Ended : TouchPhase::Lost);
  }
  Tap before = lastTap_;
  if (finger.isTap) {
    // Set before the handlers run, so that they can stretch or end the haste of this very tap. A
    // tap in a stretched haste never shortens it: with an end at 2000, one at 1300 keeps 2000
    // instead of 1700.
    lastTap_ = {finger.seen, finger.now,
                std::max(engine().clock().millis() + kHaste, finger.isMeant ? before.until : 0)};
  }
  bool isMeant = !finger.isTap || finger.isMeant;
  // send stands first, so that every target is told even when isMeant is already true.
  for (auto& [target, phase] : ends) isMeant = send(target.get(), phase, finger.now) || isMeant;
  if (!isMeant) lastTap_ = std::move(before);  // a tap without effect brings nothing new
}

void TouchDispatcher::loseAll() {
  // The map is emptied first, so handlers find no finger down.
  for (auto& [id, finger] : std::exchange(fingers_, {}))
    for (auto& target : finger.targets) send(target.get(), TouchPhase::Lost, finger.now);
}

void TouchDispatcher::tellGone() {
  // The references keep the nodes alive until they have been told, after their fingers have let go
  // of them.
  std::vector<std::pair<int, Ref<Node>>> gone;
  for (auto& [id, finger] : fingers_) {
    std::erase_if(finger.targets, [&, id = id](auto& target) {
      if (target && !target->isRunning()) gone.emplace_back(id, target.get());
      return !target || !target->isRunning();
    });
  }
  for (auto& [id, node] : gone) {
    if (auto at = fingers_.find(id); at != fingers_.end() && send(node.get(), TouchPhase::Lost, at->second.now))
      at->second.isMeant = true;
  }
}

}  // namespace zaro
