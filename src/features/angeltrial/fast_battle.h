// On floors far below what the player has reached already the guard lets him pass: all floors up to there at once.
#pragma once
#include <functional>

#include "features/angeltrial/trial_data.h"
#include "widgets/dialog.h"
#include "widgets/mm_button.h"

namespace zaro {

class AngelTrainFastBattleDialog : public MMDialog {
 public:
  // Exactly one of them is called, after the dialog has closed: the player wants to fight, or has passed the floors and
  // seen what they brought.
  void ctor(std::function<void()> fight, std::function<void()> passed);

 private:
  void pass(MMSButton& button);
  void showAward(int64_t points, const proto::AngeltrialsCrashLevelRes& reply);
  std::function<void()> passed_;
};

}  // namespace zaro
