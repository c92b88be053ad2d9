// Shows a battle: hears what the simulation tells, and moves the scene's figures by it.
//
//   BattleViewBridge bridge(*this);   // the scene is the BattleHost
//   engine.fight(attackers, defenders, options, &bridge);
#pragma once
#include "battle/view/battle_host.h"
#include "sim/battle_bridge.h"

namespace zaro {

// Takes the callbacks of a running fight, as overrides of BattleBridge, and directs them at the
// one BattleHost given at construction. Changes of energy and dealt damage go straight through to
// the host; the callbacks about casts, effects and fates of a unit concern its figure, which
// roleOf finds as a pointer. The bridge keeps no state of its own about the fight.
class BattleViewBridge : public BattleBridge {
 public:
  explicit BattleViewBridge(BattleHost& host) : host_(host) {}

  void onStartCast(const BattleCasting& cast) override;
  void showEffect(const BattleUnit& unit, int attribute, double change, const BattleEffect* hit, bool crit) override;
  void showTextEffect(const BattleUnit& unit, const BattleText& text) override;
  void showHeadIconEffect(const BattleUnit& unit, const BattleText& text) override;
  void showSpecialEff(const BattleUnit& unit, const char* effect) override;
  void showSpecialEffNew(const BattleUnit& unit, const char* effect, bool atCentre, bool noDelay) override;
  void showRoleHitAction(const BattleUnit& unit, const BattleCasting* cast) override;
  void showRoleDieAction(const BattleUnit& unit) override;
  void onRelive(const BattleUnit& unit) override;
  void onCall(const BattleUnit& unit) override;
  void onExchange(const BattleUnit& leaving, const BattleUnit& unit) override;
  void onEnergyChange(const BattleUnit& unit) override { host_.onEnergyChange(unit); }
  void onOutDamageChange(const BattleUnit& source, const BattleUnit& target, double damage) override {
    host_.onOutDamChange(source, target, damage);
  }
  void onPauseStateChange(std::span<const BattleCasting* const> running, int side) override;

 private:
  BattleRole* roleOf(const BattleUnit& unit) const;
  // Held by reference and not owned, so the host has to live at least as long as the bridge and
  // the fight that reports to it.
  BattleHost& host_;
};

}  // namespace zaro
