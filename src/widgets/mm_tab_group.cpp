/*
 * Keeps a set of buttons of which at most one is selected, and tells a handler when that changes.
 * A click goes to select(), which finds the button's present index, then to setSelectIndex(),
 * which swaps the looks of the two tabs and calls the handler last. Indices count from 1, so
 * access to tabs_ takes one off.
 */
#include "widgets/mm_tab_group.h"

namespace zaro {

void MMSTabGroup::ctor(float x, float y, Handler changed) {
  setPosition(x, y);
  changed_ = std::move(changed);
}

void MMSTabGroup::addTab(const Ref<MMSButton>& tab, float x, float y) {
  tab->setPosition(x, y);
  tab->setCoolTime(0);
  tab->setTabSelectStyle(false);
  // The handler keeps the button rather than its index, which shifts when a tab before it is
  // removed.
  tab->setOnClickHandlerWithSound([this, button = tab.get()] { select(button); });
  addChild(tab);
  tabs_.push_back({tab});
}

void MMSTabGroup::addWidgetTab(const Ref<MMSButton>& tab, const std::string& name, float x, float y) {
  tab->setName(name);
  addTab(tab, x, y);
}

void MMSTabGroup::select(const MMSButton* tab) {
  for (int i = 1; i <= tabCount(); ++i)
    if (getTab(i) == tab) return setSelectIndex(i);
}

void MMSTabGroup::setSelectIndex(int index, bool silent) {
  if (index < 1 || index > tabCount()) return;
  // The copy lets the handler call setUpdateHandle() without destroying the function that is
  // running.
  auto changed = changed_;
  if (!tabs_[size_t(index) - 1].able) {
    if (changed && !silent) changed(index, index);
    return;
  }
  if (index == selectIndex_) return;
  int before = std::exchange(selectIndex_, index);
  // At the first selection the index before is 0, for which getTab() gives null.
  if (MMSButton* old = getTab(before)) {
    old->setZOrder(0);
    old->setEnabled(true);
    old->setTabSelectStyle(false);
  }
  MMSButton* now = getTab(index);
  now->setZOrder(100);  // over its neighbours
  now->setEnabled(false, false);
  now->setTabSelectStyle(true);
  if (changed && !silent) changed(index, before);
}

void MMSTabGroup::setTabAble(int index, bool able) {
  if (getTab(index)) tabs_[size_t(index) - 1].able = able;
}

MMSButton* MMSTabGroup::getTab(int index) const {
  return index >= 1 && index <= tabCount() ? tabs_[size_t(index) - 1].button.get() : nullptr;
}

void MMSTabGroup::removeTabAtIndex(int index) {
  MMSButton* tab = getTab(index);
  if (!tab) return;
  tab->removeFromParent();
  tabs_.erase(tabs_.begin() + index - 1);
  // With tab 3 selected, removing tab 1 makes the selection 2; removing tab 3 itself leaves 0, and
  // the handler isn't told.
  if (selectIndex_ == index) selectIndex_ = 0;
  else if (selectIndex_ > index) --selectIndex_;
}

void MMSTabGroup::clear() {
  for (auto& tab : std::exchange(tabs_, {})) tab.button->removeFromParent();
  selectIndex_ = 0;
}

namespace {

class NodeTab : public MMSButton {
 public:
  void ctor(const Ref<Node>& selected, const Ref<Node>& normal) {
    MMSButton::ctor();
    selected_ = selected;
    setContentSize(normal->contentSize());
    normal_ = normal;
    // Both looks share the centre of a button that is as large as the normal one.
    for (auto& look : {selected, normal}) {
      look->setAnchor(0.5f, 0.5f);
      look->setPosition(width() / 2, height() / 2);
      addChild(look);
    }
  }
  void setTabSelectStyle(bool selected) override {
    selected_->setVisible(selected);
    normal_->setVisible(!selected);
  }

 private:
  Ref<Node> selected_, normal_;
};

}  // namespace

void MMTabGroup::addTab(const Ref<Node>& selected, const Ref<Node>& normal, float x, float y) {
  MMSTabGroup::addTab(make<NodeTab>(selected, normal), x, y);
}

}  // namespace zaro
