/*
 * Offers the artifacts that fit one place, lets the player pick a cell, and asks the server to
 * wear it. update() rebuilds the cells from the data and forgets the choice. A tap on a cell runs
 * through its callback to select(), which moves the frame and tells the window which candidate to
 * show. change() hands the chosen cell's artifact to equipArtifact(), which works with the button
 * and owner it is given and so doesn't depend on this panel.
 */
#include "features/artifacts/change_panel.h"

#include "model/role_data.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/spend.h"

namespace zaro {

// --- a cell

void ArtifactCell::ctor(const ArtifactInfo& artifact, std::function<void(ArtifactCell&)> tapped) {
  artifact_ = artifact;
  tapped_ = std::move(tapped);
  setContentSize(kSize);
  // Half the difference in width serves for both axes, because the cell is square.
  float edge = (kSize.width - MMDropItem::kSize) / 2;
  icon_ = make<MMPieceItem>(artifact.food(), DropItemStyle{.tips = false, .click = [this] { onItemClick(); }});
  icon_->setPosition(edge, edge);
  icon_->setName("artifact_" + toText(artifact.entry));
  addChild(icon_);
  frame_ = createSprite(g_load_ui + "artifact/selectIcon.png", kSize.width / 2, kSize.height / 2);
  frame_->setVisible(false);
  addChild(frame_);
}

void ArtifactCell::setSelected(bool selected) { frame_->setVisible(selected); }

void ArtifactCell::refresh() {
  // Only things counted by entry have an amount to read again from the bag; an artifact is known
  // by its own id.
  if (artifact_.isArtifact()) return;
  artifact_.amount = g_roleData->getItemNum(artifact_.entry);
  icon_->setNum(artifact_.amount);
}

// --- the panel

void ChangePanel::ctor(const proto::ArtifactRes& data, const ArtifactView::Window& window) {
  window_ = window;
  setContentSize(kArtifactTab);
  auto inset = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {650, 414}, {0, 0});
  inset->setPosition(25, 100);
  addChild(inset);
  listview_ = createListView(40, 106, 620, 402);
  listview_->setRowNum(5);
  listview_->setCellSize(ArtifactCell::kSize);
  addChild(listview_);
  empty_ = add_txt(30, getTxt("f00308"), kArtifactTab.width / 2, 310, this, {.color = C3_GRAY});
  btnChange_ =
      add_btn(g_load_ui + "btn/btn_gold.png", "btn_change", kArtifactTab.width / 2, 50, this, getTxt("f00307"));
  btnChange_->setOnClickHandlerWithSound([this] { change(); });
  // Comes last because update() fills listview_ and switches empty_, so both must exist by then.
  update(data);
}

void ChangePanel::update(const proto::ArtifactRes& data) {
  int position = ArtifactInfo(data.af_info().base_info()).position();
  auto candidates = ArtifactDataHelp::getInforsByPosition(position, data.artifacts());
  // The old cells are about to go. Without this, change() could still send a candidate that is no
  // longer in the list.
  selectedBox_ = nullptr;
  listview_->reloadByData(candidates, [this](const ArtifactInfo& candidate, int) {
    return make<ArtifactCell>(candidate, [this](ArtifactCell& cell) { select(cell); });
  });
  empty_->setVisible(candidates.empty());
}

void ChangePanel::select(ArtifactCell& cell) {
  // A second tap on the chosen cell turns its frame off and on again, so it stays chosen.
  if (selectedBox_) selectedBox_->setSelected(false);
  selectedBox_ = &cell;
  cell.setSelected(true);
  window_.showCandidate(cell.artifact());
}

void ChangePanel::change() {
  if (!selectedBox_) return g_alertManager->floatMsg(getTxt("f00310"), C3_YELLOW);
  equipArtifact(selectedBox_->artifact(), *btnChange_, this);
}

void equipArtifact(const ArtifactInfo& artifact, MMSButton& button, EventTarget* owner) {
  proto::ArtifactEquipReq request;
  // Exactly one of the two fields is set: the id for an artifact, the entry for anything else.
  if (artifact.isArtifact()) request.set_id(artifact.id);
  else request.set_entry(artifact.entry);
  spend<proto::ArtifactEquipRes>(button, request, owner, [](const proto::ArtifactEquipRes&) {
    // Above what the heroes gain and lose by it.
    g_alertManager->floatMsg(getTxt("f00309"), C3_YELLOW, g_gameManager->screenCenter() + Vec2{0, 230});
  });
}

}  // namespace zaro
