// What lies over a battle, as the battle scene speaks to it: portraits, counters, buttons, and the result at the end.
// They live in battle/hud/.
#pragma once
#include "model/game_constants.h"
#include "qx/mm_node.h"
#include "services/colors.h"
#include "widgets/drop.h"

namespace zaro {

class BattleScene;
class BattleUnit;
struct BattleEndData;

// The player lets the heroes walk on to the next wave, or lets them fight by themselves from now on.
inline constexpr Event<> START_MOVE{"START_MOVE"};
inline constexpr Event<> START_AUTO{"START_AUTO"};

// Which counters and buttons a kind of battle has.
struct BattleUIStyle {
  bool wave = true, coins = true, boxes = true, time = true, stop = true;
  bool damage = false;
};

class BattleHud : public MMNode {
 public:
  static constexpr float kSlideTime = 0.15f;

  // Both slide in or out: what the fight needs, with the bar at the upper edge or without, and that bar alone. The
  // button for automatic fighting goes with the bar: between two waves it lets the heroes walk on.
  virtual void showInScene(bool show, float seconds = 0, bool withTopBar = true) = 0;
  virtual void showTopBar(bool show, float seconds = 0) = 0;
  virtual void onFightStateChange(bool isFight) = 0;
  virtual void autoShowStopBtn(bool show) = 0;
  virtual void updateCountDown(int seconds) = 0;
  virtual void updateCopyBattleProgress(int current, int total) = 0;
  virtual void showDamage(int64_t total) = 0;  // the number rolls up to it

  virtual void addUnit(const BattleUnit& unit) = 0;  // somebody joins the attackers
  virtual void onExchange(const BattleUnit& leaving, const BattleUnit& unit) = 0;
  virtual void showHeadIconEffect(const BattleUnit& unit, const std::string& text, Color color, float size) = 0;
  virtual Vec2 bagPosition(const DropRecord& drop) const = 0;  // where a drop flies to
  virtual void showAddBag(const DropRecord& drop) = 0;         // it has arrived

  // What a tap would do; the guide taps for the player. The item is what onHeroSpFull was told.
  virtual void onUseSkillRequest(Node& heroItem) = 0;
  virtual bool useAngelSkillRequest(int spell) = 0;
};

Ref<BattleHud> makeBattleHud(BattleScene& scene);
// Shows how it ended, and calls scene.typeFactory().leave(end) when the player goes on.
Ref<Node> makeBattleResult(BattleScene& scene, const BattleEndData& end);
Ref<Node> makeNextArrow();  // raises START_MOVE

}  // namespace zaro
