// Shakes a node and puts it back.
#pragma once
#include "engine/node.h"

namespace zaro {

struct ShakeStyle {
  float seconds = 0.3f;
  float frequency = 34;  // a second
  float range = 10;      // pixels from end to end
  bool horizontal = false;
};

class Shaker {
 public:
  Shaker() = default;
  Shaker(const Shaker&) = delete;
  ~Shaker() { stopShake(); }

  void shake(Node* node, const ShakeStyle& style = {});  // ends the one that runs
  void stopShake();

 private:
  Weak<Node> target_;
  Vec2 start_;
};

}  // namespace zaro
