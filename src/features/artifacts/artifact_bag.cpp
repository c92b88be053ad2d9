/*
 * Shows the player's artifacts, pieces or the whole collection in tabs beside a view of the
 * selected one. Changing a tab throws the old content away and builds new content; a tapped cell
 * goes through select, which updates the view and rebuilds the buttons that fit it. The last
 * choice is remembered by value, so it survives when a list is rebuilt after the bag changes.
 */
#include "features/artifacts/artifact_bag.h"

#include <algorithm>

#include "features/artifacts/artifacts_told.h"
#include "features/artifacts/get_path_panel.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/artifacts_open.h"
#include "shell/open/store_open.h"
#include "shell/system_event_manager.h"
#include "shell/window_kinds.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_button.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

constexpr int kFirstCellStep = 14031, kEquipStep = 14040;
constexpr Size kGrid{620, 500};

// The window opens in the callback of the request, so open is captured by value to outlive this
// call.
void openArtifactBag(ArtifactBagOpen open) {
  g_ownedArtifacts->ask([open] { g_systemEventManager->openUI(UI_ARTIFACT_BAG, open); });
}

void openArtifactShop() {
  g_functionType->openPlayerShop(FunctionType::ARTIFACT_TYPE,
                                 StoreOpen{.shopType = STORE_TYPE_ARTIFACT, .bigBg = "artifact/ground"});
}

void ArtifactBag::ctor(const OpenArgs& data) {
  open_ = data.getOr<ArtifactBagOpen>();
  uiLayerBg = "artifact/ground";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .showResources = true});
  fitWindow(*this);
  // info_ and right_ are filled before a tab is set, because showTab, the callback of the tabs,
  // leads to code that uses both.
  info_ = make<ArtifactInfoView>(70.f);
  info_->setPosition(84, 30);
  addChild(info_);
  tabs_ = addArtifactTabs(*this, {"f00276", "f00277", "f00278"}, [this] { showTab(); });
  right_ = tabs_->parent();
  // A place to fill wins over a piece: with both given, the artifacts tab opens.
  tabs_->setSelectIndex(open_.piece && !open_.mainPosition ? Pieces : Artifacts);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &ArtifactBag::onBagChange);
  addEventListener(ARTIFACT_BAG_TOLD, this, &ArtifactBag::showTab);
  addEventListener(equip_succees_from_bag_event, this, &ArtifactBag::onCloseHandler);
  if (!*g_ownedArtifacts) g_ownedArtifacts->ask();
}

// --- the tabs

void ArtifactBag::showTab() {
  auto& owned = (*g_ownedArtifacts)->artifacts();
  if (content_) content_->removeFromParent();
  content_ = make<MMNode>();
  right_->addChild(content_);
  // Both refer to nodes of the content just removed. list_ stays null for the sets and for an
  // empty list, which onBagChange relies on. chosen_ is kept on purpose.
  selected_ = nullptr;
  list_ = nullptr;
  switch (tabs_->getSelectIndex()) {
    case Artifacts:
      if (open_.mainPosition)
        return showList(ArtifactDataHelp::getInforsByPosition(open_.mainPosition, owned), "f00318");
      return showList(ArtifactDataHelp::getArtifactTable(owned), "f00302");
    case Pieces: return showList(ArtifactDataHelp::getAtifactPatchTable(open_.piece), "f00303");
    default: return showSets();
  }
}

void ArtifactBag::showList(ArtifactList list, const char* emptyKey) {
  // Without cells nothing gets selected, so the view and the buttons of the earlier choice have to
  // be put away here.
  if (list.empty()) {
    add_txt(30, getTxt(emptyKey), kArtifactBox.width / 2, 280, content_.get(), {.color = C3_GRAY});
    info_->clear();
    if (buttons_) buttons_->setVisible(false);
    return;
  }
  list_ = createListView((kArtifactBox.width - kGrid.width) / 2, 24, kGrid.width, kGrid.height);
  list_->setRowNum(5);
  list_->setCellSize(ArtifactCell::kSize);
  // Entry alone is not enough, as two artifacts of the same kind differ only in id.
  auto same = [this](auto& one) { return one.entry == chosen_.entry && one.id == chosen_.id; };
  auto known = std::find_if(list.begin(), list.end(), same);
  int first = known == list.end() ? 0 : int(known - list.begin());
  // Set before reloadByData so that it catches the cells made there. The wanted cell is selected
  // when it is added, unless another one has been selected by then. Only cell 0 serves the guide.
  list_->onAddChildComplete([this, first](Node& cell, int index) {
    if (index == first && !selected_) select(static_cast<ArtifactCell&>(cell));
    if (index > 0) return;
    g_newGuideManager->setCheckPoint(kFirstCellStep, &cell, UI_ARTIFACT_BAG,
                                     [&cell] { static_cast<ArtifactCell&>(cell).onItemClick(); });
    g_newGuideManager->check(kFirstCellStep);
  });
  content_->addChild(list_);
  list_->reloadByData(list, [this](const ArtifactInfo& item, int) {
    auto cell = make<ArtifactCell>(item, [this](ArtifactCell& cell) { select(cell); });
    cell->setAnchor(0.5f, 0.5f);  // the guide points at the middle
    return cell;
  });
  // Brings the remembered cell into view, which may be far down the list.
  list_->showCell(first);
}

