// The state of one battle between two teams.
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "sim/battle_althm.h"
#include "sim/battle_bridge.h"
#include "sim/battle_casting.h"
#include "sim/battle_log.h"
#include "sim/battle_options.h"
#include "sim/battle_round.h"
#include "sim/battle_team.h"

namespace zaro {

class BattleEngine;

// A dead unit that comes back.
struct BattleRevive {
  BattleUnit* unit;
  double hp, energy;
  int delay;  // ends of rounds to wait
};

class Battle {
 public:
  Battle(BattleEngine& engine, Ref<BattleTeam> attacker, Ref<BattleTeam> defender, BattleOptions options,
         BattleBridge& bridge);
  ~Battle();
  Battle(const Battle&) = delete;

  // --- for everybody, between ticks
  bool done = false;        // decided; casts under way still finish
  bool truelyDone = false;  // over: result and score stand
  int result = ResultDefenderWin, score = 0;
  int ticks = 0, doneTicks = 0;
  int max_tick = MAX_TICK_SIZE, max_score = MAX_SCORE;
  int local_mode = MODE_LOCAL_AUTO;
  BattleReporter reporter;
  BattleAlthm algorithm;
  std::string error;                            // why the battle failed, if it did
  std::string replayError;                      // why a replay left its record, if it did
  std::array<std::string, 2> startTeamsString;  // BattleTeam::String() of both sides, if the options ask for it

  int round() const { return rounds.round; }
  bool IsAttackerWin() const { return result == ResultAttackerWin; }
  bool isTimeout() const { return ticks >= max_tick; }
  bool IsCleared(int side) const;
  BattleTeam& team(int side) { return side == SideAttacker ? *attacker_ : *defender_; }
  const std::vector<BattleUnit*>& units() const { return units_; }  // all that stand on the field
  bool has(const BattleUnit& unit) const;  // whether it stands there: neither fallen nor replaced by another form
  BattleCasting* getCast(int guid) const;

  // The player's wishes; the next tick looks at them.
  void manualSi(const BattleUnit& unit, const BattleSpellInfo& spell) { rounds.manualSi(unit, spell); }
  bool hasManualSi(const BattleUnit& unit) const { return rounds.hasManualSi(unit); }
  void changeAuto(bool isAuto) { rounds.changeAuto(isAuto); }

  // --- for tools
  void addUnit(const Ref<BattleUnit>& unit);  // joins the running fight, at its own side and place
  std::string TeamsStatsString() const;
  std::string UrandomString() const;
  std::string OpString() const;
  std::string String() const;  // all of it: teams at the start, what they did, numbers, decisions and the end

  // --- for the simulation
  BattleEngine& engine;
  BattleOptions options;
  BattleBridge& bridge;
  BattleLog* log;
  BattleGroup war;
  BattleRound rounds;
  bool with_reporter = false;
  int global_mode = MODE_GLOBAL_AUTO;
  int attackers = 0, defenders = 0;  // living heroes
  int randNum = 0;                   // of this tick
  std::vector<Ref<BattleCasting>> pending;
  std::vector<BattleRevive> ICU;

  bool initialize();
  void fail(std::string reason);
  int Counter() { return ++counter_; }
  int& living(int side) { return side == SideAttacker ? attackers : defenders; }

  void keep(Ref<BattleUnit> unit) { everyone_.push_back(std::move(unit)); }
  void enter(BattleUnit& unit);  // takes its place in its team and on the field
  void exit(BattleUnit& unit);
  BattleBuff* newBuff() { return &buffs_.emplace_back(); }

  void onbeforefight();
  void onbeforeround();
  void onafterround();
  void onafterfight();
  bool CheckDone();
  void AddBuff(const BattleBuffInfo& info, BattleUnit& holder);
  void addCast(const Ref<BattleCasting>& cast);
  void removeCast(BattleCasting& cast);
  void showEnergy(BattleUnit& unit, double change);  // nothing for 0
  void ResetEffectTarget();
  void RemoveInvalidCallee();

  // Whom a target code reaches, in the order of the hits. False for a code that no rule knows.
  bool Select(double code, const BattleUnit& unit, std::vector<BattleUnit*>& chosen);
  BattleUnit* backupTargetRelative(int side, int place, const BattleUnit* skip = nullptr);

 private:
  void take(const Ref<BattleUnit>& unit);
  void SetOutBuffs(const std::vector<BattleOutBuff>& list, BattleTeam& team);
  void addAngelTrayBuff();
  void addHeroTryBuff();
  BattleBuffInfo& newBuffInfo(int attribute, double scale);
  void revive(const BattleRevive& record);
  bool aim(int range, int side, const BattleUnit& unit, std::vector<BattleUnit*>& chosen);

  Ref<BattleTeam> attacker_, defender_;
  BattleTeam::Units beginUnits_[2];
  std::vector<BattleUnit*> units_;
  std::vector<Ref<BattleUnit>> everyone_;  // also those that have left
  std::deque<BattleBuff> buffs_;
  std::deque<BattleBuffInfo> buffInfos_;  // that this fight brought with it
  std::vector<BattleDelegateBuff> delegates_;
  int counter_ = 0;
  int64_t buff_counter_ = 4294901760;
};

}  // namespace zaro
