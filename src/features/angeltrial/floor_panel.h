// What opens for the event of a floor: its title over the darkened tower. Its position is the window's middle.
#pragma once
#include <functional>

#include "qx/mm_node.h"

namespace zaro {

class FloorPanel : public MMNode {
 public:
  void ctor(const char* title, std::function<void()> tappedBeside = {});

 protected:
  Ref<Node> title_;
};

}  // namespace zaro
