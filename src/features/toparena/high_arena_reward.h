// What the player's ranks are worth, and the coins that have come together. Opens with the server's answer.
#pragma once
#include "proto/toparena.pb.h"
#include "widgets/dialog.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_button.h"

namespace zaro {

class HighArenaReward : public MMDialog {
 public:
  void ctor(const proto::TopArenaPrizeInfoRes& info);

 private:
  void take();
  void showWaiting(int64_t coins);

  int64_t coins_ = 0;
  Ref<CostNode> owned_;
  Ref<ResIconNum> waiting_;
  Ref<MMSButton> takeBtn_;
};

}  // namespace zaro
