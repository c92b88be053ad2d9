// A fighter of the trial with what he has left. Its position is its middle.
#pragma once
#include "engine/progress.h"
#include "proto/battle.pb.h"
#include "widgets/portrait.h"

namespace zaro {

class TrialUnitIcon : public MMNode {
 public:
  // Without a record (`left`) the hero is well.
  void ctor(const HeroFace& hero, const proto::TrialUnit* left, bool withEnergy = false);
  void setLeft(const proto::TrialUnit& left);
  void showLevel(int level) { icon_->showLevel(level, {}, 30); }

 private:
  Ref<MMHeroItem> icon_;
  Ref<ProgressBar> hp_, energy_;
  Ref<Node> skull_;
};

}  // namespace zaro
