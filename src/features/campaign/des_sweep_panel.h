// What the player may do with a stage: fight it, sweep it once it was won with three stars, buy new attempts.
#pragma once
#include "model/level_manager.h"
#include "proto/change.h"
#include "services/kinds.h"
#include "widgets/guide_points.h"
#include "widgets/mm_button.h"

namespace zaro {

enum class DesState {
  GoldTrial,   // a stage outside the campaign: it is only fought
  NoSweepYet,  // the player's level and VIP level are too low to sweep at all
  Locked,      // ... too low for this stage
  NeedsStars,  // it can be swept once it has three stars
  SweepOnce,   // many at a time ask for a higher VIP level
  SweepMany,
  UsedUp,  // an elite stage without attempts left
};

class DesSweepPanel : public MMNode {
 public:
  static constexpr Size kSize{660, 230};
  void ctor(Stage* stage, DesType desType);

  static DesState getCurType(const Stage& stage, DesType desType);
  void switchType();  // shows what is possible now

 private:
  bool isElite() const { return g_levelManager->getLevelMode(stage_->entry) == LevelManager::Mode_Elite; }
  int timesOfMany() const;
  void addSweepButtons();
  void addAttempts();
  void addNote(const Ref<Node>& note);
  void offerTasks();
  void onTasksChange();
  void addFightButton();
  void requestSweepData(bool many);
  void buyAttempts();
  void requestReset();
  void goLine();
  void onPlayerChange(const FieldChanges&);

  Stage* stage_ = nullptr;
  DesType desType_ = DesType::LEVEL;
  DesState state_ = DesState::NeedsStars;
  Ref<Node> content_;
  Ref<MMSButton> sweep_, sweepMany_, buy_, tasks_, enter_;
};

}  // namespace zaro
