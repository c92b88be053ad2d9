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
  void loseAll();
  void tellGone();  // tells nodes that have left the display under a finger, while they still live

  // The front-most node that would get a touch here.
  Node* nodeAt(Vec2 point);

  // A tap clicks what the player has read: all that he sees when he begins to tap at a place. Quick further taps there
  // mean the same thing, so what appears there meanwhile, or changes its text, counts as read only a second later.
  // A node that acts as soon as a finger comes down asks here whether the finger is meant for it.
  bool isRead(const Node& node);
  void forget(const Node& node);           // it says something else now
  void endHaste() { lastTap_.until = 0; }  // the player has looked meanwhile, as a script does that waits for something
  // Who has just tapped, wherever, notices what comes only so many milliseconds later.
  bool isNoticed(const Node& node, int64_t milliseconds) const;
  // Further taps at the last tap's place count as quick ones for so long: while the player waits for what it brings, or
  // where a tap costs money.
  void stretchHaste(int64_t milliseconds = kHaste);

  // Nobody but this node hears of its finger from now on, and no list takes it.
  void hold(Node& node);

  // Of a node that takes touches: when it is asked (Node::setTouchHandler), whether it follows several fingers, and
  // whether it goes on following one that a list above it has taken for a drag.
  static int priorityOf(const Node& node);
  static void setPriority(Node& node, int priority);
  static void setSeveral(Node& node, bool several);
  static void setWatching(Node& node, bool watches);
  static void setQuick(Node& node);                  // "tap to go on": a tap in haste counts, too
  static void setWayBack(Node& node);                // a quick next tap may also hit the next such button that appears
  static void setWayOut(Node& node);                 // likewise, but gets no quick taps itself until it has been read
  static void setMovable(Node& node);                // by fingers: a second one takes it, the first taps nothing
  static void setCovering(Node& node, bool covers);  // off: it hides nothing, and takes no click from below
  static void setClear(Node& node);                  // it takes touches, but what lies below can be read
  std::vector<Vec2> pointsOn(const Node& node) const;  // of the fingers that it follows

 private:
  static constexpr int64_t kHaste = 400;  // milliseconds in which the next tap follows

  using Nodes = std::vector<Weak<Node>>;
  struct Seen {
    Weak<Node> node;
    Vec2 place;
    int64_t readAt;
    bool isBeside;  // not under the finger
    bool leadsBack;
  };
  using Sight = std::vector<Seen>;
  struct Finger {
    Vec2 start, now;
    Sight seen;  // where it taps
    Nodes targets;
    Nodes passed;          // were asked and didn't want it
    bool isMeant = false;  // taps on at the place of the tap before, or was on something that has gone
    bool isTap = true;     // so far
    bool held = false;
  };
  struct Candidate {
    Ref<Node> node;
    int priority;
  };
  static std::vector<Candidate> candidates(Vec2 point);
  static void collect(Node* node, Vec2 point, std::vector<Candidate>& found);
  static bool contains(const Nodes& nodes, const Node* node);
  bool send(Node* node, TouchPhase phase, Vec2 point);
  void begin(int finger, Vec2 point);
  bool catchGlide(int finger, Node* touched, Vec2 point);
  void offerDrag(Finger& finger, Vec2 point);
  void letGo(Node* node);
  void liftOthers(Node* node);
  void lift(Finger finger);
  Sight look(Vec2 point, int64_t readAt);
  static void see(Sight& seen, Node& node, int64_t readAt, bool isBeside = false);
  static Seen* find(Sight& seen, const Node& node);
  static bool isRead(const Node& node, Finger& finger);
  static bool isCovered(const Node& target, const Finger& finger, const std::vector<Candidate>& found);

  struct Tap {
    Sight seen;
    Vec2 place;
    int64_t until = 0;
    Weak<Node> stopped{};  // a list, which may still go back to its end: that brings other rows
    int64_t stillAt = 0;
  };

  std::map<int, Finger> fingers_;
  Tap lastTap_;
};

}  // namespace zaro
