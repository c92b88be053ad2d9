#include "sim/battle_casting.h"

#include "base/log.h"
#include "sim/battle_engine.h"
#include "sim/rule_names.h"

namespace zaro {

using K = UnitKey;
using C = CastKey;

// More repetitions than any spell has: only a spoiled record asks for them.
static constexpr int kMaxRepetitions = 99;

double BattleEffect::getRate() const {
  if (hideTime() <= 0 && showTime() <= 0) return 1;
  double time = delayToTime(progress);
  if (time < hideTime()) return 0;
  return showTime() <= 0 ? 1 : (time - hideTime()) / showTime();
}

// --- making

BattleCasting::BattleCasting(Battle& battle, const BattleSpellInfo& si, BattleUnit& caster, const BattlePolicy* policy)
    : guid(battle.Counter()), context(&caster), si(&si), battle_(battle) {
  if (policy) {
    this->policy = *policy;
    mark = policy->target;
  }
  if (battle.log)
    battle.log->line("NewCasting:newCasting:unit=%.6f,si=%.6f,si.trigger=%.6f", {caster.guid(), si.entry, si.trigger});
}

bool BattleCasting::isRiding() const {
  switch (si->trigger) {
    case SPELL_TRIGGER_BY_INITIATIVE_NO_ACTION:
    case SPELL_TRIGGER_BY_STRIKE_NO_ACTION: return true;
    case SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION: return !context->main_spell || context->main_spell->entry != si->entry;
    default: return false;
  }
}

void BattleCasting::start() {
  switch (si->trigger) {
    case SPELL_TRIGGER_BY_INITIATIVE_ACTION:
    case SPELL_TRIGGER_ROUND:
    case SPELL_TRIGGER_BY_STRIKE_ACTION:
    case SPELL_TRIGGER_BY_STRIKE_REPLACE: wait_ = si->wait;
  }
  for (auto& effect : si->effects) sies_.push_back(&effect);
  for (auto& riding : context->TriggerNoAction(*this))
    for (auto& effect : riding->si->effects) sies_.push_back(&effect);
  if (sies_.empty()) trace("spell %d is cast without effects", si->entry);
  targets_group_.reserve(sies_.size());
  for (auto* effect : sies_) Select(*effect);

  context->Interrupt(INTERRUPT_STATE_FORCE);
  context->setValue(K::cur_casting, guid);
  if (si->cast_style <= 0) return enter(UnitStateBAR, si->bar);
  double x = context->getValue(K::px), y = context->getValue(K::py);
  context->setValue(K::px0, x);
  context->setValue(K::py0, y);
  if (!mark) return enter(UnitStateSprint, 0);
  auto [toX, toY] = destination();
  enter(UnitStateSprint, travel(x, y, toX, toY, si->speed));
  context->setValue(K::px, toX);
  context->setValue(K::py, toY);
}

int BattleCasting::travel(double x1, double y1, double x2, double y2, double speed) const {
  return speed > 0 ? ToUint16(RoundX(rangingOf2Pos(x1, y1, x2, y2) / speed)) : 0;
}

// Where the caster runs to.
GridPoint BattleCasting::destination() const {
  auto [markX, markY] = homeSlot(mark->side(), mark->place());
  auto towards = [](int side, double x) { return side == SideAttacker ? -x : x; };
  int markSide = mark->side(), side = context->side();
  double x = context->getValue(K::px0), y = context->getValue(K::py0);
  switch (si->cast_style) {
    case 12: return {0, markY};
    case 13: return y == markY ? GridPoint{x, y} : GridPoint{towards(side, 500), markY};
    case 21: return {towards(markSide, 2000), 0};
    case 22: return {0, 0};
    case 23: return {towards(side, 2000), 0};
    case 24: return {towards(context->OtherSide(), 500), 0};
    case 25: return {towards(side, 500), 0};
    case 31: return {towards(markSide, mark->place() <= 3 ? 1500 : 2500), 0};
    default: return {markX - towards(markSide, 1000), markY};
  }
}

void BattleCasting::Select(const BattleSpellInitiativeEffect& effect) {
  if (battle_.log)
    battle_.log->line("NewCasting:Select:unit=%.6f,si=%.6f,si.trigger=%.6f,sie=%.6f,sie.Type=%.6f",
                      {context->guid(), si->entry, si->trigger, effect.entry, effect.Type});
  bool repeats = effect.Type == EFFECT_VOLLEY;
  Chosen& chosen = targets_group_.emplace_back();
  if (policy && policy->target) {
    BattleUnit& target = *policy->target;
    chosen.groups.emplace_back();
    if (repeats || battle_.has(target)) chosen.groups[0].push_back(&target);
  } else {
    uint32_t code = battle_.engine.navigate(*this, effect, ToUint32(context->getSieField(effect, SIE_TARGET)));
    if (repeats) {
      chosen.repetitions = toCount(context->getSieField(effect, SIE_ARGS, 0), 0, kMaxRepetitions + 1);
      if (chosen.repetitions > kMaxRepetitions) return battle_.fail("a spell repeats without end");
    }
    if (code == TARGET_INHERIT) {
      chosen.groups.push_back(recent_);
    } else {
      for (int i = 0; i < chosen.repetitions; ++i)
        if (!battle_.Select(code, *context, chosen.groups.emplace_back()))
          return battle_.fail("aim: range not support" + std::to_string(code));
    }
  }

  double chance = context->getSieField(effect, SIE_CHANCE);
  for (int i = 0; i < chosen.repetitions; ++i) {
    Units& group = chosen.group(i);
    for (size_t at = 0; at < group.size();) {
      if (battle_.algorithm.Happen(chance)) {
        ++at;
        continue;
      }
      if (battle_.log)
        battle_.log->line(
            "SpellInitiativeEffect not happen:source=%.6f,target=%.6f,si=%.6f,sie=%.6f,sie.Type=%.6f,chance=%.6f",
            {context->guid(), group[at]->guid(), si->entry, effect.entry, effect.Type, chance});
      group.erase(group.begin() + long(at));
    }
  }

  recent_.clear();
  for (int i = 0; i < chosen.repetitions; ++i) {
    for (auto* unit : chosen.group(i)) {
      if (!mark) mark = unit;
      AddTarget(*unit);
      // Whoever several repetitions reach is handed on once.
      if (!repeats || std::find(recent_.begin(), recent_.end(), unit) == recent_.end()) recent_.push_back(unit);
    }
  }
}

static void addOnce(std::vector<BattleUnit*>& list, BattleUnit& unit) {
  if (std::find(list.begin(), list.end(), &unit) == list.end()) list.push_back(&unit);
}
void BattleCasting::AddTarget(BattleUnit& unit) { addOnce(targets, unit); }
void BattleCasting::AddHitTarget(BattleUnit& unit) { addOnce(hit_targets, unit); }

// --- tick by tick

void BattleCasting::enter(int state, int ticks) {
  delay = journey_ = curJurney = ticks;
  setValue(C::state, state);
  setValue(C::progress, 0);
}

// True in the last tick of a state.
bool BattleCasting::countDown() {
  bool last = delay <= 1;
  if (!last) --delay;
  addValue(C::progress, 1);
  return last;
}

void BattleCasting::Update() {
  setValue(C::pause, 0);
  if (wait_ > 0) {
    --wait_;
    if (battle_.log) battle_.log->line("casting.wait:unit=%.6f,si=%.6f,wait=%.6f", {context->guid(), si->entry, wait_});
    if (wait_ > 0 || delay > 0) return;
  }
  // A state of no length passes in the tick that entered it.
  if (state() == UnitStateSprint) {
    if (!countDown()) return;
    enter(UnitStateBAR, si->bar);
    if (delay > 0) return;
  }
  if (state() == UnitStateBAR) {
    if (!countDown()) return;
    fork();
    if (delay > 0) return;
  }
  if (state() == UnitStateCast) {
    land();
    if (!countDown()) return;
    afterLanding();
    if (state() == UnitStateAAR && delay > 0) return;
  }
  if (state() == UnitStateAAR) {
    if (!countDown()) return;
    Reset();
    if (delay > 0) return;
  }
  if (state() == UnitStateReset) {
    if (!countDown()) return;
    journey_ = 0;
    curJurney = 1;
    setValue(C::state, UnitStateIdle);
    setValue(C::progress, 0);
  }
  if (state() == UnitStateIdle) leave();
}

void BattleCasting::leave() {
  delay = journey_ = 0;
  battle_.removeCast(*this);
  context->onafteraction(*this);
}

// The wind-up is over: every effect becomes hits on their way.
void BattleCasting::fork() {
  delay = 0;
  for (size_t i = 0; i < sies_.size() && i < targets_group_.size(); ++i) cast(*sies_[i], targets_group_[i]);
  if (battle_.log) {
    battle_.log->line("fork: len=%.6f, spell=%.6f,type=%.6f,trigger=%.6f,unit=%.6f",
                      {int(hits_.size()), si->entry, si->Type, si->trigger, context->guid()});
    for (auto& hit : hits_)
      battle_.log->line(
          "    fx: target=%.6f, delay=%.6f,sie.entry=%.6f,sie.Type=%.6f,sie.target=%.6f,sie.chance=%.6f,sie.i=%.6f",
          {hit.target->guid(), hit.delay, hit.sie->entry, hit.sie->Type, context->getSieField(*hit.sie, SIE_TARGET),
           context->getSieField(*hit.sie, SIE_CHANCE), hit.i});
  }
  enter(UnitStateCast, delay);
}

void BattleCasting::cast(const BattleSpellInitiativeEffect& effect, Chosen& chosen) {
  auto arg = [&](int i) { return context->getSieField(effect, SIE_ARGS, i); };
  GridPoint home = homeSlot(context->side(), context->place());
  auto hit = [&](BattleUnit* unit, int i, int offset) {
    int flight = effect.speed > 0 ? travel(unit->getValue(K::px), unit->getValue(K::py), home.x, home.y, effect.speed)
                                  : effect.delay;
    BattleEffect& made = hits_.emplace_back();
    made.sie = &effect;
    made.target = unit;
    made.from = context;
    made.i = i;
    made.delay = made.journey = flight + offset;
    made.hide = offset;
    made.gid = battle_.engine.nextHit();
    delay = std::max(delay, made.delay);
  };
  // The ticks of each repetition after the first are arguments from `first` + 1 on.
  auto repeat = [&](int count, int first, int most) {
    if (count > most) trace("over length: spell %d", si->entry);
    for (int r = 0; r < std::min(count, most); ++r)
      for (auto* unit : chosen.group(r)) hit(unit, r, r ? ToUint16(arg(r + first)) : 0);
  };

  size_t before = hits_.size();
  switch (effect.Type) {
    case EFFECT_DAMAGE:
    case EFFECT_HEAL: repeat(toCount(arg(0), 0, kMaxRepetitions), 2, 12); break;
    case EFFECT_VOLLEY: repeat(chosen.repetitions, 2, 11); break;
    case EFFECT_BARRAGE: {
      double count = ToInt(arg(0)) + battle_.algorithm.Intn(ToInt(arg(1) - arg(0)) + 1);
      repeat(toCount(count, 0, kMaxRepetitions), 3, 10);
      break;
    }
    case EFFECT_CHAIN: {
      int count = toCount(arg(0), 0, kMaxRepetitions + 1), i = 0;
      if (count > kMaxRepetitions) return battle_.fail("a spell repeats without end");
      for (int r = 0; r < count; ++r) {
        int j = 0;
        for (auto* unit : chosen.group(0)) {
          hit(unit, i++, ToUint16(r * arg(8)) + ToUint16(j * arg(9)));
          ++j;
        }
      }
      break;
    }
    default:
      for (auto* unit : chosen.group(0)) hit(unit, 0, 0);
  }
  if (effect.Type != EFFECT_ONE_OF_THREE) return;
  for (size_t i = before; i < hits_.size(); ++i) {
    const double weights[] = {ToInt(arg(0)), ToInt(arg(3)), ToInt(arg(11))};
    int outcome = battle_.algorithm.ChoiceWeight(weights);
    if (outcome < 0) continue;
    hits_[i].outcome = outcome + 1;
    hits_[i].flags = EffectFlagNoDefence | EffectFlagNoMiss | EffectFlagNoBlock | EffectFlagNoTenacity;
  }
}

// A hit may kill, stun or change the caster itself, which cancels others of these.
void BattleCasting::land() {
  for (auto& hit : hits_) {
    if (!hit.pending) continue;
    ++hit.progress;
    if (hit.delay > 1) {
      --hit.delay;
      continue;
    }
    if (battle_.has(*hit.target)) {
      battle_.engine.apply(hit, *this);
      hit.target->oncast(*context, hit, *this);
    }
    hit.pending = false;
  }
}

void BattleCasting::afterLanding() {
  context->onaftercast(*this);
  if (interrupt_state_ == INTERRUPT_STATE_FORCE) enter(UnitStateIdle, 0);
  else if (interrupt_state_ == INTERRUPT_STATE_FORCE_AND_RESET) Reset();
  else enter(UnitStateAAR, si->aar > journey_ ? si->aar - journey_ : 0);
}

// The caster walks home.
void BattleCasting::Reset() {
  double x = context->getValue(K::px), y = context->getValue(K::py);
  auto [homeX, homeY] = homeSlot(context->side(), context->place());
  context->setValue(K::px0, x);
  context->setValue(K::py0, y);
  context->setValue(K::px, homeX);
  context->setValue(K::py, homeY);
  enter(UnitStateReset, travel(homeX, homeY, x, y, si->speed));
  if (battle_.log)
    battle_.log->line(
        "  +Casting.Reset si=%.6f,delay=%.6f,guid=%.6f,place=%.6f,ref_id=%.6f,max_hp=%.6f,max_mp=%.6f,hp=%.6f,mp=%.6f,"
        "out=%.6f,px=%.6f,py=%.6f,px0=%.6f,py0=%.6f",
        {si->entry, delay, context->guid(), context->place(), context->getValue(K::prototype),
         context->getValue(K::max_hp), context->getValue(K::max_energy), context->getValue(K::hp),
         context->getValue(K::energy), context->getValue(K::out_damage), homeX, homeY, x, y});
}

// --- interrupts

// Where a caster stopped on its way stands.
void BattleCasting::CalCurPosition() {
  if (state() != UnitStateSprint && state() != UnitStateReset) return;
  double done = journey_ > 0 ? double(journey_ - delay) / journey_ : 0;
  auto settle = [&](K at, K from) {
    double start = context->getValue(from);
    context->setValue(at, journey_ > 0 ? std::floor(done * (context->getValue(at) - start) + start) : start);
  };
  settle(K::px, K::px0);
  settle(K::py, K::py0);
}

void BattleCasting::Interrupt(int kind) {
  if (interrupt_state_ == kind || interrupt_state_ == INTERRUPT_STATE_FORCE) return;
  interrupt_state_ = kind;
  logState("  +Casting.Interrupt-1 ");
  int now = state();
  bool starting = now == UnitStateSprint || now == UnitStateBAR;
  if (kind == INTERRUPT_STATE_NORMAL) {
    if (starting) {
      CalCurPosition();
      Reset();
    }
  } else if (now == UnitStateCast) {
    cancelHits();
  } else if (kind == INTERRUPT_STATE_FORCE_AND_RESET) {
    if (starting || now == UnitStateAAR) {
      CalCurPosition();
      Reset();
    }
  } else if (now != UnitStateIdle) {
    CalCurPosition();
    curJurney = delay = 0;
    setValue(C::state, UnitStateIdle);
    setValue(C::progress, 0);
  }
  if (kind == INTERRUPT_STATE_FORCE) context->setValue(K::cur_casting, 0);
  logState("  +Casting.Interrupt-2 ");
}

void BattleCasting::logState(const char* what) const {
  if (!battle_.log) return;
  auto& it = *context;
  battle_.log->line(
      std::string(what) +
          "interrupt_state=%.6f,si=%.6f,delay=%.6f,journey=%.6f,state=%.6f,guid=%.6f,place=%.6f,ref_id=%.6f,"
          "max_hp=%.6f,max_mp=%.6f,hp=%.6f,mp=%.6f,out=%.6f,px=%.6f,py=%.6f,px0=%.6f,py0=%.6f",
      {interrupt_state_, si->entry, delay, journey_, state(), it.guid(), it.place(), it.getValue(K::prototype),
       it.getValue(K::max_hp), it.getValue(K::max_energy), it.getValue(K::hp), it.getValue(K::energy),
       it.getValue(K::out_damage), it.getValue(K::px), it.getValue(K::py), it.getValue(K::px0), it.getValue(K::py0)});
}

// Hits that live by their giver go; the cast lasts as long as the others need.
void BattleCasting::cancelHits() {
  bool cancelled = false;
  int last = 0;
  for (auto& hit : hits_) {
    if (!hit.pending) continue;
    if (!hit.sie->live_by_giver) {
      last = std::max(last, hit.delay);
      continue;
    }
    hit.pending = false;
    hit.delay = 0;
    hit.progress = hit.journey;
    cancelled = true;
    cancelFx = &hit;
    announce(C::cancelFx, hit.gid);
    if (battle_.log)
      battle_.log->line("Casting.Interrupt:remove effect:sie=%.6f,si=%.6f,context=%.6f,target=%.6f",
                        {hit.sie->entry, si->entry, context->guid(), hit.target->guid()});
  }
  if (!cancelled) return;
  journey_ = curJurney = last + journey_ - delay;
  delay = last;
  if (battle_.log)
    battle_.log->line("UpdateUnitStateCastDelay:si=%.6f,context=%.6f,delay=%.6f,journey=%.6f",
                      {si->entry, context->guid(), delay, journey_});
}

std::vector<BattleCasting::SieHits> BattleCasting::getEffectsSplitBySie() const {
  std::vector<SieHits> split;
  for (auto& hit : hits_) {
    if (split.empty() || split.back().sie != hit.sie) split.push_back({hit.sie, {}});
    split.back().hits.push_back(&hit);
  }
  return split;
}

}  // namespace zaro
