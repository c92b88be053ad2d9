/*
 * Starts a battle between two teams, advances it one tick per call and settles who won. fight()
 * checks both teams, runs the opening hooks and only then stores the battle. fightProgress() calls
 * tick(), which moves the pending casts on and then lets at most one unit act. A turn passes
 * CheckCanAction, then Action and beginCast, which puts the new cast into the battle's pending
 * list for updateCasts() to advance in later ticks. Casts, random numbers and records all live in
 * the Battle, so changing the order of steps changes the fight.
 */
#include "sim/battle_engine.h"

#include "base/log.h"

namespace zaro {

using K = UnitKey;

// --- the fight

Ref<BattleUnit> BattleEngine::newUnit(const ServerFightUnit& fighter, int side) {
  // Takes the next id, from 1000 upwards; a fighter whose init fails still uses one up.
  Ref<BattleUnit> unit = newUnit();
  if (!unit->init(fighter, prototype)) return nullptr;
  unit->setValue(K::side, side);
  return unit;
}

std::string BattleEngine::fight(Ref<BattleTeam> attackers, Ref<BattleTeam> defenders, BattleOptions options,
                                BattleBridge* bridge) {
  // Dropped first, so that after a failed start result() says there is no battle and
  // fightProgress() returns false.
  battle_ = nullptr;
  if (!attackers || !defenders || attackers == defenders) return "missing attacker or defender";
  attackers->Reset();
  defenders->Reset();
  if (std::string why = attackers->validate(); !why.empty()) return "attacker not validate: " + why;
  if (std::string why = defenders->validate(); !why.empty()) return "defender not validate: " + why;
  auto battle = std::make_unique<Battle>(*this, attackers, defenders, std::move(options), bridge ? *bridge : silent_);
  if (!battle->initialize()) return "battle init fail: " + battle->error;
  if (log || battle->options.startTexts) {
    battle->startTeamsString = {attackers->String(), defenders->String()};
    if (log) {
      for (auto& text : battle->startTeamsString) log->line("%s", {text});
      log->line("urandom=[%s]", {BattleLog::joined(battle->algorithm.numbers())});
    }
  }
  battle->onbeforefight();
  battle->onbeforeround();
  if (!battle->error.empty()) return battle->error;
  battle_ = std::move(battle);
  return "";
}

bool BattleEngine::fightProgress() {
  if (!battle_ || battle_->truelyDone) return false;
  tick();
  if (battle_->error.empty()) return !battle_->truelyDone;
  // An error raised during play ends the battle here without finish(), so no score is set. tick()
  // doesn't count on after an error, so doneTicks is the tick that failed.
  battle_->done = battle_->truelyDone = true;
  battle_->doneTicks = battle_->ticks;
  return false;
}

BattleResult BattleEngine::run() {
  while (fightProgress()) {
  }
  return result();
}

BattleResult BattleEngine::result() const {
  if (!battle_) return {.error = "there is no battle"};
  auto& it = *battle_;
  return {it.IsAttackerWin(),     it.score, it.doneTicks,  it.round(), it.reporter.Commands(),
          it.algorithm.numbers(), it.error, it.replayError};
}

void BattleEngine::tick() {
  Battle& battle = *battle_;
  if (log) {
    log->line("=======tick=%.6f,round=%.6f,rand_index=%.6f===========",
              {battle.ticks, battle.round(), battle.algorithm.curRandom() - 1});
  }
  battle.CheckDone();
  // Once the battle is done, pending casts may still play out, but at most until
  // MAX_OVER_TICK_SIZE ticks past max_tick; a cast that never ends can't hold the battle open.
  if (battle.done && (battle.pending.empty() || battle.ticks - battle.max_tick >= MAX_OVER_TICK_SIZE)) return finish();

  // Drawn in each tick that goes on, needed or not: leaving one out would shift the random numbers
  // of all that follows.
  battle.randNum = int(battle.algorithm.Intn(BattleAlthm::SCALE));
  int mode = battle.rounds.currentLocalMode();
  if (mode != battle.local_mode) {
    battle.local_mode = mode;
    battle.reporter.AddActionOfLocalMode(mode, battle.ticks);
  }
  // Runs before takeTurn(), so a cast begun there is first advanced in the next tick.
  if (battle.ticks > 0) updateCasts();
  if (!battle.done && battle.error.empty()) takeTurn();
  if (battle.error.empty()) ++battle.ticks;
}

// Casts go on, unless a spell that a player cast by hand has the stage: then only those of its side do.
void BattleEngine::updateCasts() {
  Battle& battle = *battle_;
  // 0 means that nobody has the stage. If both sides have such a cast, the later one in pending
  // wins.
  int priority = 0;
  for (auto& cast : battle.pending) {
    if (cast->si->Type != SPELL_TYPE_INITIATIVE || cast->state() < UnitStateSprint || cast->state() > UnitStateBAR ||
        !cast->context->getValue(K::manual) || battle.local_mode != MODE_LOCAL_MANUAL)
      continue;
    if (priority && log) log->line("priority: %.6f > %.6f", {cast->context->side(), priority});
    priority = cast->context->side();
  }
  auto hasStage = [&](const BattleCasting& cast) {
    return cast.si->Type == SPELL_TYPE_INITIATIVE && cast.context->side() == priority;
  };

  // Works on a copy, so casts added or removed meanwhile don't upset the loop; an added one waits
  // for the next tick. running_ holds bare pointers, which the Refs in updating_ keep valid.
  updating_ = battle.pending;
  running_.clear();
  for (auto& cast : updating_) {
    if (priority && !hasStage(*cast)) {
      cast->onPause();
      continue;
    }
    cast->Update();
    if (!battle.error.empty()) return;
    // The other casts are still updated when this marks the battle done, but tick() then gives no
    // turn.
    battle.CheckDone();
    running_.push_back(cast.get());
  }
  battle.bridge.onPauseStateChange(running_, priority);
  battle.RemoveInvalidCallee();
  for (auto* unit : battle.units()) {
    auto* cast = priority ? battle.getCast(int(unit->getValue(K::cur_casting))) : nullptr;
    unit->setValue(K::pauseState, priority && !(cast && hasStage(*cast)));
  }
}

void BattleEngine::takeTurn() {
  Battle& battle = *battle_;
  if (log)
    for (auto& record : battle.ICU) log->line("wait revive.unit=%.6f", {record.unit->guid()});
  auto [unit, spell] = battle.rounds.Current();
  if (!unit) {
    // With nobody left to act the round ends, and opening the next takes up this tick: its first
    // turn comes a tick later at the earliest.
    battle.onafterround();
    if (log) log->line("+++++++ New round start +++++++");
    ++battle.rounds.round;
    return battle.onbeforeround();
  }
  if (log) {
    log->line("current: unit=%.6f, si=%.6f,si.Type=%.6f,trigger=%.6f,unit.round=%.6f",
              {unit->guid(), spell->entry, spell->Type, spell->trigger, unit->getValue(K::round)});
  }
  if (!CheckCanAction(*spell, *unit)) return;
  auto cast = Action(*spell, *unit, nullptr);
  // Other spells use up the unit's round even when no cast came of them, for instance after a
  // failed chance. An initiative spell is paid for and recorded only when its cast stands.
  if (spell->Type != SPELL_TYPE_INITIATIVE) {
    unit->setValue(K::round, battle.round());
    unit->onafterround();
  } else if (cast) {
    update(*unit, UNIT_ATTR_ENERGY, -spell->energy);
  } else {
    return;
  }
  battle.reporter.AddAction(battle.ticks, *spell, *unit);
}

void BattleEngine::finish() {
  Battle& battle = *battle_;
  BattleTeam &attackers = battle.team(SideAttacker), &defenders = battle.team(SideDefender);
  battle.truelyDone = true;
  battle.doneTicks = battle.ticks;
  battle.onafterfight();
  if (log)
    for (auto* team : {&attackers, &defenders}) team->dump(*log);

  // When both sides have fallen the defenders win, unless the flag gives it to the attackers.
  // Defenders still standing win whatever the flag says, even against attackers who stand too.
  bool bothMayFall = battle.options.flag & FIGHT_FLAG_ATTACKER_WIN_WHEN_ALL_DIED;
  bool defended = battle.defenders > 0 || (!bothMayFall && battle.attackers <= 0);
  battle.result = defended ? ResultDefenderWin : ResultAttackerWin;
  // The winner's dead lower the score, but not below 1: with a max_score of 3, one death gives 2
  // and five give 1.
  battle.score = std::max(battle.max_score - (defended ? defenders : attackers).DeadCount(), 1);
  if (log) {
    log->line(defended ? "defender win %d" : "attacker win %d", {battle.score});
    log->line("battle=%d", {battle.ticks});
    log->line("round=%d", {battle.round()});
    log->line("result,score=%s,%s", {battle.result, battle.score});
    log->line("%s", {attackers.StatsString()});
    log->line("%s", {defenders.StatsString()});
    log->line("op=[%s]", {BattleLog::joined(battle.reporter.Commands())});
    log->line("urandom=[%s]", {BattleLog::joined(battle.algorithm.numbers())});
  }
  battle.bridge.onPauseStateChange({}, 0);
  // Walks a copy, so the loop stays valid if removing buffs changes the battle's list.
  for (auto* unit : std::vector<BattleUnit*>(battle.units())) {
    unit->setValue(K::pauseState, 0);
    unit->RemoveAllBuffs();
  }
  // Comes last, since the score and the log above still need the dead.
  attackers.leaveDeadUnit();
}

// --- actions

bool BattleEngine::CheckCanAction(const BattleSpellInfo& spell, const BattleUnit& unit) const {
  Battle& battle = *battle_;
  bool initiative = spell.Type == SPELL_TYPE_INITIATIVE;
  // The player's choice in manual mode waits for nothing, not even when the unit is itself a
  // target.
  if (initiative && unit.getValue(K::manual) && battle.local_mode == MODE_LOCAL_MANUAL) return true;
  auto wait = [&](const char* why) {
    if (log) log->line("CheckCanAction:%s:unit=%.6f,si=%.6f,si.type=%.6f", {why, unit.guid(), spell.entry, spell.Type});
    return false;
  };
  for (auto& cast : battle.pending) {
    int state = cast->state();
    bool starting = state == UnitStateSprint || state == UnitStateBAR, acting = starting || state == UnitStateCast;
    if (acting && std::find(cast->targets.begin(), cast->targets.end(), &unit) != cast->targets.end())
      return wait("attacked");
    if (cast->context == &unit && (acting || state == UnitStateAAR)) return wait("wait self casting");
    if (initiative) {
      // Once the other initiative cast has reached UnitStateCast, it holds this one up only if the
      // unit is its caster or target.
      if (cast->si->Type == SPELL_TYPE_INITIATIVE && starting) return wait("wait for other initiative spell casting");
    } else {
      // The other side's casts block in whatever state they are, those of the own side only while
      // acting. An ally's cast in UnitStateAAR lets this spell begin; an enemy's in the same state
      // makes it wait.
      if (cast->context->side() != unit.side()) return wait("wait for other side casting ");
      if (acting) return wait("wait for other casting ");
    }
  }
  return true;
}

Ref<BattleCasting> BattleEngine::Action(const BattleSpellInfo& spell, BattleUnit& unit, const BattlePolicy* policy) {
  auto cast = beginCast(spell, unit, policy);
  if (cast && cast->isRoundSpell()) unit.onfire();
  return cast;
}

Ref<BattleCasting> BattleEngine::beginCast(const BattleSpellInfo& spell, BattleUnit& unit, const BattlePolicy* policy) {
  // Not battle_, which is still null while fight() runs the opening hooks.
  Battle& battle = *unit.battle;
  // No policy means the unit's own turn, as takeTurn() passes null.
  bool ownTurn = !policy || policy->round_spell;
  if (unit.IsControlled(&spell)) {
    if (log) log->line("controled:unit=%.6f,spell=%.6f", {unit.guid(), spell.entry});
    return nullptr;
  }
  double chance = unit.getSiField(spell, SI_CHANCE);
  if (chance < 1 && !battle.algorithm.Happen(chance)) {
    if (log) log->line("spell not occur:unit=%.6f,spell=%.6f,chance=%.6f", {unit.guid(), spell.entry, chance});
    auto* strike = unit.getNormalAttackSkill();
    // The strike goes through Action() as a cast of its own; the caller still gets null, because
    // the spell it asked for didn't happen.
    if (spell.Type == SPELL_TYPE_AUX && spell.trigger == SPELL_TRIGGER_ROUND && ownTurn && strike) {
      Action(*strike, unit, nullptr);
      if (log) log->line("strike launched");
    }
    return nullptr;
  }
  if (unit.TriggerReplace(spell, policy)) return nullptr;

  // Declared outside the block, since policy may point to it until the cast is built.
  BattlePolicy confusion;
  if (auto* confused = ownTurn ? unit.IsConfused() : nullptr) {
    constexpr double kAnyOfOwnSide = 2190;  // a target code
    std::vector<BattleUnit*> chosen;
    battle.Select(kAnyOfOwnSide, unit, chosen);
    // The selection may begin with the unit itself, which doesn't count. Then the backup target is
    // tried, and without one the spell lapses. The confusion policy replaces the one passed in.
    BattleUnit* ally = chosen.empty() || chosen[0] == &unit ? nullptr : chosen[0];
    if (!ally) ally = battle.backupTargetRelative(unit.side(), unit.place(), &unit);
    if (!ally) return nullptr;
    confusion = {ally, confused->bi->args[0], 0, true, BattlePolicy::PolicyFlagConfusion};
    policy = &confusion;
  }

  Ref<BattleCasting> cast = new BattleCasting(battle, spell, unit, policy);
  // A riding cast is handed back without start() and without a place in pending.
  if (cast->isRiding()) return cast;
  cast->start();
  // Without targets nothing enters pending, and the null spares an initiative spell its energy in
  // takeTurn().
  if (cast->targets.empty()) {
    if (log) log->line("casting.targets not found: unit=%.6f, spell=%.6f", {unit.guid(), spell.entry});
    return nullptr;
  }
  battle.addCast(cast);
  if (log) {
    log->line(
        "cast: unit=%.6f, spell=%.6f,delay=%.6f,type=%.6f,cast_style=%.6f,speed=%.6f,bar=%.6f,aar=%.6f,trigger=%.6f,"
        "type=%.6f,chance=%.6f,frequency=%.6f",
        {unit.guid(), spell.entry, cast->delay, spell.Type, spell.cast_style, spell.speed, spell.bar, spell.aar,
         spell.trigger, spell.Type, spell.chance, spell.frequency});
  }
  return cast;
}

// A buff may aim one effect of a spell elsewhere.
uint32_t BattleEngine::navigate(const BattleCasting& cast, const BattleSpellInitiativeEffect& effect,
                                uint32_t code) const {
  // The first matching buff decides. If args[5] is the spell's node, args[2] is 1 and args[1] is
  // 2190, effect 1 goes to code 2190 while effect 0 keeps its own.
  for (auto* buff : cast.context->buffs) {
    auto& args = buff->bi->args;
    if (buff->bi->Type == BattleBuffInfo::EFF_CHANGE_SPELL_TARGET && ToUint32(args[5]) == uint32_t(cast.si->node) &&
        ToInt(args[2]) == effect.index)
      return ToUint32(args[1]);
  }
  return code;
}

}  // namespace zaro
