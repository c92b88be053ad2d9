// The sea of the second guild war.
#pragma once
#include "features/guildwar/war_scene.h"

namespace zaro {

// Adds the second war's part to the common war scene: it owns the data that g_war points to and
// keeps the opening reply for resuming an attack.
class GuildBattleScene : public WarScene {
 protected:
  void init(const OpenArgs& data) override;
  ConsortiaBattleElement* checkContinueFight() override;
  void updateResShow() override;
  void onTold() override;

 private:
  void showBuyRobAlertPanel();

  std::unique_ptr<GuildBattleData> consortiaData;
  WarMapOpen<proto::WarMapRes2> open_;
  Ref<GameResourceRender> robTimes_;
};

}  // namespace zaro
