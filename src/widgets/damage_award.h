// A line in the list of rewards for damage that the player has done: from which damage on, and whether the reward was
// taken, can be taken, or is still to be reached. What it gives is added by the list.
#pragma once
#include <functional>

#include "model/role_data.h"
#include "qx/mm_node.h"

namespace zaro {

class MMSButton;

class DamageAwardItem : public MMNode {
 public:
  static constexpr Size kSize{610, 116};
  // `award` must outlive the line; `claim` gets the button that was pressed.
  void ctor(const RoleData::DamageAward& award, int index, int64_t damage, std::function<void(MMSButton&)> claim);
  void showState();  // anew

 private:
  const RoleData::DamageAward* award_ = nullptr;
  int index_ = 0;
  int64_t damage_ = 0;
  std::function<void(MMSButton&)> claim_;
  Ref<Node> state_;
};

}  // namespace zaro
