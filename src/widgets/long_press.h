// A finger that stays on a node in a list. Until it has rested long enough it may drift a little, and the list scrolls
// with it; from then on it is the node's alone and may wander as it likes.
#pragma once
#include <functional>

#include "engine/node.h"

namespace zaro {

struct LongPress {
  float seconds = 1;
  std::function<bool()> begins = {};  // whether the finger is wanted
  std::function<void()> rests;
  std::function<void(bool tapped)> ends;  // tapped: it was lifted in time, and where it came down
  std::function<void()> lost = {};        // the touch means nothing any more; without it, `ends` hears of that, too
};

void setLongPress(Node& node, LongPress press);

}  // namespace zaro
