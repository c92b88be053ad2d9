/*
 * Runs one spell from the caster's departure to its return as a state machine. start() gathers
 * effects and targets and enters Sprint or BAR. From then on Update() counts the current state
 * down and moves through fork(), which releases the hits, land(), which applies those that are
 * due, afterLanding() and Reset() to Idle, where leave() takes the cast out of the battle.
 * Interrupt() can cut in between, even while land() is running. During a walk px and py hold its
 * goal and px0 and py0 its start, so the position in between has to be computed.
 */
#include "sim/battle_casting.h"

#include "base/log.h"
#include "sim/battle_engine.h"

namespace zaro {

using K = UnitKey;
using C = CastKey;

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
    // With this trigger the caster's main spell doesn't ride, while its other spells do.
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
  // Only pointers into the spells' own effect lists are kept, not the riding casts. Entry i of
  // sies_ belongs to entry i of targets_group_, which fork() relies on.
  for (auto& riding : context->TriggerNoAction(*this))
    for (auto& effect : riding->si->effects) sies_.push_back(&effect);
  if (sies_.empty()) trace("spell %d is cast without effects", si->entry);
  targets_group_.reserve(sies_.size());
  for (auto* effect : sies_) Select(*effect);

  // A forced interrupt of a cast zeroes cur_casting, so the new guid may be written only after it.
  context->Interrupt(INTERRUPT_STATE_FORCE);
  context->setValue(K::cur_casting, guid);
  if (si->cast_style <= 0) return enter(UnitStateBAR, si->bar);
  double x = context->getValue(K::px), y = context->getValue(K::py);
  // destination() reads px0 and py0, so they have to be written before it is called.
  context->setValue(K::px0, x);
  context->setValue(K::py0, y);
  if (!mark) return enter(UnitStateSprint, 0);
  auto [toX, toY] = destination();
  enter(UnitStateSprint, travel(x, y, toX, toY, si->speed));
  context->setValue(K::px, toX);
  context->setValue(K::py, toY);
}

static int rangingOf2Pos(double x1, double y1, double x2, double y2) {
  // The longer of the two axes counts: from (-1500, 1000) to (500, 0) it is 2000, for which
  // travel() gives 20 ticks at speed 100.
  return ToUint16(std::max(std::fabs(x2 - x1), std::fabs(y2 - y1)));
}

int BattleEngine::ranging(const BattleUnit& a, const BattleUnit& b) {
  return rangingOf2Pos(a.getValue(K::px), a.getValue(K::py), b.getValue(K::px), b.getValue(K::py));
}

// How many ticks a way takes.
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
    // 1000 short of the mark's home, towards the middle: a defender at place 1 lives at (1500,
    // 1000), so the caster stops at (500, 1000).
    default: return {markX - towards(markSide, 1000), markY};
  }
}

// --- tick by tick

void BattleCasting::enter(int state, int ticks) {
  delay = journey_ = curJurney = ticks;
  setValue(C::state, state);
  setValue(C::progress, 0);
}

// True in the last tick of a state.
bool BattleCasting::countDown() {
  // A delay of 0 ends at the first call just as 1 does; a delay of 3 ends at the third.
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
    // When the wait runs out, a state with a length starts counting in the next tick; one without
    // goes on at once.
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
    // Landing comes before the count, since a hit that interrupts the caster can shorten delay
    // through cancelHits().
    land();
    if (!countDown()) return;
    afterLanding();
    // Reset isn't held back here: a cast sent home starts counting its walk in this same tick.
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
  // Also taken after a forced interrupt, which only sets Idle and leaves the removal to this line.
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
    for (auto& hit : hits_) {
      battle_.log->line(
          "    fx: target=%.6f, delay=%.6f,sie.entry=%.6f,sie.Type=%.6f,sie.target=%.6f,sie.chance=%.6f,sie.i=%.6f",
          {hit.target->guid(), hit.delay, hit.sie->entry, hit.sie->Type, context->getSieField(*hit.sie, SIE_TARGET),
           context->getSieField(*hit.sie, SIE_CHANCE), hit.i});
    }
  }
  enter(UnitStateCast, delay);
}

