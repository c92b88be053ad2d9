// On floors far below what the player has reached already the guard lets him pass: all floors up to there at once.
#pragma once
#include <functional>
#include <memory>

#include "features/angeltrial/trial_data.h"
#include "widgets/dialog.h"
#include "widgets/mm_button.h"

namespace zaro {

class AngelTrainFastBattleDialog : public MMDialog {
 public:
  // `fight`: he would rather fight, and the dialog has closed. The result of `pause` is held until he has seen what the
  // floors have brought.
  void ctor(std::function<void()> fight, std::function<std::shared_ptr<void>()> pause);

 private:
  void pass(MMSButton& button);
  void showAward(int64_t points, const proto::AngeltrialsCrashLevelRes& reply);
  std::function<std::shared_ptr<void>()> pause_;
  Ref<MMSButton> normal_;
};

}  // namespace zaro
