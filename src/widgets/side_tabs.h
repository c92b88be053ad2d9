// Tabs that stand at the right edge of a panel, one above the other, their titles written downwards.
#pragma once
#include <string>
#include <vector>

#include "widgets/mm_tab_group.h"

namespace zaro {

class SideTabs : public MMSTabGroup {
 public:
  // Its position is the panel's edge at the height of the first tab's middle. `name` and its number name a tab.
  void ctor(const std::vector<std::string>& titles, Handler changed, const std::string& name = "roleUITabGroup_");
  void hideTab(int index);  // those below move up
};

}  // namespace zaro
