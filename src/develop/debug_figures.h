// Frame rate and memory in a corner of the screen, as far as the switches of services/config.h ask for them.
#pragma once
#include "engine/label.h"
#include "qx/mm_node.h"

namespace zaro {

class DebugFigures : public MMNode {
 public:
  static void show();  // from now on, whenever one of the two is on
  void ctor();

 protected:
  void update(float seconds) override;

 private:
  Ref<Label> label_;
  int frames_ = 0;
  float seconds_ = 0;
};

}  // namespace zaro
