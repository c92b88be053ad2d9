// How an item is combined, or where it drops. A tap on a part shows the same for the part; the way back stands above.
#pragma once
#include <functional>
#include <vector>

#include "features/heroes/role_ui_ctr.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

class RoleEquipCombinePanel;
class RoleEquipGetEquipPanel;

class RoleEquipCombineAndGetEquipPanel : public MMNode {
 public:
  void ctor(RoleUICtr& ctr, std::function<void()> close);
  void updatePanelData(int item);  // begins with this item
  void updateDataShowHdr();        // the bag has changed

 private:
  void updateShow();
  void goTo(int item);
  void back();

  Ref<RoleUICtr> ctr_;
  std::function<void()> close_;
  std::vector<int> itemAry;  // the way to the item shown
  Ref<MMScrollPanel> trail_;
  Weak<RoleEquipCombinePanel> recipe_;
  Weak<RoleEquipGetEquipPanel> sources_;
};

}  // namespace zaro
