// What a hit does to its target.
#include "base/log.h"
#include "sim/battle_engine.h"
#include "sim/rule_names.h"

namespace zaro {

using K = UnitKey;

// --- rolls

static bool roll(BattleAlthm& algorithm, double chance) { return algorithm.Happen(chance < 0 ? 0 : chance); }

// What modifiers and the effect itself make of a chance.
static double adjusted(const BattleEffect& effect, const BattleCasting& cast, double chance, int modifier, int bonus) {
  // The chance is floored before the modifier, so that scaling never works on a negative number,
  // and again after it. With 0.2, scale 0.5 and value -0.4 it comes to -0.1, is raised to 0, and a
  // bonus of 0.05 then counts in full. A strike skips the modifier but keeps the bonus.
  const BattleUnit& caster = *cast.context;
  if (chance < 0) chance = 0;
  if (cast.si->Type != SPELL_TYPE_STRIKE) chance = caster.additional.apply(modifier, chance);
  if (chance < 0) chance = 0;
  return chance + caster.getSieField(*effect.sie, bonus);
}

// Angels, casts on the own side and hits flagged as sure return before any roll. The flag may come
// from the effect's record or from the single hit, as cast() sets it for a drawn outcome.
bool BattleEngine::hit(const BattleEffect& effect, const BattleCasting& cast) {
  const BattleUnit &caster = *cast.context, &target = *effect.target;
  if (caster.isAngel() || caster.side() == target.side() || (effect.sie->flags | effect.flags) & EffectFlagNoMiss)
    return true;
  double chance = caster.HitRate() - target.DuckRate();
  return roll(target.battle->algorithm, adjusted(effect, cast, chance, RULE_SPELL_HIT, SIE_HIT_RATE_ADD));
}

// damage() asks this for heals too, so the healed unit's tenacity lowers the chance unless the
// flag excludes it.
bool BattleEngine::crit(const BattleEffect& effect, const BattleCasting& cast) {
  const BattleUnit& caster = *cast.context;
  if (caster.isAngel()) return false;
  double chance = caster.CritRate();
  if (!((effect.sie->flags | effect.flags) & EffectFlagNoTenacity)) chance -= effect.target->TenacityRate();
  return roll(caster.battle->algorithm, adjusted(effect, cast, chance, RULE_SPELL_CRIT, SIE_CRIT_RATE_ADD));
}

// Unlike hit and crit, this looks at the target alone: neither the caster's modifiers nor an angel
// caster make a difference.
bool BattleEngine::block(const BattleEffect& effect) {
  if ((effect.sie->flags | effect.flags) & EffectFlagNoBlock) return false;
  return roll(effect.target->battle->algorithm, effect.target->BlockRate());
}

// --- a hit lands

double BattleEngine::changeEnergy(BattleUnit& unit, double change, BattleEffect& effect, BattleCasting& cast) {
  // From here `change` is what update really did. A unit with 20 energy that should lose 50 shows
  // and returns -20, if no buff alters the loss; a dead one returns 0.
  change = update(unit, UNIT_ATTR_ENERGY, change, &effect, &cast);
  unit.battle->showEnergy(unit, change);
  return change;
}

void BattleEngine::apply(BattleEffect& effect, BattleCasting& cast) {
  BattleUnit &caster = *cast.context, &target = *effect.target;
  Battle& battle = *target.battle;
  auto arg = [&](int i) { return caster.getSieField(*effect.sie, SIE_ARGS, i); };
  if (log) {
    log->line("apply:uint=%.6f,target=%.6f,si=%.6f,trigger=%.6f,sie=%.6f,sie.i=%.6f",
              {caster.guid(), target.guid(), cast.si->entry, cast.si->trigger, effect.sie->entry, effect.i});
  }
  // A miss ends the whole hit: no damage, buff or summon follows, and the unit is not entered in
  // hit_targets.
  if (!hit(effect, cast)) {
    if (log) {
      log->line("miss hit:uint=%.6f,target=%.6f,si=%.6f,trigger=%.6f",
                {caster.guid(), target.guid(), cast.si->entry, cast.si->trigger});
    }
    battle.bridge.showSpecialEff(target, "FF_dodge");
    return;
  }
  cast.AddHitTarget(target);
  switch (effect.sie->Type) {
    case EFFECT_DAMAGE:
    case EFFECT_HEAL:
    case EFFECT_DRAIN:
    case EFFECT_DAMAGE_BY_ATTRIBUTE:
    case EFFECT_VOLLEY:
    case EFFECT_DAMAGE_BY_OWN_HP:
    case EFFECT_DAMAGE_BY_TARGET_HP:
    case EFFECT_BARRAGE:
    case EFFECT_CHAIN: damage(effect, cast); break;
    case EFFECT_ENERGY: changeEnergy(target, arg(0), effect, cast); break;
    case EFFECT_SHARED_ENERGY: {
      double change = changeEnergy(target, arg(0), effect, cast);
      std::vector<BattleUnit*> others;
      battle.Select(ToUint32(arg(1)), caster, others);
      // The others get a share of what the target really gained. If 50 was due but there was room
      // for 20, a share of 0.5 passes on 10.
      for (auto* unit : others) changeEnergy(*unit, change * arg(2), effect, cast);
      break;
    }
    case EFFECT_CLEAR_BUFFS:
      if (ToInt(arg(0)) == 4) target.ClearCalleeSelf();
      else target.ClearBuffs(toCount(arg(0), 0, 4), toCount(arg(1), -1, 10000));
      break;
    case EFFECT_ONE_OF_THREE: oneOfThree(effect, cast); break;
    case EFFECT_BUFF: giveBuff(effect, cast); break;
    case EFFECT_SUMMON_ALIKE:
    case EFFECT_SUMMON:
    case EFFECT_FORM_ALIKE:
    case EFFECT_FORM: call(effect, cast); break;
    case EFFECT_END_CALL: target.RemoveCalleeSelf(); break;
  }
}

// What an effect does before critical hits, blocks and chance change it.
double BattleEngine::strength(const BattleEffect& effect, const BattleCasting& cast) {
  const BattleUnit &caster = *cast.context, &target = *effect.target;
  auto& sie = *effect.sie;
  auto arg = [&](int i) { return caster.getSieField(sie, SIE_ARGS, i); };
  auto ofSpell = [&](const BattleSpellInitiativeEffect& of, double value) {
    return value * caster.getSieField(of, SIE_SPELL_DAMAGE_ADD_SCALE) +
           caster.getSieField(of, SIE_SPELL_DAMAGE_ADD_VALUE);
  };
  bool angel = caster.isAngel();

  double attack = caster.EA(), defence = target.ED(int(caster.getValue(K::damage_type)));
  // A defence of 200 with scale 0.25 and value 30 becomes 150 - 30 = 120. The flag below comes
  // last, so it overrides this.
  if (auto* ignores = caster.additional.find(RULE_IGNORES_DEFENCE))
    defence = defence * (1 - ignores->scale) - ignores->value;
  if (sie.hasFlag(EffectFlagNoDefence)) defence = 0;

  double value = 0;
  // An angel starts from 0 and meets the target's defence only further down, after its spell has
  // been scaled.
  if (!angel) {
    value = attack * variables.att_para - defence * variables.def_para;
    auto* strike = caster.getNormalAttackSkill();
    // Spells build on the damage of the normal attack. If attack and defence leave 800 and the
    // strike's scale is 1 with nothing added, a spell with scale 1.5 and 100 added makes 1300 of
    // it, provided no floor or policy steps in.
    if (strike && !strike->effects.empty()) value = ofSpell(strike->effects[0], value);
  }
  value = caster.LowestHurt(value, variables.att_para);
  if (log) {
    log->line("base damage=%.6f,at=%.6f,atPara=%.6f,df=%.6f,dfPara=%.6f,minValue=%.6f",
              {value, attack, variables.att_para, defence, variables.def_para, attack * variables.att_para / 10});
  }
  // The policy acts before the spell's scale, so its flat value is multiplied by that scale too.
  if (cast.policy) value = value * (1 + cast.policy->scale) + cast.policy->value;
  double base = value;
  // A strike has had its scale already, through the first effect of the normal attack; doing it
  // here as well would count it twice.
  if (cast.si->Type != SPELL_TYPE_STRIKE) value = ofSpell(sie, value);
  value = value * (1 + caster.getValue(K::final_damage_add_scale));
  if (log) {
    log->line(
        "skillDamage=%.6f,base=%.6f,spellScale=%.6f,spellAdd=%.6f,policyScale=%.6f,sieArg0=%.6f,sieArg1=%.6f,"
        "sieArg2=%.6f,sieArg3=%.6f,sie=%.6f,type=%.6f",
        {value, base, sie.spell_damage_add_scale, sie.spell_damage_add_value, cast.policy ? cast.policy->scale : 0,
         arg(0), arg(1), arg(2), arg(3), sie.entry, sie.Type});
  }
  if (angel) {
    // Defence cannot press an angel's damage below a fixed share of itself or below LOWEST_DAMAGE,
    // whichever is greater.
    double lowest = std::max(value * LOWEST_DAMAGE_FACTOR, double(LOWEST_DAMAGE));
    value = std::max(value - defence * variables.def_para, lowest);
  }
  value = typeExtra(effect, cast, value);
  // The limit comes after typeExtra so that extras taken from hp or energy fall under it. Critical
  // hits, blocks and the random factor follow later in damage() and are outside it.
  value = caster.CheckDamageLimit(value, sie.damage_limit, &sie);
  if (log) log->line("Engine.apply:after spell extra :value=%.6f", {value});
  return value;
}

double BattleEngine::critFactor(const BattleCasting& cast, const BattleUnit& target) const {
  const BattleUnit& caster = *cast.context;
  double factor = 1 + caster.CritDamageRate() + variables.crit_damage, scale = 0, add = 0;
  auto more = [&](const BattleModifier* it) {
    if (!it) return;
    scale += it->scale;
    add += it->value;
  };
  if (cast.si->Type == SPELL_TYPE_STRIKE) more(caster.additional.find(RULE_STRIKE_CRIT_DAMAGE));
  more(target.additional.find(RULE_CRIT_TAKEN));
  return factor * (1 + scale) + add;
}

// The value stays positive through all the factors and gets its sign just before update. What
// follows the update works with `done`, the change that really took place, not with the computed
// value.
void BattleEngine::damage(BattleEffect& effect, BattleCasting& cast) {
  BattleUnit &caster = *cast.context, &target = *effect.target;
  Battle& battle = *target.battle;
  auto& sie = *effect.sie;
  auto arg = [&](int i) { return caster.getSieField(sie, SIE_ARGS, i); };

  double value = strength(effect, cast);
  bool critical = crit(effect, cast);
  if (critical) {
    double factor = critFactor(cast, target);
    value = value * factor;
    if (log) {
      log->line("crit:uint=%.6f,target=%.6f,si=%.6f,crit_damage=%.6f,value=%.6f",
                {caster.guid(), target.guid(), cast.si->entry, factor, value});
    }
  }
  if (block(effect)) {
    value = value * (1 - variables.block_damage_reduce);
    battle.bridge.showSpecialEff(target, target.side() == SideAttacker ? "FF_parry_left" : "FF_magic_right");
    // update reads this mark: a blocked hit that does not fell the target shows no hit action.
    effect.block = true;
    if (log) {
      log->line("block:uint=%.6f,target=%.6f,si=%.6f,block_damage=%.6f,value=%.6f",
                {caster.guid(), target.guid(), cast.si->entry, variables.block_damage_reduce, value});
    }
  }
  if (!caster.isAngel()) {
    double lowest = variables.final_damage_min, highest = variables.final_damage_max;
    // The factor is drawn in steps of a hundredth with both ends included: 0.9 and 1.1 give a
    // range of 21, hence 0.90 to 1.10. If the maximum lies below the minimum the range is not
    // positive and the value stays as it is.
    double range = ToInt(highest * 100 - lowest * 100) + 1;
    if (range > 0) {
      double factor = battle.algorithm.Intn(range) / 100 + lowest;
      value = value * factor;
      if (log) {
        log->line(
            "final_damage_limit:final_damage_range=%.6f,min_final_damage_limit=%.6f,max_final_damage_limit=%.6f,"
            "final_damage_rate=%.6f,value=%.6f",
            {range, lowest, highest, factor, value});
      }
    }
  }
  // Called again because a block and the random factor may have shrunk the value since strength()
  // did this.
  value = caster.LowestHurt(value, variables.att_para);
  if (log) log->line("LowestHurt:value=%.6f", {value});

  if (sie.Type == EFFECT_HEAL) {
    value = value * (1 + caster.getValue(K::treat_damage_add_scale));
    if (log) {
      log->line("casting.context.treat_damage_add_scale=%.6f,si=%.6f,sie=%.6f",
                {caster.getValue(K::treat_damage_add_scale), cast.si->entry, sie.entry});
    }
  } else {
    value = -value;
  }
  double done = update(target, UNIT_ATTR_HP, value, &effect, &cast, nullptr, critical);
  if (log) log->line("after update:value=%.6f", {done});

  if (done < 0 && (sie.Type == EFFECT_DRAIN || sie.Type == EFFECT_CHAIN)) {
    // Blows beyond the target's last hp heal nothing extra. If 100 was due but only 30 hp were
    // left, a drain with share 0.5, 0.01 of the caster's 1000 maximum hp and 5 flat heals 15 + 10
    // + 5 = 30.
    double heal = sie.Type == EFFECT_CHAIN ? -done * arg(3)
                                           : -done * arg(0) + caster.getValueByType(UNIT_ATTR_MAX_HP) * arg(1) + arg(2);
    if (heal < 0) heal = 0;
    if (log) log->line("after update continue:value=%.6f", {heal});
    update(caster, UNIT_ATTR_HP, heal, &effect, &cast);
  }
  if (sie.Type == EFFECT_CHAIN) {
    // The drain grows along the chain: 10 with growth 0.5 takes 20 at i = 2. The caster gains a
    // share of what was really lost, so a target with 15 left yields 7.5 at share 0.5, before
    // update rounds it. If the blow has just felled the target, the loss is 0 and so is the gain.
    double drain = std::max(arg(4) * (1 + effect.i * arg(5)), 0.0);
    double taken = std::min(changeEnergy(target, -drain, effect, cast), 0.0);
    changeEnergy(caster, -taken * arg(6), effect, cast);
  }
}

// What the type of the effect adds to its damage.
double BattleEngine::typeExtra(const BattleEffect& effect, const BattleCasting& cast, double damage) {
  const BattleUnit &caster = *cast.context, &target = *effect.target;
  auto arg = [&](int i) { return caster.getSieField(*effect.sie, SIE_ARGS, i); };
  // These are the hp before this hit, since update runs only after the strength is known.
  double maximum = target.getValueByType(UNIT_ATTR_MAX_HP), hp = target.getValueByType(UNIT_ATTR_HP);
  int type = effect.sie->Type;
  switch (type) {
    case EFFECT_DAMAGE:
    case EFFECT_HEAL: {
      double maxEnergy = target.getValueByType(UNIT_ATTR_MAX_ENERGY);
      // The energy part is a share of maximum hp: 1000 hp, half the energy and a rate of 0.1 add
      // 50. The check keeps a unit without an energy maximum from dividing by zero.
      if (maxEnergy > 0) damage += maximum * (target.getValueByType(UNIT_ATTR_ENERGY) / maxEnergy) * arg(1);
      // Damage grows with the hp still there, a heal with the hp missing. At 250 of 1000 hp an
      // argument of 200 adds 50 to damage but 150 to a heal.
      if (maximum > 0) damage += (type == EFFECT_DAMAGE ? hp : maximum - hp) / maximum * arg(2);
      break;
    }
    case EFFECT_DAMAGE_BY_ATTRIBUTE: {
      int attribute = ToUint8(arg(0));
      double own = caster.getValueByType(attribute), other = target.getValueByType(attribute);
      // Nothing is added when the target has more of the attribute than the caster, or has none.
      // With 300 against 200, rate 0.1 and 2 per point, 100 damage becomes 115 + 200 = 315.
      if (other != 0 && other <= own) damage = damage * (1 + own / other * arg(1)) + (own - other) * arg(2);
      break;
    }
    case EFFECT_VOLLEY:
    // For a volley i is the repetition, for a chain the running number of the hit. The first hit
    // is unchanged; at i = 2 a rate of -0.2 and 5 flat turn 100 into 60 + 10 = 70.
    case EFFECT_CHAIN: damage = damage * (1 + effect.i * arg(1)) + effect.i * arg(2); break;
    case EFFECT_DAMAGE_BY_OWN_HP:
    case EFFECT_DAMAGE_BY_TARGET_HP: {
      const BattleUnit& measured = type == EFFECT_DAMAGE_BY_OWN_HP ? caster : target;
      double share = measured.getValueByType(UNIT_ATTR_HP) / measured.getValueByType(UNIT_ATTR_MAX_HP);
      double bands = ToInt(arg(0));
      // Band 1 is the fullest. With 4 bands a share of 0.6 fails 0.75 but reaches 0.5, so argument
      // 2 applies. The negated comparison also lets 0 of 0 hp, which is not a number, end in band
      // 1.
      for (int k = 1; k <= bands && k < MAX_SPELL_INITIATIVE_EFFECT_ARGS_SIZE; ++k)
        if (!(share < (bands - k) / bands)) return damage * (1 + arg(k));
      break;
    }
    case EFFECT_BARRAGE: {
      // The share is drawn in hundredths, ends included: 0.1 and 0.2 give 0.10 to 0.20. It is
      // taken from the present hp, so later hits of a barrage add less as these fall.
      double range = ToInt(arg(3) * 100 - arg(2) * 100 + 1);
      double share = target.battle->algorithm.Intn(range) / 100 + arg(2);
      damage += share * hp;
      break;
    }
  }
  return damage;
}

void BattleEngine::oneOfThree(BattleEffect& effect, BattleCasting& cast) {
  BattleUnit &caster = *cast.context, &target = *effect.target;
  auto arg = [&](int i) { return caster.getSieField(*effect.sie, SIE_ARGS, i); };
  // The amounts come straight from the arguments: attack, defence, critical hits and blocks play
  // no part in an outcome.
  if (effect.outcome == 1) {
    double amount = arg(2);
    if (ToInt(arg(1)) == 2) amount = amount * (1 + caster.getValue(K::treat_damage_add_scale));
    // Floored before the sign is chosen, so a negative argument can neither turn a heal into
    // damage nor damage into a heal.
    if (amount < 0) amount = 0;
    update(target, UNIT_ATTR_HP, ToInt(arg(1)) == 1 ? -amount : amount, &effect, &cast);
  } else if (effect.outcome == 2) {
    double amount = std::max(arg(5), 0.0);
    if (ToInt(arg(4)) == 1) amount = -amount;
    // This shows the amount asked for, whereas changeEnergy shows what update really did.
    target.battle->showEnergy(target, amount);
    update(target, UNIT_ATTR_ENERGY, amount, &effect, &cast);
  } else if (effect.outcome == 3) {
    giveBuff(effect, cast);
  }
}

void BattleEngine::giveBuff(const BattleEffect& effect, const BattleCasting& cast) {
  // Argument 12 names the buff both for a plain buff effect and for the third outcome. An unknown
  // entry is only traced and the fight goes on.
  uint32_t entry = ToUint32(cast.context->getSieField(*effect.sie, SIE_ARGS, 12));
  if (auto* info = prototype.GetBuffInfo(entry)) effect.target->AddBuff(*info, *cast.context, effect.sie);
  else
    trace("invalid spell effect, nil buff(buff_info.entry=%u,sie=%d,si=%d)", entry, effect.sie->entry, cast.si->entry);
}

// Summons a unit beside the target, or turns the target into another.
void BattleEngine::call(const BattleEffect& effect, const BattleCasting& cast) {
  // The rates and the duration are read through the caster, but the target becomes the caller of
  // the new unit, even when someone else cast the spell.
  BattleUnit& target = *effect.target;
  Battle& battle = *target.battle;
  auto arg = [&](int i) { return cast.context->getSieField(*effect.sie, SIE_ARGS, i); };
  int type = effect.sie->Type;
  bool summon = type == EFFECT_SUMMON_ALIKE || type == EFFECT_SUMMON;
  if (!summon && !battle.has(target)) return;  // he has another form already
  BattleUnitCallArgs args;
  args.Type = summon ? UNIT_CALL_TYPE_CALL : UNIT_CALL_TYPE_MORPH;
  args.npc = ToUint32(arg(12));
  args.attr_dependence = type == EFFECT_SUMMON_ALIKE || type == EFFECT_FORM_ALIKE;
  args.state_dependence = type != EFFECT_SUMMON;
  args.attr_rates = {arg(0), arg(1), arg(2)};
  args.duration = toCount(arg(11), 0, MAX_DURATION);
  // A duration of 0 stands for the longest one, not for none.
  if (args.duration == 0) args.duration = MAX_DURATION;
  // Another form is bound to its giver whatever the arguments say; a summoned unit only if
  // argument 9 asks for it.
  args.live_by_giver = !summon || ToBool(arg(9));
  args.cleanup = summon && ToBool(arg(10));

  Ref<BattleUnit> unit = target.NewCallee(args);
  // Leaving here, before anything is cleared, keeps the present units in place when no new one
  // could be made.
  if (!unit) return;
  if (summon) {
    // Earlier callees are removed before the new unit joins, both the target's own and one
    // standing at the place it will take.
    target.RemoveCalleeByProvider();
    if (auto* standing = battle.team(unit->side()).at(unit->place())) standing->RemoveCalleeSelf();
    battle.war.join(*unit);
    battle.bridge.onCall(*unit);
  } else {
    // The old form is interrupted and leaves before the new one joins, so the two never take part
    // side by side. The bridge hears of the exchange once it is complete.
    target.Interrupt(INTERRUPT_STATE_FORCE);
    battle.war.leave(target);
    battle.war.join(*unit);
    battle.bridge.onExchange(target, *unit);
  }
}

}  // namespace zaro
