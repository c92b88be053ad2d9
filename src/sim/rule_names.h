// What the tables call by number: what a spell's effect does, and the rules that a buff of type 1 changes beside a
// unit's attributes. docs/battle-tables.md tells their arguments.
#pragma once

namespace zaro {

// BattleSpellInitiativeEffect::Type
enum SpellEffect {
  EFFECT_DAMAGE = 1,
  EFFECT_HEAL = 2,
  EFFECT_DRAIN = 3,  // heals the caster by the damage
  EFFECT_ENERGY = 4,
  EFFECT_SHARED_ENERGY = 5,
  EFFECT_DAMAGE_BY_ATTRIBUTE = 6,  // more when an attribute beats the target's
  EFFECT_VOLLEY = 7,               // each repetition chooses its targets anew
  EFFECT_DAMAGE_BY_OWN_HP = 8,
  EFFECT_DAMAGE_BY_TARGET_HP = 9,
  EFFECT_CLEAR_BUFFS = 10,
  EFFECT_BARRAGE = 11,  // a random number of times
  EFFECT_CHAIN = 13,    // from one target to the next, growing
  EFFECT_ONE_OF_THREE = 14,
  EFFECT_BUFF = 20,
  EFFECT_SUMMON_ALIKE = 51,  // with the caller's attributes
  EFFECT_SUMMON = 52,
  EFFECT_END_CALL = 60,
  EFFECT_FORM_ALIKE = 61,
  EFFECT_FORM = 62,
};

// BattleBuffInfo::args[0] of EFF_SHUXING. A "less" is taken away from the damage.
enum BuffRule {
  RULE_SPELL_HIT = 30,
  RULE_SPELL_CRIT = 32,
  RULE_STRIKE_CRIT_DAMAGE = 33,
  RULE_LESS_FROM_ANGELS = 40,
  RULE_HEALING_TAKEN = 50,
  RULE_RESISTS_CONTROL = 51,
  RULE_MORE_DAMAGE = 60,
  RULE_LESS_DAMAGE = 61,
  RULE_MORE_SPELL_DAMAGE = 62,
  RULE_LESS_SPELL_DAMAGE = 63,
  RULE_STRIKES_TWICE = 64,
  RULE_IGNORES_DEFENCE = 65,
  RULE_MORE_DAMAGE_2 = 70,  // the same four again, for buffs that add up with the first
  RULE_LESS_DAMAGE_2 = 71,
  RULE_MORE_SPELL_DAMAGE_2 = 72,
  RULE_LESS_SPELL_DAMAGE_2 = 73,
  RULE_MORE_FROM_POISON = 100,  // and the two after it: from bleeding, from burning
  RULE_SHIELDS_GIVEN = 103,
  RULE_MORE_INITIATIVE_DAMAGE = 104,
  RULE_LONGER_CONTROL = 105,
  RULE_MORE_WHEN_HURT = 106,  // the more hp it has lost
  RULE_LESS_WHEN_HURT = 107,
  RULE_STRONGER_WHEN_HURT = 108,
  RULE_MORE_STRIKE_DAMAGE = 109,
  RULE_MORE_TO_WOMEN = 110,
  RULE_MORE_TO_MEN = 111,
  RULE_LESS_FROM_WOMEN = 112,
  RULE_LESS_FROM_MEN = 113,
  RULE_MORE_TO_WARRIORS = 120,  // and the two after it: to mages, to archers
  RULE_LONGER_BUFFS = 130,
  RULE_SHIELD_STRIKES_BACK = 131,
  RULE_SOFTENS_HEAVY_BLOWS = 132,
  RULE_MORE_TO_POISONED = 140,  // and the two after it: to who bleeds, to who burns
  RULE_CRIT_TAKEN = 143,
};

}  // namespace zaro
