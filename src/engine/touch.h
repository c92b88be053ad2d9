// Brings fingers (and the mouse) to the nodes that want them.
#pragma once
#include <map>
#include <vector>

#include "engine/node.h"

namespace zaro {

bool isWithin(const Node* node, const Node* outer);   // a part of it, or `outer` itself
bool isInFront(const Node& node, const Node& other);  // as they are drawn; what is on the display

class TouchDispatcher {
 public:
  // Points are in design units.
  void handle(int finger, TouchPhase phase, Vec2 point);
  void cancelAll();

  // Switches all touches off, for the time of a change that must not be disturbed. Calls nest.
  void lock() { ++locks_; }
  void unlock() { --locks_; }
  bool isLocked() const { return locks_ > 0; }

  // The front-most node that would get a touch here.
  Node* nodeAt(Vec2 point);

  // Nobody but this node hears of its finger from now on, and no list takes it.
  void hold(Node& node);

  // Of a node that takes touches: when it is asked (Node::setTouchHandler), whether it follows several fingers, and
  // whether it goes on following one that a list above it has taken for a drag.
  static int priorityOf(const Node& node);
  static void setPriority(Node& node, int priority);
  static void setSeveral(Node& node, bool several);
  static void setWatching(Node& node, bool watches);
  std::vector<Vec2> pointsOn(const Node& node) const;  // of the fingers that it follows

 private:
  struct Finger {
    std::vector<Weak<Node>> targets;
    Vec2 start, now;
    bool held = false;
  };
  struct Candidate {
    Ref<Node> node;
    int priority;
  };
  std::vector<Candidate> candidates(Vec2 point);
  static void collect(Node* node, Vec2 point, std::vector<Candidate>& found);
  bool send(Node* node, TouchPhase phase, Vec2 point);
  void begin(int finger, Vec2 point);
  void offerDrag(Finger& finger, Vec2 point);
  void letGo(Node* node);

  std::map<int, Finger> fingers_;
  int locks_ = 0;
};

}  // namespace zaro
