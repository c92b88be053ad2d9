// Whom shall a blessing help? Only those whom it can: the wounded, the tired or the fallen.
#pragma once
#include <functional>
#include <map>

#include "features/angeltrial/trial_unit_icon.h"
#include "widgets/unit_choice.h"

namespace zaro {

class AngelTrainBuffBuyUseSelectPanel : public UnitChoice {
 public:
  void ctor(int effect);  // of the blessing
  void onPicked(std::function<void(int hero, MMSButton& button)> handler) { picked_ = std::move(handler); }
  void setBuyEffectHdr(const proto::TrialUnit& unit);  // it has worked: shown for a moment

 private:
  std::function<void(int, MMSButton&)> picked_;
  std::map<int, Weak<TrialUnitIcon>> icons_;  // by hero
};

}  // namespace zaro
