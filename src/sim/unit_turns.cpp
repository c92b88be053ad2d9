// What happens around a unit's actions: spells that set off others, energy, and the end of its turn.
#include "sim/battle_engine.h"
#include "sim/rule_names.h"

namespace zaro {

using K = UnitKey;
using Info = BattleBuffInfo;

// Runs the part of a unit's turn that surrounds its casts: picking spells that replace, accompany
// or follow a cast, paying energy for it, and letting buffs act when the round ends. The Trigger
// methods choose from the spell slots and hand the choice to engine.Action with a policy that
// tells what kind of cast it is. onaftercast pays the energy, counts the strike, starts a follower
// and may repeat the strike, in that order. cur_casting names the cast under way until
// onafteraction clears it; when no cast is found for it, Interrupt does nothing.
void BattleUnit::Interrupt(int state) {
  if (auto* cast = battle->getCast(int(getValue(K::cur_casting)))) cast->Interrupt(state);
}

// Works on the cast named by this unit's own cur_casting. Hits aimed at this unit stay in the list
// but are no longer pending; hits on others are left alone.
void BattleUnit::RemoveEffectsByTarget() {
  if (auto* cast = battle->getCast(int(getValue(K::cur_casting)))) {
    for (auto& hit : cast->hits())
      if (hit.target == this) hit.pending = false;
  }
}

// --- spells that others set off

static constexpr BattlePolicy kParasitic{.flags = BattlePolicy::PolicyFlagParasitic};
static constexpr BattlePolicy kReplacing{.round_spell = true, .flags = BattlePolicy::PolicyFlagParasitic};

// Whether the strike that is due, or was made last, is one of those that the spell waits for.
bool BattleUnit::isStrikeFor(const BattleSpellInfo& spell) const {
  // A frequency of 0 sets no condition on the count. With 4, a replacing spell is due when 3 or 7
  // strikes have been made, that is, for the fourth and the eighth.
  if (spell.frequency == 0) return true;
  int frequency = ToUint16(spell.frequency);
  return frequency > 0 && (getIntValue(K::strike_count) + 1) % frequency == 0;
}

// A spell cast in place of the strike.
bool BattleUnit::TriggerReplace(const BattleSpellInfo& spell, const BattlePolicy* policy) {
  if (spell.Type != SPELL_TYPE_STRIKE || (policy && !policy->round_spell) || IsConfused()) return false;
  for (int slot = HERO_MAX_SPELL_SIZE; slot >= 2; --slot) {
    auto* aux = spells[slot];
    if (!aux || aux->Type != SPELL_TYPE_AUX || aux->trigger != SPELL_TRIGGER_BY_STRIKE_REPLACE || !isStrikeFor(*aux))
      continue;
    if (battle->log)
      battle->log->line("replace cast: entry=%.6f trigger=%.6f when=%.6f", {aux->entry, aux->trigger, spell.Type});
    // A true result means that the replacement was really cast. If Action yields nothing, the
    // search goes on downwards to slot 2.
    if (battle->engine.Action(*aux, *this, &kReplacing)) return true;
  }
  return false;
}

// Spells that ride along with a cast in the making.
std::vector<Ref<BattleCasting>> BattleUnit::TriggerNoAction(const BattleCasting& cast) {
  std::vector<Ref<BattleCasting>> riding;
  if (IsConfused()) return riding;
  for (int slot = UNIT_MAX_SPELL_SIZE; slot >= 2; --slot) {
    auto* aux = spells[slot];
    if (!aux || aux->Type != SPELL_TYPE_AUX) continue;
    bool due = false;
    if (aux->trigger == SPELL_TRIGGER_BY_INITIATIVE_NO_ACTION) {
      due = cast.si->Type == SPELL_TYPE_INITIATIVE;
    } else if (aux->trigger == SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION) {
      // main_spell is tested first because it may be null, and the entries must differ or the main
      // spell would set itself off.
      due = main_spell && aux->entry != main_spell->entry && cast.si->entry == main_spell->entry;
    } else if (aux->trigger == SPELL_TRIGGER_BY_STRIKE_NO_ACTION) {
      due = cast.si->Type == SPELL_TYPE_STRIKE && cast.isRoundSpell() && isStrikeFor(*aux);
    }
    if (!due) continue;
    if (battle->log) {
      battle->log->line("parasitic cast no action: entry=%.6f trigger=%.6f, when=%.6f",
                        {aux->entry, aux->trigger, cast.si->Type});
    }
    // No return here, so several spells can ride on the same cast.
    if (auto made = battle->engine.Action(*aux, *this, &kParasitic)) riding.push_back(std::move(made));
  }
  return riding;
}

// A spell that follows a cast.
void BattleUnit::TriggerWithAction(const BattleCasting& cast) {
  if (IsConfused()) return;
  for (int slot = HERO_MAX_SPELL_SIZE; slot >= 2; --slot) {
    auto* aux = spells[slot];
    if (!aux || aux->Type != SPELL_TYPE_AUX) continue;
    bool due = false;
    if (aux->trigger == SPELL_TRIGGER_BY_INITIATIVE_ACTION) due = cast.si->Type == SPELL_TYPE_INITIATIVE;
    else if (aux->trigger == SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION) due = cast.si->trigger == SPELL_TRIGGER_BEFORE_FIGHT;
    else if (aux->trigger == SPELL_TRIGGER_BY_STRIKE_ACTION)
      due = cast.si->Type == SPELL_TYPE_STRIKE && cast.isRoundSpell() && isStrikeFor(*aux);
    if (!due) continue;
    if (battle->log) {
      battle->log->line("parasitic cast with action: entry=%.6f trigger=%.6f, when=%.6f",
                        {aux->entry, aux->trigger, cast.si->Type});
    }
    // Returning on the first success limits a cast to one follower.
    if (battle->engine.Action(*aux, *this, &kParasitic)) return;
  }
}

// --- actions and turns

void BattleUnit::onfire() {
  for (auto* buff : std::vector(buffs)) {
    // args[0] is the chance and args[1] the share of the maximum energy: 0.2 of 500 adds 100.
    if (buff->bi->Type != Info::EFF_SPELL_SP_ADD || !battle->algorithm.Happen(buff->bi->args[0])) continue;
    double gain = buff->bi->args[1] * getValueByType(UNIT_ATTR_MAX_ENERGY);
    battle->engine.update(*this, UNIT_ATTR_ENERGY, gain, nullptr, nullptr, buff);
  }
}

// An effect of a cast has reached this unit.
void BattleUnit::oncast(BattleUnit& caster, const BattleEffect& effect, const BattleCasting& cast) {
  if (effect.sie->interrupt == 1) Interrupt(INTERRUPT_STATE_NORMAL);
  if (cast.si->Type != SPELL_TYPE_STRIKE) return;
  for (auto* buff : std::vector(buffs)) {
    if (buff->bi->Type != Info::EFF_FANJI || !battle->algorithm.Happen(buff->bi->args[0])) continue;
    auto* strike = getNormalAttackSkill();
    if (!strike) continue;
    // The retaliation is aimed at the caster, with args[1] of the buff as its strength, and is not
    // a round spell, so TriggerReplace leaves it a plain strike.
    BattlePolicy policy{&caster, buff->bi->args[1], 0, false, BattlePolicy::PolicyFlagRetaliate};
    battle->engine.Action(*strike, *this, &policy);
    return;
  }
}

void BattleUnit::onaftercast(const BattleCasting& cast) {
  if (isAngel()) return;
  BattleEngine& engine = battle->engine;
  auto& gain = engine.variables;
  auto give = [&](BattleUnit* unit, double energy) {
    if (unit) engine.update(*unit, UNIT_ATTR_ENERGY, energy);
  };
  bool ownStrike = cast.si->Type == SPELL_TYPE_STRIKE && cast.isRoundSpell();
  // Energy is paid only when the round's own spell hit somebody.
  if (cast.isRoundSpell() && !cast.hit_targets.empty()) {
    BattleUnit* angel = battle->team(side()).at(ANGEL_PLACE);
    if (cast.si->Type == SPELL_TYPE_STRIKE) {
      for (auto* unit : cast.hit_targets) give(unit, gain.hero_anger_normal_attacked);
      give(this, gain.hero_anger_normal_attack);
      give(angel, gain.angel_anger_hero_normal_attack);
    } else if (cast.si->Type == SPELL_TYPE_AUX) {
      give(this, gain.hero_anger_normalskill_attack);
      give(angel, gain.angel_anger_normalskill_attack);
    } else if (cast.si->Type == SPELL_TYPE_INITIATIVE) {
      give(angel, gain.angel_anger_hero_cast_spell);
    }
  }
  if (ownStrike) addValue(K::strike_count, 1);
  TriggerWithAction(cast);
  if (!ownStrike) return;
  for (auto* buff : std::vector(buffs)) {
    auto& args = buff->bi->args;
    if (buff->bi->Type != Info::EFF_SHUXING || ToUint8(args[0]) != RULE_STRIKES_TWICE ||
        !battle->algorithm.Happen(args[1]))
      continue;
    // A failed chance moves on to the next buff, but a repeat that was launched ends the search,
    // so one strike is repeated at most once.
    BattlePolicy policy{nullptr, args[2], args[3], false, BattlePolicy::PolicyFlagReHit};
    engine.Action(*cast.si, *this, &policy);
    if (battle->log) battle->log->line("repeate strike launched");
    return;
  }
}

void BattleUnit::onafteraction(const BattleCasting& cast) {
  // The comparison protects a newer cast that may already be recorded here.
  if (getValue(K::cur_casting) == cast.guid) setValue(K::cur_casting, 0);
}

// Its turn is over: buffs act and run out.
void BattleUnit::onafterround() {
  BattleEngine& engine = battle->engine;
  if (unit_call) {
    --unit_call->delay;
    if (battle->log) {
      battle->log->line("Unit.onafterround:unit=%s,unit.unit_call.duration=%s,unit.unit_call.delay=%s",
                        {guid(), unit_call->duration, unit_call->delay});
    }
  }
  for (auto* buff : std::vector(buffs)) {
    auto& args = buff->bi->args;
    int type = buff->bi->Type;
    if (type == Info::EFF_DAMAGE || type == Info::EFF_LIUXUE || type == Info::EFF_ZHUOSHAO || type == Info::EFF_HEAL) {
      // A period of 0 is raised to 1, which means every round.
      int period = std::max<int>(ToUint8(args[5]), 1);
      if (buff->i % period == 0) {
        int k = buff->i / period;
        double amount = getValueByType(UNIT_ATTR_MAX_HP) * args[0] + args[1] + buff->provider->EA() * args[2];
        // Growth by periods: a base of 200 in the third period has k at 2, and with args[3] at
        // 0.25 and args[4] at 10 it comes to 200 * 1.5 + 20 = 320.
        amount = amount * (1 + k * args[3]) + k * args[4];
        amount = buff->provider->CheckDamageLimit(amount, buff->bi->damage_limit, buff->sie);
        // The sign is added only in the next step, so the amount must not be negative here.
        if (amount < 0) amount = 0;
        engine.update(*this, UNIT_ATTR_HP, type == Info::EFF_HEAL ? amount : -amount, nullptr, nullptr, buff);
      }
    } else if (type == Info::EFF_NUQI) {
      int period = ToUint8(args[1]);
      // The test of the period also guards the remainder against zero; such a buff simply never
      // gives energy.
      if (period > 0 && buff->i % period == 0)
        battle->showEnergy(*this, engine.update(*this, UNIT_ATTR_ENERGY, args[0], nullptr, nullptr, buff));
    }
    ++buff->i;
    if (battle->log) {
      battle->log->line("onafterround: check buff #%.6f,class=%.6f,type=%.6f,i=%.6f,duration=%.6f,unit=%.6f",
                        {buff->bi->entry, buff->bi->node, type, buff->i, buff->duration, guid()});
    }
    // i has already been raised, so the round just played counts towards the duration.
    if (buff->i >= buff->duration) RemoveBuffByGuid(buff->guid);
    // Asked after each buff and not once at the end, since one buff's damage may already decide
    // the battle.
    battle->CheckDone();
  }
}

}  // namespace zaro
