// "战力 12345" in the arenas' digits. Its position is its middle.
#pragma once
#include "qx/mm_node.h"

namespace zaro {

class DigitLabel;

class AbilityNum : public MMNode {
 public:
  void ctor(int64_t ability = 0);
  void setAbility(int64_t ability);

 private:
  Ref<Node> word_;
  Ref<DigitLabel> number_;
};

}  // namespace zaro
