// A whole fight: wave after wave, the attackers with what they have left. The client's battle scene shows one, a server
// runs the same again to see whether a result can be right.
//
//   WaveFightResult result = runFight(prototype, fight);                 // to its end, without a display
//
//   FightRun run(prototype, fight);                                      // shown
//   do { run.begin(&bridge); while (run.engine.fightProgress()) ...; } while (run.next());
#pragma once
#include <functional>

#include "fights/fighters.h"
#include "sim/battle_engine.h"

namespace zaro {

// Somebody whom a stage's story brings: he takes the place that he names, or the next free one.
struct FightGuest {
  ServerFightUnit fighter;
  int side = SideAttacker;
};

struct FightWave {
  FightWave(Fighters fighters = {}) : fighters(std::move(fighters)) {}
  Fighters fighters;
  std::vector<BattleOutBuff> buffs;
  std::vector<BattleDeltas> deltas;  // what earlier attacks have left of them
  std::vector<FightGuest> guests;    // who joins one of the sides before it begins
  std::string name;                  // both for the battle's log only
  int level = 0;
};

struct WaveFight {
  Fighters attackers;
  std::string attackerName;  // both for the battle's log only
  int attackerLevel = 0;
  std::vector<BattleDeltas> attackerDeltas;
  std::vector<FightWave> waves;
  BattleOptions options;                        // of every wave: numbers, buffs, limits
  std::vector<std::vector<uint32_t>> commands;  // what the player did in each wave; none: they fight by themselves
  std::function<void(BattleTeam& defenders)> strengthen;  // changes each wave before it is fought

  void setWaves(const std::vector<Fighters>& fighters) { waves.assign(fighters.begin(), fighters.end()); }
};

struct WaveFightResult {
  bool win = false;
  int star = 0;                                        // of the last wave; no wave gives more than the one before
  int wave = 0;                                        // where it ended, from 1
  int ticks = 0, rounds = 0;                           // of all waves
  int64_t damage = 0;                                  // that the attackers did
  std::vector<bool> fallenAttackers, fallenDefenders;  // by place, of the last wave
  bool wrongRecord = false;  // what the player is said to have done can't be done in this fight: nothing of it counts
  std::string error;
};

// A fight under way.
class FightRun {
 public:
  FightRun(BattlePrototype& prototype, WaveFight fight);

  BattleEngine engine;
  const WaveFight fight;

  int wave() const { return wave_; }  // from 1
  bool isLastWave() const { return wave_ >= int(fight.waves.size()); }
  BattleTeam& attackers() { return *attackers_; }                            // who still stands
  BattleTeam& defenders() { return *defenders_; }                            // of this wave
  const BattleTeam::Units& fullAttackers() const { return fullAttackers_; }  // all who took part, by place
  const BattleTeam::Units& fullDefenders() const { return fullDefenders_; }  // of this wave
  Ref<BattleUnit> makeGuest(const FightGuest& guest);  // who isn't in the fight yet; null when he can't be made
  Ref<BattleUnit> join(const FightGuest& guest);       // between two waves; null when there is no place either

  // Starts this wave: engine.fightProgress() plays it. Returns why it can't be fought, or "".
  std::string begin(BattleBridge* bridge = nullptr);
  // After a wave that was won: its enemies make room for the next. False when there is none.
  bool next();

 private:
  Ref<BattleTeam> makeTeam(const Fighters& fighters, int side, const std::string& name, int level);
  Ref<BattleTeam> makeDefenders();

  int wave_ = 1, lastScore_ = 0;
  std::string missing_;  // a fighter who can't be made: without him it would be another fight
  Ref<BattleTeam> attackers_, defenders_;
  BattleTeam::Units fullAttackers_, fullDefenders_;
};

WaveFightResult runFight(BattlePrototype& prototype, const WaveFight& fight);

}  // namespace zaro
