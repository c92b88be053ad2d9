// The ground of a fight: pictures side by side.
#pragma once
#include <string>

#include "engine/node.h"

namespace zaro {

class BattleCopyBg : public Node {
 public:
  // `fightBg` as stage_info names it: "3|2" has another picture for the last one. As high as `size` and at least as
  // wide.
  void ctor(const std::string& fightBg, Size size);
};

}  // namespace zaro
