/*
 * Keeps three things in step with the inventory: the ids in shown_, the cells of the grid and the
 * panel for the chosen item. Opening a tab rebuilds ids and cells and selects the first item,
 * while a change of items patches single cells. Cell i must always stand for shown_[i], so both
 * are changed together before anything is selected. Selections end in select(), which fills the
 * panel and slides it out, or back in when there is nothing to show.
 */
#include "features/bag/bag_ui.h"

#include <algorithm>

#include "engine/action.h"
#include "services/language_manager.h"
#include "tables/row_kinds.h"
#include "widgets/drop.h"

namespace zaro {

constexpr Size kWindow{525, 570};
constexpr float kCell = 120;
constexpr int kColumns = 4;

// --- one item in the grid

class BagItem : public MMNode {
 public:
  void ctor(const ClientStock& stock, std::function<void()> click) {
    setContentSize({kCell, kCell});
    icon_ = make<MMDropItem>(DropRecord{ITEM_TYPE, stock.entry, stock.amount},
                             DropItemStyle{.tips = false, .click = std::move(click)});
    icon_->setPosition((kCell - MMDropItem::kSize) / 2, (kCell - MMDropItem::kSize) / 2);
    addChild(icon_);
    // Pieces of neighbouring levels look alike.
    int64_t level = stock.itemVo.integer("required_level");
    if (level > 0 && (stock.itemClass == ItemClass::Equipment || stock.itemClass == ItemClass::Pattern))
      add_txt(17, "Lv." + toText(level), 14, kCell - 26, this, {.anchor = {0, 0.5f}});
    frame_ = add_img(g_load_ui + "sign_fore_current.png", "", kCell / 2, kCell / 2, this);
    // A picture without width keeps its scale, as the division would fail.
    if (frame_->width() > 0) frame_->setScale(kCell / frame_->width());
    frame_->setVisible(false);
  }
  void setSelect(bool selected) { frame_->setVisible(selected); }
  void updateNumData(int64_t amount) { icon_->setNum(amount); }

 private:
  Ref<MMDropItem> icon_;
  Ref<Sprite> frame_;
};

// --- the screen

void BagUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(
      data,
      {.backButton = true, .closeButton = false, .showResources = true, .resources = {true, true, false, true, false}});
  window_ = make<MMNode>();
  window_->setContentSize(kWindow);
  window_->setPosition((width() - kWindow.width) / 2, (height() - kWindow.height) / 2 - 14);
  addChild(window_);
  leftPanel_ = make<BagLeftPanel>(*this);
  leftPanel_->setVisible(false);
  leftPanel_->setPosition(0, (kWindow.height - BagLeftPanel::kSize.height) / 2);
  // Drawn below the ground, which is added at 0, so that the panel comes out from under the window
  // when it slides.
  window_->addChild(leftPanel_, -1);
  auto ground = createScale9Sprite(g_load_ui + "bg/group_bg.png", {60, 60, 60, 60}, kWindow, {0, 0});
  ground->setTouchHandler(keepTouch);
  window_->addChild(ground);
  // Four columns of 120 take 480 of the 525, which leaves 22.5 on either side.
  list_ = createListView((kWindow.width - kColumns * kCell) / 2, 18, kColumns * kCell, kWindow.height - 36);
  list_->setRowNum(kColumns);
  list_->setCellSize({kCell, kCell});
  list_->setName("bag_list");
  window_->addChild(list_);
  empty_ = createMMLabel(getTxt("bagEmpty"), 26, {kWindow.width / 2, kWindow.height / 2}, {.color = C3_WHITE2});
  window_->addChild(empty_);

  tabs_ = make<MMSTabGroup>(0.f, 0.f, [this](int tab, int) { setTabIndex(tab); });
  int number = 0;
  for (const char* title : {"d00050", "d00043", "c00084", "c00085", "c00086"}) {
    auto tab = createButton(g_load_ui + "btn/bag_tab.png", "", {}, "BAG_TAB_SELECT_" + toText(++number), getTxt(title),
                            26, g_load_ui + "btn/bag_tab_on.png");
    // The tabs go down in steps of 75, from 504 for the first to 204 for the fifth.
    tabs_->addTab(tab, kWindow.width + 58, kWindow.height - 66 - 75 * float(number - 1));
  }
  window_->addChild(tabs_, -2);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &BagUI::onItemChange);
  // Comes last because the tab handler uses the list, the label and the panel.
  tabs_->setSelectIndex(1);
}

