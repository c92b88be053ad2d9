/*
 * Joins the info column on the left with a box of tabs on the right for one worn artifact. data_
 * holds the server's latest answer: choosing a tab builds a new panel from it, while update()
 * refreshes the panel that is open. Panels act on their surroundings through the callbacks in
 * window_.
 */
#include "features/artifacts/artifact_view.h"

#include "features/artifacts/advance_panel.h"
#include "features/artifacts/change_panel.h"
#include "features/artifacts/promot_panel.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"

namespace zaro {

constexpr int kAdvanceTabStep = 14080;

Ref<MMSTabGroup> addArtifactTabs(Node& screen, const std::vector<const char*>& titles, std::function<void()> changed) {
  auto box = make<MMNode>();
  box->setPosition(532, 30);
  box->addChild(createScale9Sprite(g_load_ui + "bg/ui_bg.png", {60, 60, 60, 60}, kArtifactBox, {0, 0}));
  screen.addChild(box);
  auto tabs = make<MMSTabGroup>(0.f, 0.f, [changed = std::move(changed)](int, int) { changed(); });
  for (const char* title : titles) {
    // Place and name follow from the tabs added so far: x is 110, 270, 430, and the names end in
    // 1, 2, 3.
    tabs->addWidgetTab(
        createButton(g_load_ui + "tab_normal.png", "", {}, "", getTxt(title), 26, g_load_ui + "tab_selected.png"),
        "roleUITabGroup_" + toText(tabs->tabCount() + 1), 110 + 160 * float(tabs->tabCount()), 566);
  }
  box->addChild(tabs);
  return tabs;
}

void ArtifactView::ctor(const proto::ArtifactRes& artifact, Node& screen) {
  data_ = artifact;
  setContentSize(g_gameManager->winSize);
  // Kept as a plain pointer, so the screen has to outlive this view.
  window_.screen = &screen;
  window_.preview = [this](int entry, int level) { infoView_->preview(entry, level); };
  window_.showCandidate = [this](const ArtifactInfo& candidate) { infoView_->update(candidate); };
  window_.toFeeding = [this] { tabGroup_->setSelectIndex(Feeding); };

  infoView_ = make<ArtifactInfoView>();
  infoView_->setPosition(84, 30);
  addChild(infoView_);
  tabGroup_ = addArtifactTabs(*this, {"f00305", "f00306", "f00307"}, [this] { selectPanle(); });
  // Selecting a tab runs selectPanle(), which needs data_, window_, infoView_ and tabGroup_; hence
  // it comes after all of them are set.
  tabGroup_->setSelectIndex(Feeding);
  g_newGuideManager->setCheckPoint(kAdvanceTabStep, tabGroup_->getTab(Advance), "game_ui",
                                   [this] { tabGroup_->setSelectIndex(Advance); });
}

void ArtifactView::update(const proto::ArtifactRes& artifact) {
  data_ = artifact;
  // Comes before the panel because it rebuilds the marks, and a preview that the panel asks for
  // would be wiped out otherwise.
  infoView_->update(data_.af_info());
  updatePanel_();
}

template <class Panel>
void ArtifactView::showPanel() {
  auto panel = make<Panel>(data_, window_);
  // Holds a plain pointer, which stays valid because curPanel_ keeps the panel and both are
  // replaced together.
  updatePanel_ = [this, panel = panel.get()] { panel->update(data_); };
  curPanel_ = panel;
}

void ArtifactView::selectPanle() {
  if (curPanel_) curPanel_->removeFromParent();
  // Brings back the worn artifact, as the tab just left may have put a candidate or a preview in
  // the column.
  infoView_->update(data_.af_info());
  switch (tabGroup_->getSelectIndex()) {
    case Feeding: showPanel<PromotPanel>(); break;
    case Advance: showPanel<AdvancePanel>(); break;
    default: showPanel<ChangePanel>();
  }
  curPanel_->setPosition(12, 10);
  tabGroup_->parent()->addChild(curPanel_);
}

}  // namespace zaro
