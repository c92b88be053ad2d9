// The tower. The floor view shows who waits on the player's floor and what it gives; a challenge leads to the groups,
// one of which he fights. A cleared floor stays until its chest is open and the player walks on. Opens with TowerOpen
// after a fight.
#pragma once
#include "features/tower/tower_groups.h"
#include "features/tower/tower_scene.h"
#include "shell/base_ui.h"
#include "widgets/guide_points.h"
#include "widgets/mm_alert.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

// The cards of a cleared floor are drawn: the tower goes on.
inline constexpr Event<> god_pve_continue{"god_pve_continue"};

class NpcTowerUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override;  // from the groups to the floor, from there out
  void onExit() override;

 private:
  void addFloorView();
  void addProgress(Vec2 place);
  void addDrops(Vec2 place);
  void showChapter(bool floorView);
  void showProgress(float speed = 0);
  void onChallenge(bool walk);
  void askForGroups();
  void showControls(bool shown);  // of the floor view
  void onPlayerChange(const FieldChanges& changes);
  void onShowNextLevel();
  void onContinue();
  void roleDieEnd();
  void setAwardShow(bool show);
  void showNextArrow(bool show);
  void openChest();
  void block(bool on) {
    if (on) aloneLayer_->show();
    else aloneLayer_->hide();
  }

  TowerPlace place_;
  int teamIndex_ = 0;  // the group just fought, from 1
  Ref<TowerScene> scene_;
  Ref<Node> chapterPanel_, cost_, award_, arrow_;
  Ref<TowerGroups> detailPanel_;
  Ref<MMProcessBar> progress_;
  Ref<MMLabel> title_;
  Ref<MMAloneLayer> aloneLayer_;
};

}  // namespace zaro
