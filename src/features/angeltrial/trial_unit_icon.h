// A fighter of the trial with what he has left. Its position is its middle.
#pragma once
#include "engine/progress.h"
#include "proto/battle.pb.h"
#include "widgets/portrait.h"

namespace zaro {

class TrialUnitIcon : public MMNode {
 public:
  void ctor(const HeroFace& hero, const proto::TrialUnit* left,
            bool withEnergy = false);  // without a record he is well
  void setLeft(const proto::TrialUnit& left);
  void showLevel(int level) { icon_->showLevel(level, {}, 30); }

 private:
  Ref<MMHeroItem> icon_;
  Ref<ProgressBar> hp_, energy_;
  Ref<Node> skull_;
};

}  // namespace zaro