// A hit may kill, stun or change the caster itself, which cancels others of these.
void BattleCasting::land() {
  // The loop holds references into hits_, so nothing that apply() or oncast() sets off may add
  // hits to this cast.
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
  // Called before interrupt_state_ is read, so an interrupt raised in here still decides what
  // follows.
  context->onaftercast(*this);
  // Without a forced interrupt the caster rests, counted from the release: with aar 25 and a
  // flight of 10 ticks 15 remain, with aar 8 none.
  if (interrupt_state_ == INTERRUPT_STATE_FORCE) enter(UnitStateIdle, 0);
  else if (interrupt_state_ == INTERRUPT_STATE_FORCE_AND_RESET) Reset();
  else enter(UnitStateAAR, si->aar > journey_ ? si->aar - journey_ : 0);
}

// The caster walks home.
void BattleCasting::Reset() {
  // px and py must hold where the caster really stands, so a walk that was cut short goes through
  // CalCurPosition() first.
  double x = context->getValue(K::px), y = context->getValue(K::py);
  auto [homeX, homeY] = homeSlot(context->side(), context->place());
  context->setValue(K::px0, x);
  context->setValue(K::py0, y);
  context->setValue(K::px, homeX);
  context->setValue(K::py, homeY);
  enter(UnitStateReset, travel(homeX, homeY, x, y, si->speed));
  if (battle_.log) {
    battle_.log->line(
        "  +Casting.Reset si=%.6f,delay=%.6f,guid=%.6f,place=%.6f,ref_id=%.6f,max_hp=%.6f,max_mp=%.6f,hp=%.6f,mp=%.6f,"
        "out=%.6f,px=%.6f,py=%.6f,px0=%.6f,py0=%.6f",
        {si->entry, delay, context->guid(), context->place(), context->getValue(K::prototype),
         context->getValue(K::max_hp), context->getValue(K::max_energy), context->getValue(K::hp),
         context->getValue(K::energy), context->getValue(K::out_damage), homeX, homeY, x, y});
  }
}

// --- interrupts

// Sets the position of a caster that was stopped on its way.
void BattleCasting::CalCurPosition() {
  if (state() != UnitStateSprint && state() != UnitStateReset) return;
  // A walk from -1500 to 500 with 15 of its 20 ticks left is a quarter done and settles at -1000.
  // One without a length settles at its start.
  double done = journey_ > 0 ? double(journey_ - delay) / journey_ : 0;
  auto settle = [&](K at, K from) {
    double start = context->getValue(from);
    context->setValue(at, journey_ > 0 ? std::floor(done * (context->getValue(at) - start) + start) : start);
  };
  settle(K::px, K::px0);
  settle(K::py, K::py0);
}

void BattleCasting::Interrupt(int kind) {
  // FORCE is final, and a repeat of the current kind does nothing.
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
    // The state stays Cast so that the remaining hits can land; afterLanding() then acts on the
    // stored kind.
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
  // The caster is free for another cast from here on, even while hits of this one still fly.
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
    // Each cancelled hit overwrites this, so a watcher has to read it during the announcement.
    cancelFx = &hit;
    announce(C::cancelFx, hit.gid);
    if (battle_.log) {
      battle_.log->line("Casting.Interrupt:remove effect:sie=%.6f,si=%.6f,context=%.6f,target=%.6f",
                        {hit.sie->entry, si->entry, context->guid(), hit.target->guid()});
    }
  }
  if (!cancelled) return;
  // journey_ - delay is the time already flown: with 15 of 20 ticks left and 6 needed by the
  // longest remaining hit, the journey becomes 11 and delay 6.
  journey_ = curJurney = last + journey_ - delay;
  delay = last;
  if (battle_.log) {
    battle_.log->line("UpdateUnitStateCastDelay:si=%.6f,context=%.6f,delay=%.6f,journey=%.6f",
                      {si->entry, context->guid(), delay, journey_});
  }
}

}  // namespace zaro
