/*
 * Holds the state of one fight: both teams, the units on the field, pending casts and those
 * waiting for revival. `initialize` checks the options and collects starting buffs on the units,
 * and `onbeforefight` applies them and casts the opening spells. The round hooks then run
 * repeating buffs and revivals, and `onafterfight` puts the teams back as they stood. Buff records
 * made here are held by pointer in the units, so they must keep their address for the whole fight.
 */
#include "sim/battle.h"

#include "base/log.h"
#include "base/text.h"
#include "sim/battle_engine.h"
#include "sim/rule_names.h"

namespace zaro {

using K = UnitKey;

// `algorithm` reads `given.urandom` before `options` moves `given` away. Members are initialized
// in the order of their declaration, so `algorithm` has to stay declared ahead of `options`.
Battle::Battle(BattleEngine& engine, Ref<BattleTeam> attacker, Ref<BattleTeam> defender, BattleOptions given,
               BattleBridge& bridge)
    : algorithm(given.urandom.empty() ? BattleAlthm::Urandom() : given.urandom, engine.log),
      engine(engine),
      options(std::move(given)),
      bridge(bridge),
      log(engine.log),
      rounds(*this),
      attacker_(std::move(attacker)),
      defender_(std::move(defender)) {
  for (int side : {SideAttacker, SideDefender}) {
    for (auto& unit : BattleTeam::Units(team(side).units)) {
      if (!unit) continue;
      unit->setValue(K::round, 0);
      // The side is set before `take`, which counts the living by it.
      unit->setValue(K::side, side);
      unit->buffs.clear();
      take(unit);
    }
  }
}

// Common to units of the starting teams and to later arrivals. Angels get a guid and join the war
// list as well, but they aren't counted among the living, so a side can be cleared while its angel
// is still there.
void Battle::take(const Ref<BattleUnit>& unit) {
  keep(unit);
  unit->battle = this;
  unit->setValue(K::guid, Counter());
  if (!unit->isAngel()) {
    unit->setLowestDamage();
    ++living(unit->side());
  }
  unit->additional.clear();
  war.join(*unit);
  unit->ResetPos();
}

// For a unit that arrives after `initialize`, which sets health and energy for the first ones. It
// starts with full health, at least `LOWEST_HP`, and its initial energy. An angel keeps the values
// it came with.
void Battle::addUnit(const Ref<BattleUnit>& unit) {
  unit->setValue(K::round, round());
  take(unit);
  if (unit->isAngel()) return;
  double hp = std::max(RoundX(unit->getValue(K::max_hp)), double(LOWEST_HP));
  unit->setValue(K::hp_limit, hp);
  unit->setValue(K::hp, hp);
  unit->setValue(K::energy, unit->getValue(K::initial_energy));
}

Battle::~Battle() {
  // Units live on with their team and their views.
  for (auto& unit : everyone_) {
    // A unit may have been taken over by another battle since, and that one's state must not be
    // touched. For the rest the buff lists are emptied, since `out_buffs` points to records this
    // battle owns.
    if (unit->battle != this) continue;
    unit->battle = nullptr;
    unit->buffs.clear();
    unit->init_buffs.clear();
    unit->out_buffs.clear();
    unit->unit_call.reset();
  }
}

std::string Battle::TeamsStatsString() const { return attacker_->StatsString() + defender_->StatsString(); }
std::string Battle::UrandomString() const { return "urandom=" + BattleLog::joined(algorithm.numbers()) + "\n"; }
std::string Battle::OpString() const { return "op=" + BattleLog::joined(reporter.Commands(), "") + "\n"; }
std::string Battle::String() const {
  return startTeamsString[0] + startTeamsString[1] + TeamsStatsString() + UrandomString() + OpString() +
         format("result=%d,score=%d,round=%d,ticks=%d\n", result, score, round(), ticks);
}

// Keeps the first reason and logs each one. It stops nothing by itself: the caller has to return,
// or `initialize` reports the failure at its end.
void Battle::fail(std::string reason) {
  if (log) log->line("%s", {reason});
  if (error.empty()) error = std::move(reason);
}

// --- the start

bool Battle::initialize() {
  attacker_->Truncate();
  defender_->Truncate();
  for (auto* unit : war.list) {
    // Unless its side keeps saved values, a unit starts with full health and its initial energy.
    if (!(unit->side() == SideAttacker ? options.attacker_save_hp : options.defender_save_hp)) {
      unit->setValue(K::hp, unit->getValue(K::max_hp));
      unit->setValue(K::energy, unit->getValue(K::initial_energy));
    }
    if (unit->isAngel()) {
      unit->setValue(K::hp_limit, 0);
      unit->setValue(K::hp, 0);
    } else {
      // Saved health may exceed the maximum, and the limit then follows it: 120 of 100 gives a
      // limit of 120. A hero who comes in with no health makes the whole start fail.
      double hp = unit->getValue(K::hp), limit = std::max(unit->getValue(K::max_hp), hp);
      unit->setValue(K::hp_limit, limit);
      if (hp <= 0 || limit <= 0) {
        if (log) {
          log->line(
              "unit=%.6f,hp=%.6f,hp_limt=%.6f,max_hp=%.6f,attacker_save_hp=%s,defender_save_hp=%s",
              {unit->guid(), hp, limit, unit->getValue(K::max_hp), options.attacker_save_hp, options.defender_save_hp});
        }
        fail("unit hp or hp_limit <=0");
        return false;
      }
    }
    if (unit->getValue(K::energy) > unit->getValue(K::max_energy))
      unit->setValue(K::energy, unit->getValue(K::max_energy));
    for (K key : {K::hp_limit, K::hp, K::energy}) unit->setValue(key, RoundX(unit->getValue(key)));
  }
  if (!BattleAlthm::valid(algorithm.numbers())) {
    fail("Invalid algorithm urandom size.");
    return false;
  }
  // Zero keeps the limit that is already set.
  if (options.max_tick) max_tick = options.max_tick;
  if (options.max_score) max_score = options.max_score;
  if (max_tick < 0 || max_tick + MAX_OVER_TICK_SIZE > 65535) {
    fail("max_tick is out of range");
    return false;
  }
  rounds.setCommands(options.commands);
  with_reporter = options.with_reporter && !options.commands.empty();
  global_mode = options.mode;
  // In manual mode only the attackers are marked for it. The defenders aren't touched here.
  if (global_mode == MODE_GLOBAL_MANUAL) {
    local_mode = MODE_LOCAL_MANUAL;
    for (auto& unit : attacker_->units)
      if (unit) unit->setValue(K::manual, 1);
  }
  // The order of these calls is the order in which `onbeforefight` applies the buffs to a unit:
  // base buffs, the side's own, then those of the angel tray and the hero trial.
  SetOutBuffs(options.attackerBaseBuffs, *attacker_);
  SetOutBuffs(options.defenderBaseBuffs, *defender_);
  SetOutBuffs(options.attackerBuffs, *attacker_);
  SetOutBuffs(options.defenderBuffs, *defender_);
  addAngelTrayBuff();
  addHeroTryBuff();
  return error.empty();
}

// Buffs described in full become records of this battle and go to `out_buffs`, while those named
// by entry are looked up in the prototypes and go to `init_buffs`. An empty position is skipped,
// and an unknown entry is only traced.
void Battle::SetOutBuffs(const std::vector<BattleOutBuff>& list, BattleTeam& team) {
  for (auto& record : list) {
    BattleUnit* unit = team.at(record.position);
    if (!unit) continue;
    for (auto& sent : record.buffs) {
      BattleBuffInfo& info = buffInfos_.emplace_back();
      info.level = info.initial_stack = info.max_stack = 1;
      info.duration = ToUint8(sent.duration);
      info.debuff = sent.debuff;
      info.control = sent.control;
      info.can_cleanup = sent.can_cleanup;
      info.live_by_giver = sent.live_by_giver;
      info.hit_correct = sent.hit_correct;
      info.Type = sent.type;
      info.displayid = sent.displayid;
      for (size_t i = 0; i < info.args.size() && i < sent.args.size(); ++i) info.args[i] = sent.args[i];
      // Written as a negation so that NaN is caught too, since every comparison with it is false.
      // The loop goes on, and `initialize` returns false in the end.
      if (std::any_of(info.args.begin(), info.args.end(), [](double arg) { return !(std::fabs(arg) <= 1e12); }))
        fail("a buff has impossible arguments");
      unit->out_buffs.push_back(&info);
    }
    for (int entry : record.static_buffs) {
      if (auto* info = engine.prototype.GetBuffInfo(entry)) unit->init_buffs.push_back(info);
      else trace("SetOutBuffs:buff not found(entry=%d)", entry);
    }
  }
}

// An attribute buff for the whole fight.
BattleBuffInfo& Battle::newBuffInfo(int attribute, double scale) {
  BattleBuffInfo& info = buffInfos_.emplace_back();
  info.level = info.initial_stack = info.max_stack = 1;
  info.duration = 99;
  info.Type = BattleBuffInfo::EFF_SHUXING;
  info.args[0] = attribute;
  info.args[1] = scale;
  return info;
}

void Battle::addAngelTrayBuff() {
  // Indexed like `angelTrayBuffs`. The first two places are fillers, because the loop below starts
  // at 2.
  static constexpr int kAttributes[] = {0, 0, UNIT_ATTR_POWERMAGIC, UNIT_ATTR_DEFENCE, UNIT_ATTR_MAGIC_DEFENCE};
  auto& list = options.angelTrayBuffs;
  // All heroes of a team share one record, and angels get none.
  auto give = [&](BattleTeam& team, int attribute, double scale) {
    BattleBuffInfo& info = newBuffInfo(attribute, Truncate(scale));
    for (auto& unit : team.units)
      if (unit && !unit->isAngel()) unit->out_buffs.push_back(&info);
  };
  for (size_t i = 2; i < 5 && i < list.size(); ++i) {
    if (list[i] == 0) continue;
    give(*attacker_, kAttributes[i], list[i]);
    // The enemy gets the same attributes at a rate. With values 50 and 20 at places 2 and 4 and a
    // rate of 0.5, the attackers get 50 and 20 and the defenders 25 and 10, before truncation.
    if (options.angelTrayBuffEnemyRate != 0) give(*defender_, kAttributes[i], list[i] * options.angelTrayBuffEnemyRate);
  }
}

void Battle::addHeroTryBuff() {
  // Without a filter nobody gets these buffs. With one, only attacking heroes of that vocation do,
  // each with a record of his own for every rate that isn't zero.
  if (!options.vocationFilter) return;
  auto& rates = options.heroTryInfo;
  for (auto& unit : attacker_->units) {
    if (!unit || unit->isAngel() || unit->getIntValue(K::vocation_id) != options.vocationFilter) continue;
    for (auto& [attribute, rate] :
         {std::pair(UNIT_ATTR_MAX_HP, rates.hp_rate), std::pair(UNIT_ATTR_POWERMAGIC, rates.atk_rate),
          std::pair(UNIT_ATTR_DEFENCEALL, rates.def_rate)}) {
      if (rate == 0) continue;
      BattleBuffInfo& info = newBuffInfo(attribute, rate);
      info.displayid = 440010;
      unit->out_buffs.push_back(&info);
    }
  }
}

void Battle::onbeforefight() {
  // Taken before any buff or spell can change who stands where. `onafterfight` restores the teams
  // from these copies, so this method must have run by then.
  beginUnits_[0] = attacker_->units;
  beginUnits_[1] = defender_->units;
  for (int side : {SideAttacker, SideDefender}) {
    for (auto& unit : BattleTeam::Units(team(side).units)) {
      if (!unit) continue;
      for (auto* info : unit->out_buffs) {
        for (double& arg : info->args) arg = Truncate(arg);
        // Records made for this battle have no entry from the prototypes, so each application
        // gives them a fresh number.
        info->entry = info->node = ++buff_counter_;
        unit->AddBuff(*info, *unit, nullptr);
      }
    }
  }
  // A second pass, so that both teams have all their `out_buffs` before the first of the
  // `init_buffs` is added.
  for (int side : {SideAttacker, SideDefender}) {
    for (auto& unit : BattleTeam::Units(team(side).units)) {
      if (unit)
        for (auto* info : unit->init_buffs) unit->AddBuff(*info, *unit, nullptr);
    }
  }

  static constexpr BattlePolicy policy{.flags = BattlePolicy::PolicyFlagParasitic};
  // Walks a copy, because an opening spell may change the list. A unit casts at most one: the
  // trigger with action is tried first, and the one without only if no such spell is found.
  for (auto* unit : std::vector<BattleUnit*>(war.list)) {
    for (int trigger : {SPELL_TRIGGER_BEFORE_FIGHT, SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION}) {
      auto found = std::find_if(unit->spells.begin(), unit->spells.end(),
                                [&](auto* spell) { return spell && spell->trigger == trigger; });
      if (found == unit->spells.end()) continue;
      unit->main_spell = *found;
      engine.Action(**found, *unit, &policy);
      break;
    }
  }
}

// --- the field

void Battle::enter(BattleUnit& unit) {
  team(unit.side()).units[size_t(unit.place())] = &unit;
  // Entering again only writes the place anew and never lists the unit twice.
  if (!has(unit)) units_.push_back(&unit);
  if (log)
    log->line("Group.join:unit=%s,call_type=%s,caller=%s", {unit.guid(), unit.GetCallType(), unit.GetCallerId()});
}

void Battle::exit(BattleUnit& unit) {
  // The place is emptied only if it still holds this unit, since another may have taken it in the
  // meantime.
  if (auto& place = team(unit.side()).units[size_t(unit.place())]; place == &unit) place = nullptr;
  std::erase(units_, &unit);
  if (log)
    log->line("Group.leave:unit=%s,call_type=%s,caller=%s", {unit.guid(), unit.GetCallType(), unit.GetCallerId()});
}

bool Battle::has(const BattleUnit& unit) const {
  return std::find(units_.begin(), units_.end(), &unit) != units_.end();
}

// A side that has nobody living but someone waiting for revival is not cleared yet.
bool Battle::IsCleared(int side) const {
  return (side == SideAttacker ? attackers : defenders) <= 0 &&
         std::none_of(ICU.begin(), ICU.end(), [&](auto& it) { return it.unit->side() == side; });
}

bool Battle::CheckDone() {
  // Once set, `done` stays set, even if a unit comes back afterwards.
  if (!done) done = IsCleared(SideAttacker) || IsCleared(SideDefender) || isTimeout();
  return done;
}

void Battle::showEnergy(BattleUnit& unit, double change) {
  if (change == 0) return;
  // Rounds halves upwards: 12.5 shows as "+13" and -12.5 as "-12".
  std::string number = std::to_string(int64_t(std::floor(change + 0.5)));
  bridge.showTextEffect(unit,
                        {.key = "all00020", .value = change > 0 ? "+" + number : number, .color = BattleText::Yellow});
}

// --- rounds

void Battle::AddBuff(const BattleBuffInfo& info, BattleUnit& holder) {
  delegates_.push_back({Counter(), &info, &holder, info.duration});
}

void Battle::onbeforeround() {
  // Walks a copy, so what is added while buffs are handed out has its first turn next round. The
  // original is found again by its guid to count it down.
  for (auto& delegate : std::vector<BattleDelegateBuff>(delegates_)) {
    auto& args = delegate.bi->args;
    // The first two arguments are the starting round and the period, and a period below 1 counts
    // as 1. Start 2 and period 3 fire in rounds 2, 5 and 8, as long as the duration lasts.
    double start = ToInt(args[0]), period = std::max(ToInt(args[1]), 1.0);
    if (start <= round() && std::fmod(round() - start, period) == 0) {
      std::vector<BattleUnit*> targets;
      if (!Select(ToUint32(args[2]), *delegate.provider, targets)) return fail("aim: range not support");
      for (auto* target : targets) {
        // From the fourth argument on come entries of buffs for every target. Zeros and unknown
        // entries are skipped.
        for (size_t i = 3; i < args.size(); ++i) {
          if (auto* info = ToUint32(args[i]) ? engine.prototype.GetBuffInfo(ToUint32(args[i])) : nullptr)
            target->AddBuff(*info, *delegate.provider, nullptr);
        }
      }
    }
    auto kept = std::find_if(delegates_.begin(), delegates_.end(), [&](auto& it) { return it.guid == delegate.guid; });
    // Counts each round, whether the buff fired or not. With a duration of 3 it goes after its
    // third turn.
    if (--kept->delay <= 0) delegates_.erase(kept);
  }
}

void Battle::revive(const BattleRevive& record) {
  BattleUnit& unit = *record.unit;
  unit.setValue(K::state, UnitStateIdle);
  unit.setValue(K::hp, record.hp);
  unit.setValue(K::energy, record.energy);
  if (!unit.unit_call) ++living(unit.side());  // whoever was called never counts
  if (log) log->line("del ICU delObj=%.6f,attackers=%.6f,defenders=%.6f", {unit.guid(), attackers, defenders});
  // Back in the war list before the view hears of it.
  war.join(unit);
  bridge.onRelive(unit);
}

void Battle::onafterround() {
  for (size_t i = 0; i < ICU.size();) {
    // A delay of 2 waits through this round's end and comes back at the next, while 1 or less
    // comes back now.
    if (ICU[i].delay > 1) {
      --ICU[i++].delay;
      continue;
    }
    // Copied because erasing destroys the entry. The index stays, as the next entry moves into its
    // place.
    BattleRevive record = ICU[i];
    ICU.erase(ICU.begin() + long(i));
    revive(record);
  }
  for (int side : {SideAttacker, SideDefender}) {
    if (auto* angel = team(side).at(ANGEL_PLACE))
      engine.update(*angel, UNIT_ATTR_ENERGY, engine.variables.angel_anger_add_perround);
  }
}

// The fight is over: whoever waited for its revival counts as living, and everybody is again who he was.
void Battle::onafterfight() {
  // The list is emptied first, so during these revivals nobody counts as waiting any more.
  for (auto& record : std::exchange(ICU, {})) revive(record);
  for (int side : {SideAttacker, SideDefender}) {
    for (auto& unit : BattleTeam::Units(team(side).units))
      if (unit) unit->RemoveAllBuffs();
  }
  // Goes by place and looks each one up anew, because removing a called unit may change the team
  // under the loop.
  for (int side : {SideAttacker, SideDefender}) {
    for (int place = 0; place < TEAM_MAX_UNIT_SIZE; ++place)
      if (auto* unit = team(side).at(place)) unit->RemoveCalleeSelf();
  }
  // Works on the teams as the fight left them, before the starting places are restored below.
  attacker_->RecoverHpEnergy(bridge, options.hideRecover);
  defender_->RecoverHpEnergy(bridge, options.hideRecover);
  attacker_->units = beginUnits_[0];
  defender_->units = beginUnits_[1];
}

// --- casts

BattleCasting* Battle::getCast(int guid) const {
  if (guid == 0) return nullptr;
  for (auto& cast : pending)
    if (cast->guid == guid) return cast.get();
  return nullptr;
}

void Battle::addCast(const Ref<BattleCasting>& cast) {
  // The view hears of the cast before it is among the pending ones, so `getCast` doesn't find it
  // at that moment.
  bridge.onStartCast(*cast);
  pending.push_back(cast);
}

void Battle::removeCast(BattleCasting& cast) {
  std::erase(pending, &cast);
  cast.setValue(CastKey::remove_flag, 1);
}

// Hits that choose anew for each repetition don't fly at the dead.
void Battle::ResetEffectTarget() {
  for (auto& cast : pending) {
    for (auto& hit : cast->hits()) {
      // Only volleys still on their way to a dead target are considered.
      if (!hit.pending || hit.sie->Type != EFFECT_VOLLEY || !hit.target->died(false)) continue;
      if (!ToBool(cast->context->getSieField(*hit.sie, SIE_ARGS, 12))) continue;
      // The substitute comes from the dead target's side and is also added to the cast's targets.
      // If there is none, the hit keeps its old target.
      if (auto* other = backupTargetRelative(hit.target->side(), cast->context->place())) {
        hit.target = other;
        cast->AddTarget(*other);
      }
    }
  }
}

void Battle::RemoveInvalidCallee() {
  for (int side : {SideAttacker, SideDefender}) {
    for (int place = 0; place < TEAM_MAX_UNIT_SIZE; ++place) {
      BattleUnit* unit = team(side).at(place);
      // A called unit whose time is up stays while it is casting, and a later call removes it once
      // the cast is over.
      if (unit && unit->unit_call && unit->unit_call->delay <= 0 && unit->getValue(K::cur_casting) == 0)
        unit->RemoveCalleeSelf();
    }
  }
}

}  // namespace zaro
