// A cloud that drifts slowly to the left over a map, and goes when it has left the window.
#pragma once
#include "engine/sprite.h"

namespace zaro {

class LevelFloatCloud : public Sprite {
 public:
  void ctor(int type);  // 1 or 2
  // A cloud of either type at this distance from the left, anywhere between two heights.
  static void addTo(Node& sky, float x, int lowest = 100, int highest = 620);

 protected:
  void update(float seconds) override;
};

}  // namespace zaro
