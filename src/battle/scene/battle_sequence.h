// What frames each wave: the way into it, and the way from it to the next wave or to the result.
#pragma once
#include "battle/scene/battle_script.h"

namespace zaro {

class BattleScene;
struct BattleEndData;

// Figures walk to their places, the angels' auras light up, the HUD slides in; then the fighting starts.
class BattleStartScript : public BaseQueueScript {
 public:
  explicit BattleStartScript(BattleScene& scene);
};

// Figures step back, the loser's angel goes. Then the next wave comes in sight, or the kind of battle hears the result.
class BattleEndScript : public BaseQueueScript {
 public:
  BattleEndScript(BattleScene& scene, const BattleEndData& end);

 private:
  void addNextWave(BattleScene& scene);
};

}  // namespace zaro
