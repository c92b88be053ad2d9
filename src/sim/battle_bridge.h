// What a battle tells whoever shows it, beside the values that views watch on units and casts. Everything may be left
// empty: a battle without a display uses this class as it is. Calls come in the middle of a tick; all that they hand
// out is const, so that no view changes the fight it shows.
#pragma once
#include <span>
#include <string>

namespace zaro {

class BattleCasting;
class BattleUnit;
struct BattleEffect;

// A text over a unit: that of a language key, with `value` in place of its "$", or behind it when it has none.
struct BattleText {
  enum Color { Default, Yellow, Green };
  const char* key = "";
  std::string value;
  Color color = Default;
  int size = 0;          // 0: as such texts are
  bool stacked = false;  // placed like a damage number
};

class BattleBridge {
 public:
  virtual ~BattleBridge() = default;

  // A cast begins; a view binds to it. It ends with CastKey::remove_flag.
  virtual void onStartCast(const BattleCasting&) {}

  // An attribute changed by `change`, as it was before rounding and limits, floored. The hit may be absent.
  virtual void showEffect(const BattleUnit&, int /*attribute*/, double /*change*/, const BattleEffect*, bool /*crit*/) {
  }
  virtual void showTextEffect(const BattleUnit&, const BattleText&) {}
  virtual void showHeadIconEffect(const BattleUnit&, const BattleText&) {}  // on its portrait
  virtual void showSpecialEff(const BattleUnit&, const char* /*effect*/) {}
  virtual void showSpecialEffNew(const BattleUnit&, const char* /*effect*/, bool /*atCentre*/, bool /*noDelay*/) {}
  virtual void showRoleHitAction(const BattleUnit&, const BattleCasting*) {}
  virtual void showRoleDieAction(const BattleUnit&) {}
  virtual void onRelive(const BattleUnit&) {}
  virtual void onExchange(const BattleUnit& /*leaving*/, const BattleUnit& /*taking its place*/) {}
  virtual void onCall(const BattleUnit& /*summoned*/) {}

  virtual void onEnergyChange(const BattleUnit&) {}
  virtual void onOutDamageChange(const BattleUnit& /*source*/, const BattleUnit& /*target*/, double /*damage*/) {}

  // Each tick: the casts that went on. A side other than 0 has the stage, since its player cast by hand: the others
  // wait.
  virtual void onPauseStateChange(std::span<const BattleCasting* const> /*running*/, int /*side*/) {}
};

}  // namespace zaro
