// Whatever stands on the battle's stage: figures, effects, what flies. Who stands lower is drawn in front.
#pragma once
#include "qx/mm_node.h"

namespace zaro {

class BattleElement : public MMNode {
 public:
  const int gid = nextGid();  // of equal height, the older one is behind
  bool ingoreZ = false;       // above all figures

  virtual int getOwner() const { return 0; }  // rid of the unit it belongs to
  virtual void dispose() { removeFromParent(); }

 private:
  static int nextGid();
};

// Orders the stage's children. What belongs to `topOwner` comes above kPriorityMask, where a scene may lay its shade.
inline constexpr int kPriorityMask = 100000;
void sortByDepth(Node& elementContainer, int topOwner = 0);

}  // namespace zaro
