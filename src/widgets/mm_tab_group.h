// Tabs of which one is selected. Tabs count from 1; 0 is none.
#pragma once
#include <functional>
#include <vector>

#include "widgets/mm_button.h"

namespace zaro {

class MMSTabGroup : public MMNode {
 public:
  // Told at every change, also of the first selection (1, 0). A refused tab is told as (index, index).
  using Handler = std::function<void(int now, int before)>;
  void ctor(float x = 0, float y = 0, Handler changed = {});
  void setUpdateHandle(Handler changed) { changed_ = std::move(changed); }

  // The tab's selected look is the picture that it was made with (createButton's `selected`).
  void addTab(const Ref<MMSButton>& tab, float x, float y);
  void addWidgetTab(const Ref<MMSButton>& tab, const std::string& name, float x, float y);

  void setSelectIndex(int index, bool silent = false);
  int getSelectIndex() const { return selectIndex_; }
  void setTabAble(int index, bool able);  // one that isn't able refuses to be selected
  MMSButton* getTab(int index) const;     // null for an index that isn't there
  int tabCount() const { return int(tabs_.size()); }
  void removeTabAtIndex(int index);
  void clear();

 private:
  struct Tab {
    Ref<MMSButton> button;
    bool able = true;
  };
  void select(const MMSButton* tab);

  std::vector<Tab> tabs_;
  Handler changed_;
  int selectIndex_ = 0;
};

// Tabs of two nodes each: one is shown while the tab is selected, the other while it isn't.
class MMTabGroup : public MMSTabGroup {
 public:
  void addTab(const Ref<Node>& selected, const Ref<Node>& normal, float x, float y);
};

}  // namespace zaro
