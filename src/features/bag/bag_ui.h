// The player's bag: a grid of all that he holds, filtered by tabs, and beside it what the chosen item is and can do.
#pragma once
#include "features/bag/bag_left_panel.h"
#include "model/role_data.h"
#include "shell/base_ui.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class BagUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void setTabIndex(int tab);
  bool isListed(const ClientStock& stock) const;  // in the tab that is open
  Ref<Node> makeCell(int entry);
  void select(int entry);
  void selectFirst();
  void slide(bool out);
  void onItemChange(const ItemChange& change);

  std::vector<int> shown_;  // items by their place in the grid
  int selected_ = 0, tab_ = 1;
  bool isOut_ = false;
  Ref<MMListView> list_;
  Ref<MMSTabGroup> tabs_;
  Ref<BagLeftPanel> leftPanel_;
  Ref<Node> window_, empty_;
};

}  // namespace zaro
