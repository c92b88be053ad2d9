// "战力 12345" in large digits. Its position is its middle.
#pragma once
#include <string>

#include "qx/mm_node.h"

namespace zaro {

class DigitLabel;

class AbilityNum : public MMNode {
 public:
  void ctor(int64_t ability = 0, const std::string& word = "arena_ability_word.png");
  void setAbility(int64_t ability);

 private:
  Ref<Node> word_;
  Ref<DigitLabel> number_;
};

}  // namespace zaro
