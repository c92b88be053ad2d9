// Runs battles: the same fighters, options and random numbers give the same fight everywhere, tick by tick.
//
//   BattlePrototype prototype(sqlManager);                   // one a scene, or one a server
//   BattleEngine engine(prototype);
//   Ref<BattleTeam> attackers = new BattleTeam("name", level);
//   attackers->add(engine.newUnit(fighter, SideAttacker));   // for each ServerFightUnit; null when it can't be built
//   BattleOptions options;
//   options.urandom = {...};                                 // the server's 64 numbers
//   std::string why = engine.fight(attackers, defenders, options, &bridge);  // "" when the fight stands
//
// Shown: call fightProgress() 30 times a second until it returns false; between ticks the player's wishes go to
// engine.battle()->manualSi(unit, spell) and changeAuto(flag). Without a display: engine.run() plays to the end.
// Then engine.result() tells who won; its commands are the record of what players decided. To play a record again,
// start from the same fighters and numbers with options.with_reporter and options.commands. For the next wave call
// fight() again with the same attackers: the dead have left the team, the others keep their hp and energy if the
// options say so.
//
// Views follow units and casts with PropertyBinding and hear the rest through a BattleBridge.
#pragma once
#include <memory>
#include <string>

#include "sim/battle.h"

namespace zaro {

struct BattleResult {
  bool attackerWin = false;
  int score = 0;
  int ticks = 0;  // at the end
  int round = 0;
  std::vector<uint32_t> commands;
  std::vector<uint32_t> urandom;
  std::string error;        // not empty: the fight failed, and nobody has won
  std::string replayError;  // not empty: a replay left its record and went on by itself
};

class BattleEngine {
 public:
  explicit BattleEngine(BattlePrototype& prototype) : prototype(prototype), variables(prototype.GetVariables()) {}

  BattleLog* log = nullptr;  // of the battles to come

  // Null, with a line in the log, when the tables lack what it needs or its numbers are absurd.
  Ref<BattleUnit> newUnit(const ServerFightUnit& fighter, int side);

  // Returns why the fight can't start, or "". The bridge must outlive the battle.
  std::string fight(Ref<BattleTeam> attackers, Ref<BattleTeam> defenders, BattleOptions options,
                    BattleBridge* bridge = nullptr);
  bool fightProgress();  // one tick; false once the battle is over
  BattleResult run();    // all of them
  BattleResult result() const;
  Battle* battle() const { return battle_.get(); }

  // --- for the simulation
  BattlePrototype& prototype;
  const BattleVariables& variables;

  Ref<BattleCasting> Action(const BattleSpellInfo& spell, BattleUnit& unit, const BattlePolicy* policy);
  bool CheckCanAction(const BattleSpellInfo& spell, const BattleUnit& unit) const;
  double update(BattleUnit& unit, int attribute, double change, BattleEffect* effect = nullptr,
                BattleCasting* cast = nullptr, const BattleBuff* buff = nullptr, bool crit = false);
  void apply(BattleEffect& effect, BattleCasting& cast);
  void Kill(BattleUnit& unit);
  Ref<BattleUnit> newUnit() { return new BattleUnit(++rid_); }
  uint32_t navigate(const BattleCasting& cast, const BattleSpellInitiativeEffect& effect, uint32_t code) const;
  int nextHit() { return ++hit_; }

  // --- for tools that tell what would happen
  static int ranging(const BattleUnit& a, const BattleUnit& b);  // how far apart they stand
  BattleUnit* aim(const BattleUnit& caster) const;               // whom he would strike first

 private:
  void tick();
  void updateCasts();
  void takeTurn();
  void finish();
  Ref<BattleCasting> beginCast(const BattleSpellInfo& spell, BattleUnit& unit, const BattlePolicy* policy);

  bool hit(const BattleEffect& effect, const BattleCasting& cast);
  bool crit(const BattleEffect& effect, const BattleCasting& cast);
  bool block(const BattleEffect& effect);
  void fall(BattleUnit& unit, BattleUnit* killer);  // its hp are gone: it dies, or waits for its revival
  double strength(const BattleEffect& effect, const BattleCasting& cast);
  double critFactor(const BattleCasting& cast, const BattleUnit& target) const;
  void damage(BattleEffect& effect, BattleCasting& cast);
  double typeExtra(const BattleEffect& effect, const BattleCasting& cast, double damage);
  double changeEnergy(BattleUnit& unit, double change, BattleEffect& effect, BattleCasting& cast);
  void oneOfThree(BattleEffect& effect, BattleCasting& cast);
  void giveBuff(const BattleEffect& effect, const BattleCasting& cast);
  void call(const BattleEffect& effect, const BattleCasting& cast);

  BattleBridge silent_;
  std::unique_ptr<Battle> battle_;
  std::vector<Ref<BattleCasting>> updating_;
  std::vector<const BattleCasting*> running_;
  int rid_ = 999, hit_ = 0;
};

}  // namespace zaro
