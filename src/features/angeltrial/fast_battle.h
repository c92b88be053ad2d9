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
  struct Handlers {
    std::function<void()> fight, leave;            // the player has chosen this, and the dialog has closed
    std::function<std::shared_ptr<void>()> pause;  // held until he has seen what the floors have brought
  };
  void ctor(Handlers handlers);

 private:
  void pass(MMSButton& button);
  void showAward(int64_t points, const proto::AngeltrialsCrashLevelRes& reply);
  Handlers handlers_;
  std::weak_ptr<void> passing_;  // the server is asked
  Ref<MMSButton> normal_;
};

}  // namespace zaro
