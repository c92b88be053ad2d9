// The sea of the first guild war.
#pragma once
#include "features/guildwar/war_scene.h"

namespace zaro {

// Adds the first war's islands, tools and progress bar to the common war scene, and fills the
// base's hooks for building, polling, news and resuming a fight from a data object that it owns
// alone.
class ConsortiaBattleScene : public WarScene {
 protected:
  void init(const OpenArgs& data) override;
  ConsortiaBattleElement* checkContinueFight() override;
  void poll() override;
  void onTold() override;

 private:
  void addBuffButton();
  void updateBattleProgress(bool animated);
  void requestIslandInfo();
  void onGivenUp(const proto::WarGiveUpRes& reply);
  void onEventGone(const proto::WarEventGoneNtf& event);

  std::unique_ptr<ConsortiaBattleData> consortiaData;
  WarMapOpen<proto::WarMapRes> open_;
  Ref<MMProcessBar> battleInfoProgress;
  Ref<MMLabel> battleInfoProgressLabel;
  Ref<BitmapLabel> buffs_;
};

}  // namespace zaro