bool BagUI::isListed(const ClientStock& stock) const {
  int kind = stock.itemClass;
  bool ofArtifacts = kind == ItemClass::Artifact || kind == ItemClass::ArtifactPiece || kind == ItemClass::ArtifactFood;
  if (!stock.itemVo || ofArtifacts) return false;  // they have a bag of their own
  // The first tab takes everything; the others go by the tens of the tag. A tag of 23 gives 2 and
  // belongs to tab 3, and a tag below 10 is found in the first tab alone.
  return tab_ == 1 || stock.itemVo.integer("tag") / 10 == tab_ - 1;
}

void BagUI::setTabIndex(int tab) {
  tab_ = tab;
  shown_.clear();
  for (auto& stock : g_roleData->inventory)
    if (isListed(stock)) shown_.push_back(stock.entry);
  // Forgets the old choice first, or a new cell could be framed for the item chosen in the tab
  // before.
  selected_ = 0;
  list_->reloadByData(shown_, [this](int entry, int) { return makeCell(entry); });
  selectFirst();
}

Ref<Node> BagUI::makeCell(int entry) {
  const ClientStock* stock = g_roleData->getItemDataById(entry);
  if (!stock) return nullptr;  // used up while the list was being built
  // The click keeps the entry rather than the place or the pointer: places move up when a cell is
  // removed, and the stock is looked up again on each click.
  auto cell = make<BagItem>(*stock, [this, entry] { select(entry); });
  cell->setName("BAG_ITEM_" + toText(entry));
  cell->setSelect(entry == selected_);
  return cell;
}

void BagUI::selectFirst() {
  empty_->setVisible(shown_.empty());
  list_->jumpToTop();
  // Entry 0 stands for no choice and lets the panel slide back in.
  select(shown_.empty() ? 0 : shown_.front());
}

void BagUI::select(int entry) {
  // Relies on the list having no more cells than shown_ has ids.
  for (int i = 0; i < list_->count(); ++i)
    if (auto* cell = list_->cell<BagItem>(i)) cell->setSelect(shown_[size_t(i)] == entry);
  selected_ = entry;
  const ClientStock* stock = g_roleData->getItemDataById(entry);
  if (stock) leftPanel_->updatePanelData(*stock);
  slide(stock != nullptr);
}

void BagUI::slide(bool out) {
  // Choosing another item while the panel is out changes its text but does not start the slide
  // again.
  if (out == isOut_) return;
  isOut_ = out;
  constexpr float seconds = 0.3f, half = BagLeftPanel::kSize.width / 2;
  float middle = (width() - kWindow.width) / 2;
  leftPanel_->setVisible(true);
  // A slide that is turned back within its 0.3 seconds must not go on: its last step would still
  // set the visibility for the old direction.
  leftPanel_->stopAllActions();
  window_->stopAllActions();
  leftPanel_->runAction(act::sequence({act::moveTo(seconds, {out ? -BagLeftPanel::kSize.width : 0, leftPanel_->y()}),
                                       act::call([this, out] { leftPanel_->setVisible(out); })}));
  // The panel is a child of the window and rides along. The window goes 175 - 40 = 135 to the
  // right while the panel goes 350 to the left within it, so that the pair stays near the middle.
  window_->runAction(act::moveTo(seconds, {out ? middle + half - 40 : middle, window_->y()}));
}

void BagUI::onItemChange(const ItemChange& change) {
  for (int entry : change.entries) {
    const ClientStock* stock = g_roleData->getItemDataById(entry);
    // An item that is gone from the inventory and one with an amount of 0 count alike as used up.
    bool held = stock && stock->amount > 0;
    auto at = std::find(shown_.begin(), shown_.end(), entry);
    int place = int(at - shown_.begin());
    if (at == shown_.end()) {
      if (!held || !isListed(*stock)) continue;
      shown_.push_back(entry);
      list_->appendCell(makeCell(entry));
      // The grid was empty until now, so this also takes the label for the empty bag away.
      if (!selected_) selectFirst();
    } else if (held) {
      if (auto* cell = list_->cell<BagItem>(place)) cell->updateNumData(stock->amount);
      if (entry == selected_) leftPanel_->updatePanelData(*stock);
    } else {
      // The place was worked out above because erasing makes the iterator invalid. The id and the
      // cell both go before selectFirst(), which walks over the two side by side.
      shown_.erase(at);
      list_->removeCell({place});
      if (entry == selected_) selectFirst();
    }
  }
}

}  // namespace zaro
