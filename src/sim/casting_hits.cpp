// Whom a cast reaches, and when each of its hits lands.
#include "base/log.h"
#include "sim/battle_engine.h"
#include "sim/rule_names.h"

namespace zaro {

using K = UnitKey;

// More repetitions than any spell has: only a spoiled record asks for them.
static constexpr int kMaxRepetitions = 99;

// Works in three steps: aim, drop the units whose chance fails, hand the rest on. Inherited aiming
// reads what the previous call left in recent_, so effects must be selected in their order. A
// failure returns before recent_ is touched.
void BattleCasting::Select(const BattleSpellInitiativeEffect& effect) {
  if (battle_.log) {
    battle_.log->line("NewCasting:Select:unit=%.6f,si=%.6f,si.trigger=%.6f,sie=%.6f,sie.Type=%.6f",
                      {context->guid(), si->entry, si->trigger, effect.entry, effect.Type});
  }
  bool repeats = effect.Type == EFFECT_VOLLEY;
  Chosen& chosen = targets_group_.emplace_back();
  if (policy && policy->target) {
    BattleUnit& target = *policy->target;
    chosen.groups.emplace_back();
    if (repeats || battle_.has(target)) chosen.groups[0].push_back(&target);
  } else {
    uint32_t code = battle_.engine.navigate(*this, effect, ToUint32(context->getSieField(effect, SIE_TARGET)));
    if (repeats) {
      // With the ceiling at 100 instead of 99, a count over the limit can still be told from one
      // of exactly 99.
      chosen.repetitions = toCount(context->getSieField(effect, SIE_ARGS, 0), 0, kMaxRepetitions + 1);
      if (chosen.repetitions > kMaxRepetitions) return battle_.fail("a spell repeats without end");
    }
    if (code == TARGET_INHERIT) {
      // This is a copy, so clearing recent_ below does not empty the group.
      chosen.groups.push_back(recent_);
    } else {
      for (int i = 0; i < chosen.repetitions; ++i) {
        if (!battle_.Select(code, *context, chosen.groups.emplace_back()))
          return battle_.fail("aim: range not support" + std::to_string(code));
      }
    }
  }

  double chance = context->getSieField(effect, SIE_CHANCE);
  for (int i = 0; i < chosen.repetitions; ++i) {
    Units& group = chosen.group(i);
    // The index moves on only past a unit that stays, since erasing shifts the next one into its
    // place.
    for (size_t at = 0; at < group.size();) {
      if (battle_.algorithm.Happen(chance)) {
        ++at;
        continue;
      }
      if (battle_.log) {
        battle_.log->line(
            "SpellInitiativeEffect not happen:source=%.6f,target=%.6f,si=%.6f,sie=%.6f,sie.Type=%.6f,chance=%.6f",
            {context->guid(), group[at]->guid(), si->entry, effect.entry, effect.Type, chance});
      }
      group.erase(group.begin() + long(at));
    }
  }

  // With nobody left after the roll, an effect that inherits reaches nobody. A volley that picks
  // A, B and again A hands on A, B.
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

void BattleCasting::cast(const BattleSpellInitiativeEffect& effect, Chosen& chosen) {
  auto arg = [&](int i) { return context->getSieField(effect, SIE_ARGS, i); };
  GridPoint home = homeSlot(context->side(), context->place());
  auto hit = [&](BattleUnit* unit, int i, int offset) {
    // Flight is measured between where the target stands now and the caster's home slot, not the
    // caster's present position. Without a speed the effect's fixed delay serves instead.
    int flight = effect.speed > 0 ? travel(unit->getValue(K::px), unit->getValue(K::py), home.x, home.y, effect.speed)
                                  : effect.delay;
    BattleEffect& made = hits_.emplace_back();
    made.sie = &effect;
    made.target = unit;
    made.from = context;
    made.i = i;
    // With a flight of 10 and an offset of 4 the hit lands at 14 and stays hidden for the first 4.
    made.delay = made.journey = flight + offset;
    made.hide = offset;
    made.gid = battle_.engine.nextHit();
    delay = std::max(delay, made.delay);
  };
  // The ticks of each repetition after the first are arguments from `first` + 1 on.
  auto repeat = [&](int count, int first, int most) {
    // Surplus repetitions are dropped, which bounds the arguments read: with first 2 and most 12,
    // the last repetition (r = 11) takes argument 13.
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
      // Both ends are included: arguments 2 and 5 give Intn(4), which adds 0 to 3.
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
          // Here i runs on across targets and repetitions, and the damage and energy drain grow
          // with it. With arguments 8 and 9 at 10 and 3, the second target of the third repetition
          // gets offset 20 + 3 = 23.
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
  // Starting at `before` leaves the hits of earlier effects in this cast alone. The outcome is
  // settled now, per hit, and carried out by oneOfThree when the hit lands.
  for (size_t i = before; i < hits_.size(); ++i) {
    const double weights[] = {ToInt(arg(0)), ToInt(arg(3)), ToInt(arg(11))};
    int outcome = battle_.algorithm.ChoiceWeight(weights);
    if (outcome < 0) continue;
    hits_[i].outcome = outcome + 1;
    hits_[i].flags = EffectFlagNoDefence | EffectFlagNoMiss | EffectFlagNoBlock | EffectFlagNoTenacity;
  }
}

std::vector<BattleCasting::SieHits> BattleCasting::getEffectsSplitBySie() const {
  std::vector<SieHits> split;
  for (auto& hit : hits_) {
    // Only neighbouring hits are joined, so this relies on cast() adding the hits of one effect in
    // a row. The pointers refer to elements of hits_ and must not outlive them.
    if (split.empty() || split.back().sie != hit.sie) split.push_back({hit.sie, {}});
    split.back().hits.push_back(&hit);
  }
  return split;
}

double BattleEffect::getRate() const {
  if (hideTime() <= 0 && showTime() <= 0) return 1;
  double time = delayToTime(progress);
  // With 0.4 hidden and 1.0 shown, a time of 0.9 gives 0.5. The result is not capped at 1.
  if (time < hideTime()) return 0;
  return showTime() <= 0 ? 1 : (time - hideTime()) / showTime();
}

}  // namespace zaro
