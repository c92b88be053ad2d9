// Dragging an icon onto one of the places that take it.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/node.h"

namespace zaro {

class DragManager {
 public:
  // What the icon carries; a place that takes the kind gets it.
  struct Load {
    Ref<Node> sender;
    Ref<RefCounted> object;
  };
  using Receiver = std::function<void(Node* place, const Load& load)>;

  void addReceiveDrag(Node* place, const std::string& kind, Receiver receive);
  int removeReceiveDrag(Node* place);  // the first of this node; gives its position from 1 on, 0 when there was none

  // Points are the finger's, in world coordinates. A new drag ends the old one.
  void startDrag(const Ref<Node>& icon, Load load, const std::string& kind, Vec2 at);
  void updateDrag(Vec2 at);
  bool endDrag(Vec2 at);  // false when nobody took the icon: it slides back
  void stopDrag();
  bool isDragging() const { return bool(icon_); }

 private:
  struct Place {
    Weak<Node> node;
    std::string kind;
    Receiver receive;
  };
  std::vector<Place> receiveList_;
  Ref<Node> icon_;
  Load load_;
  std::string dragType_;
  Vec2 start_;
};

extern DragManager* g_dragManager;

}  // namespace zaro
