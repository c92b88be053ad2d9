// One stage of the campaign before the player fights it: what it looks like, what it can drop, what it costs, and what
// may be done with it. Opens with LevelDesOpen.
#pragma once
#include "features/campaign/des_sweep_panel.h"
#include "shell/base_ui.h"

namespace zaro {

class LevelDes : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override;

 private:
  void showFlag();
  void addStory(const Stage& stage);
  void addDrops(const Stage& stage);
  void showDoubleDrops(bool on);
  void onDoubleDropsChange(const proto::ChangeNotification& change);

  const Stage* stage_ = nullptr;
  Ref<Node> flag_, doubleDrops_;
};

}  // namespace zaro
