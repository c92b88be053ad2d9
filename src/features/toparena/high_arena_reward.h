// What the player's ranks are worth, and the coins that have come together.
#pragma once
#include "model/role_data.h"
#include "widgets/dialog.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_button.h"

namespace zaro {

class HighArenaReward : public MMDialog {
 public:
  void ctor();

 private:
  void take();
  void onTold();

  Ref<ResIconNum> waiting_;
  Ref<MMSButton> takeBtn_;
};

}  // namespace zaro
