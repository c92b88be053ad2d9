// Everything that a hero will need, quality after quality: what is done, what lies in the bag, what is missing.
#pragma once
#include <functional>

#include "features/heroes/role_panels.h"
#include "widgets/mm_list_view.h"

namespace zaro {

class EquipListPanel : public RoleLeftBasePanel {
 public:
  static constexpr Size kSize{364, 646};
  void ctor(RoleUICtr& ctr, std::function<void(int item)> open);
  void updatePanelData() override;
  void showCurrent();  // scrolls to the quality that the hero has

 private:
  Ref<MMListView> list_;
  RowList tiers_;
  std::pair<int, std::array<int, 6>> stage_{};  // the quality, and what is worn for it
};

}  // namespace zaro
