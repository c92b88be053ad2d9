// The campaign's map: every stage that the player has reached stands there as a building; a tap opens its detail.
#pragma once
#include "features/campaign/level_scene.h"
#include "shell/base_ui.h"

namespace zaro {

class LevelSelector : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 protected:
  void onBackHandler() override;

 private:
  Ref<LevelScene> scene_;
};

}  // namespace zaro
