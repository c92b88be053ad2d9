// One item that a hero needs: what it is and gives, and beside it how it is combined, or where it drops. It opens from
// the hero's slots, where it can be put on, and from the list of all that the hero will need.
#pragma once
#include <vector>

#include "features/heroes/role_ui_ctr.h"
#include "widgets/mm_label.h"

namespace zaro {

class RoleUITakeEquipPanel;
class RoleEquipCombineAndGetEquipPanel;

class RoleUIAbountEquipPanel : public MMNode {
 public:
  static constexpr Size kHalf{415, 630};
  // A slot of 0: from the list.
  void ctor(RoleUICtr& ctr, int item, int slot = 0);
  void updateDataShowHdr();  // the bag or the hero has changed
  void closePanel();
  static Vec2 middleIn(const Node& screen);  // of the window, below the bar with what the player owns

 private:
  void openRightPanel();
  void closeRightPanel();
  void moveTo(float width);

  Weak<RoleUITakeEquipPanel> left_;
  Weak<RoleEquipCombineAndGetEquipPanel> right_;
  int item_ = 0;
  bool rightShown_ = false;
};

}  // namespace zaro
