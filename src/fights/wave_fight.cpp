/*
 * Runs a fight of several waves on one engine. begin() prepares the current wave and hands it
 * over, the caller plays it to its end, and next() puts up the following enemies while the
 * attackers' team stays. runFight does this loop without a display and sums up the result. Beside
 * the teams there are full lists by place, from which damage and the fallen are counted.
 */
#include "fights/wave_fight.h"

#include "base/log.h"
#include "base/text.h"

namespace zaro {

// The members are built in the order of their declaration, and that order matters: makeTeam needs
// `engine` and writes `missing_`, makeDefenders reads `fight` and `wave_`, and the full lists copy
// teams that must already exist.
FightRun::FightRun(BattlePrototype& prototype, WaveFight given)
    : engine(prototype),
      fight(std::move(given)),
      attackers_(makeTeam(fight.attackers, SideAttacker, fight.attackerName, fight.attackerLevel)),
      defenders_(makeDefenders()),
      fullAttackers_(attackers_->units),
      fullDefenders_(defenders_->units) {}

Ref<BattleTeam> FightRun::makeTeam(const Fighters& fighters, int side, const std::string& name, int level) {
  Ref<BattleTeam> team = new BattleTeam(name, level);
  for (auto& fighter : fighters) {
    // The constructor can't return an error, so it is kept here and begin() refuses the fight with
    // it.
    if (auto unit = engine.newUnit(fighter, side)) team->add(unit);
    else missing_ = format("the fighter %d of type %d can't be made", fighter.refer, fighter.type);
  }
  return team;
}

Ref<BattleTeam> FightRun::makeDefenders() {
  // An empty team lets the constructor finish; begin() then reports that there is nobody to fight.
  if (fight.waves.empty()) return new BattleTeam();
  const FightWave& wave = fight.waves[size_t(wave_ - 1)];
  return makeTeam(wave.fighters, SideDefender, wave.name, wave.level);
}

Ref<BattleUnit> FightRun::makeGuest(const FightGuest& guest) {
  Ref<BattleUnit> unit = engine.newUnit(guest.fighter, guest.side);
  if (!unit) return nullptr;
  unit->isTemp = true;
  // A guest starts with his initial energy and full hp, whatever wave he joins.
  unit->setValue(UnitKey::energy, unit->getValue(UnitKey::initial_energy));
  unit->setValue(UnitKey::hp, unit->getValue(UnitKey::max_hp));
  return unit;
}

Ref<BattleUnit> FightRun::join(const FightGuest& guest) {
  bool attacks = guest.side == SideAttacker, angel = isAngelFighter(guest.fighter.type);
  BattleTeam& team = attacks ? *attackers_ : *defenders_;
  FightGuest placed = guest;
  int& place = placed.fighter.position;
  if (angel) place = ANGEL_PLACE;
  // Goes round the six places: from 5, with 5 and 6 taken, to 6 and then 1. After six steps it is
  // back at the start and the side is full. Angels skip the search, having a place of their own.
  for (int tries = 0; !angel && team.at(place); ++tries) {
    if (tries == 6) {
      logError("a story wants one more fighter on a full side");
      return nullptr;
    }
    place = place % 6 + 1;
  }
  // Made only now, since `placed` carries the place that was found. He then goes into the full
  // list as well as the team, or his damage and his fall would be missing from the result.
  Ref<BattleUnit> unit = makeGuest(placed);
  if (!unit) return nullptr;
  (attacks ? fullAttackers_ : fullDefenders_)[size_t(place)] = unit;
  team.add(unit);
  return unit;
}

std::string FightRun::begin(BattleBridge* bridge) {
  if (fight.waves.empty()) return "there is nobody to fight";
  if (!missing_.empty()) return missing_;
  size_t index = size_t(wave_ - 1);
  const FightWave& enemies = fight.waves[index];
  // Guests join before `strengthen` runs, so those on the defenders' side grow with their wave.
  // One who finds no place is left out and the wave goes on.
  for (auto& guest : enemies.guests) join(guest);
  // A copy, so that what is set for one wave doesn't reach the next.
  BattleOptions options = fight.options;
  // What they regain at the end is shown where it counts: in the next wave, or in a later fight.
  options.hideRecover = options.hideRecover || (isLastWave() && !options.lastRecover && !options.attacker_save_hp);
  // A wave with recorded commands is played from them in manual mode; waves beyond the record keep
  // the mode of the options.
  if (index < fight.commands.size()) {
    options.with_reporter = true;
    options.mode = MODE_GLOBAL_MANUAL;
    options.commands = fight.commands[index];
  }
  if (wave_ > 1) {
    options.attacker_save_hp = true;
    // Unless the caller set a limit, the last wave's score is the most this one can give: after 2
    // stars no more than 2.
    if (!fight.options.max_score) options.max_score = lastScore_;
  }
  options.attacker_save_hp = options.attacker_save_hp || !fight.attackerDeltas.empty();
  options.defender_save_hp = options.defender_save_hp || !enemies.deltas.empty();
  if (!enemies.buffs.empty()) options.defenderBuffs = enemies.buffs;
  // Before the deltas, so that these are applied to defenders who already have their final max_hp.
  if (fight.strengthen) fight.strengthen(*defenders_);
  attackers_->SetInitialHpEnergyByDelta(fight.attackerDeltas);
  defenders_->SetInitialHpEnergyByDelta(enemies.deltas);
  return engine.fight(attackers_, defenders_, std::move(options), bridge);
}

bool FightRun::next() {
  BattleResult end = engine.result();
  if (!end.attackerWin || !end.error.empty() || isLastWave()) return false;
  // Kept for begin(), which makes it the next wave's limit.
  lastScore_ = end.score;
  ++wave_;
  defenders_ = makeDefenders();
  fullDefenders_ = defenders_->units;
  return true;
}

WaveFightResult runFight(BattlePrototype& prototype, const WaveFight& fight) {
  FightRun run(prototype, fight);
  WaveFightResult result;
  do {
    result.wave = run.wave();
    result.error = run.begin();
    if (!result.error.empty()) return {.wave = result.wave, .error = result.error};
    BattleResult end = run.engine.run();
    if (!end.replayError.empty()) {
      trace("a record isn't one of the fight that it came with: %s", end.replayError.c_str());
      // Returns a fresh result, so that ticks, stars and rounds of earlier waves are dropped.
      return {.wave = result.wave, .wrongRecord = true};
    }
    result.win = end.attackerWin && end.error.empty();
    // Overwritten by each wave, while ticks and rounds add up; a lost last wave therefore leaves 0
    // stars.
    result.star = result.win ? end.score : 0;
    result.error = end.error;
    result.ticks += end.ticks;
    result.rounds += end.round;
  } while (run.next());
  // Uses the full list, because attackers() holds only those still standing and the damage of the
  // fallen counts too.
  for (auto& unit : run.fullAttackers())
    if (unit) result.damage += unit->getIntValue(UnitKey::out_damage);
  auto fallen = [](const BattleTeam::Units& units) {
    std::vector<bool> places;
    // Empty places give false, so that the index stays the place.
    for (auto& unit : units) places.push_back(unit && unit->died(true));
    return places;
  };
  result.fallenAttackers = fallen(run.fullAttackers());
  result.fallenDefenders = fallen(run.fullDefenders());
  return result;
}

}  // namespace zaro
