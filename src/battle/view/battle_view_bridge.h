// Shows a battle: hears what the simulation tells, and moves the scene's figures by it.
//
//   BattleViewBridge bridge(*this);   // the scene is the BattleHost
//   engine.fight(attackers, defenders, options, &bridge);
#pragma once
#include "battle/view/battle_host.h"
#include "sim/battle_bridge.h"

namespace zaro {

class BattleViewBridge : public BattleBridge {
 public:
  explicit BattleViewBridge(BattleHost& host) : host_(host) {}

  void onStartCast(BattleCasting& cast) override;
  void showEffect(BattleUnit& unit, int attribute, double change, const BattleEffect* hit, bool crit) override;
  void showTextEffect(BattleUnit& unit, const BattleText& text) override;
  void showHeadIconEffect(BattleUnit& unit, const BattleText& text) override;
  void showSpecialEff(BattleUnit& unit, const char* effect) override;
  void showSpecialEffNew(BattleUnit& unit, const char* effect, bool atCentre, bool noDelay) override;
  void showRoleHitAction(BattleUnit& unit, const BattleCasting* cast) override;
  void showRoleDieAction(BattleUnit& unit) override;
  void onRelive(BattleUnit& unit) override;
  void onCall(BattleUnit& unit) override;
  void onExchange(BattleUnit& leaving, BattleUnit& unit) override;
  void onEnergyChange(BattleUnit& unit) override { host_.onEnergyChange(unit); }
  void onOutDamageChange(BattleUnit& source, BattleUnit& target, double damage) override {
    host_.onOutDamChange(source, target, damage);
  }
  void onPauseStateChange(std::span<BattleCasting* const> paused, std::span<BattleCasting* const> running,
                          int side) override;

 private:
  BattleRole* roleOf(const BattleUnit& unit) const;
  BattleHost& host_;
};

}  // namespace zaro