void ArtifactBag::showSets() {
  auto& owned = (*g_ownedArtifacts)->illustrations().entries();
  auto panel = make<MMScrollPanel>((kArtifactBox.width - kGrid.width) / 2, 24.f, kGrid.width, kGrid.height);
  for (auto& set : ArtifactDataHelp::getIllustratedInfo()) {
    constexpr int kColumns = 5;
    // Rounds up to full rows: 7 items in 5 columns make 2 rows.
    float rows = float((set.items.size() + kColumns - 1) / kColumns);
    auto group = make<MMNode>();
    group->setContentSize({kGrid.width, 50 + rows * ArtifactCell::kSize.height});
    add_txt(26, set.setName, kGrid.width / 2, group->height() - 25, group.get(),
            {.color = getQualityColor(set.quality)});
    for (size_t i = 0; i < set.items.size(); ++i) {
      auto cell = make<ArtifactCell>(ArtifactInfo(set.items[i]), [this](ArtifactCell& cell) { select(cell); });
      // The row is counted from 1, so that the last row lands at y = 0: with 2 rows, item 6 gets
      // height - 50 - 2 * cell height, which is exactly 0.
      cell->setPosition(float(i % kColumns) * ArtifactCell::kSize.width,
                        group->height() - 50 - float(i / kColumns + 1) * ArtifactCell::kSize.height);
      cell->setMissing(std::find(owned.begin(), owned.end(), set.items[i]) == owned.end());
      group->addChild(cell);
    }
    panel->addScrollNode(group, 10);
  }
  content_->addChild(panel);
}

// The old cell is unmarked first, so selecting the same cell again leaves it marked.
void ArtifactBag::select(ArtifactCell& cell) {
  if (selected_) selected_->setSelected(false);
  selected_ = &cell;
  chosen_ = cell.artifact();
  cell.setSelected(true);
  info_->update(cell.artifact());
  showButtons(cell.artifact());
}

// --- what can be done with the selected one

Ref<MMSButton> ArtifactBag::addButton(const char* title, const char* picture, float x, const char* name) {
  // Adds to buttons_, so showButtons has to make that node first.
  return add_btn(g_load_ui + "btn/" + picture + ".png", name, x, 52, buttons_.get(), getTxt(title));
}

void ArtifactBag::showButtons(const ArtifactInfo& item) {
  if (buttons_) buttons_->removeFromParent();
  buttons_ = make<MMNode>();
  info_->addChild(buttons_);
  float middle = ArtifactInfoView::kSize.width / 2;
  // The tab is asked before the kind of item: in the collection a cell stands for an entry, owned
  // or not, so it offers only the ways to get it.
  if (tabs_->getSelectIndex() == Sets) {
    auto sources = addButton("f00286", "btn_blue", middle, "btn_sources");
    sources->setOnClickHandlerWithSound([this, item] {
      make<ArtifactGetPathPanel>(item.entry, [this](int piece) {
        // The piece is stored before the tab changes, because showTab passes it to the table that
        // fills the list.
        open_.piece = piece;
        tabs_->setSelectIndex(Pieces);
      })->show(*this);
    });
  } else if (item.isPiece()) {
    auto button = addButton("f00285", "btn_gold", middle, "btn_compose");
    button->setEnabled(item.amount >= ArtifactDataHelp::getComposeInfo(item).amount);
    // The button is captured as a plain pointer. A Ref inside the button's own handler would make
    // it keep itself alive.
    button->setOnClickHandlerWithSound([this, item, button = button.get()] { compose(item, *button); });
  } else if (!item.equiped) {
    addButton("f00283", "btn_blue", middle - 98, "btn_smelt")->setOnClickHandlerWithSound([item] {
      g_systemEventManager->openUI(UI_ARTIFACT_COMPOSE, item.food());
    });
    auto equip = addButton("f00284", "btn_gold", middle + 98, "btn_equip");
    equip->setOnClickHandlerWithSound([this, item, equip = equip.get()] { equipArtifact(item, *equip, this); });
    setCheckButton(kEquipStep, equip.get(), UI_ARTIFACT_BAG);
  }
}

void ArtifactBag::compose(const ArtifactInfo& piece, MMSButton& button) {
  proto::ArtifactComposeReq request;
  // The request names the entry from the compose info, not the piece. The same info gave the
  // amount that enabled the button.
  request.set_item(ArtifactDataHelp::getComposeInfo(piece).itemEntry);
  spend<proto::ArtifactComposeRes>(
      button, request, this, [](const proto::ArtifactComposeRes& reply) { showRewards(std::vector{reply.prize()}); });
}

void ArtifactBag::onBagChange(const ItemChange&) {
  int tab = tabs_->getSelectIndex();
  if (!list_ || tab == Sets) return;
  // The artifacts tab is rebuilt on every change. Pieces are refreshed in place, and the list is
  // made anew only when a stack has run out.
  bool anew = tab == Artifacts;  // new ones may have come
  for (int i = 0; i < list_->count(); ++i) {
    auto* cell = list_->cell<ArtifactCell>(i);
    // A cell may be absent for an index, and then there is nothing to refresh.
    if (!cell) continue;
    cell->refresh();
    anew |= cell->artifact().amount <= 0;
  }
  // When the list stays, the current cell is selected again, so that the view and the state of the
  // compose button follow the new amount. The temporary Ref holds the cell while select reassigns
  // selected_.
  if (anew) showTab();
  else if (selected_) select(*Ref<ArtifactCell>(selected_));
}

}  // namespace zaro
