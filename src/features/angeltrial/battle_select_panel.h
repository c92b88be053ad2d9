// A floor with a fight: three enemies to choose from, an easy, a normal and a hard one. A tap on a card shows the
// line-up.
#pragma once
#include <functional>

#include "features/angeltrial/floor_panel.h"
#include "features/angeltrial/trial_data.h"
#include "widgets/mm_button.h"

namespace zaro {

struct TrialChoice {
  int difficulty = 0;  // 0 easy, 1 normal, 2 hard
  int points = 0;      // before the player's level counts
  double levelRate = 1;
};

class AngelTrainBattleSelectPanel : public FloorPanel {
 public:
  void ctor(const proto::TriggerAngeltrialsEventRes& event, std::function<void(const TrialChoice&)> chosen);
};

}  // namespace zaro
