// Units that spells call: summoned ones, and other forms that stand in for a unit for a while.
#include "base/log.h"
#include "sim/battle_engine.h"

namespace zaro {

using K = UnitKey;

static constexpr int kLongestCall = 50;  // callers behind a caller; fights have two or three

Ref<BattleUnit> BattleUnit::NewCallee(const BattleUnitCallArgs& args) {
  BattleEngine& engine = battle->engine;
  BattlePrototype& prototype = engine.prototype;
  int64_t entry = args.npc ? args.npc : uint32_t(getIntValue(K::entry));
  auto* row = prototype.GetNpcInfo(entry);
  if (!row) {
    trace("npc info not found:(npc_entry=%d)", int(entry));
    return nullptr;
  }
  int depth = 0;
  for (auto* caller = this; caller && caller->unit_call; caller = caller->unit_call->caller) ++depth;
  if (depth > kLongestCall) {
    battle->fail("units call each other without end");
    return nullptr;
  }

  Ref<BattleUnit> made = engine.newUnit();
  BattleUnit& unit = *made;
  unit.initByNpcVO(*row, prototype);
  unit.setValue(K::Type, FIGHT_UNIT_TYPE_HERO);
  if (args.attr_dependence) {
    auto follow = [&](double rate, std::initializer_list<K> keys) {
      for (K key : keys) unit.setValue(key, getValue(key) * rate);
    };
    follow(args.attr_rates[0], {K::max_hp, K::power, K::defence, K::magic, K::magic_defence, K::agility});
    follow(args.attr_rates[1],
           {K::hit_base, K::duck_base, K::crit_base, K::crit_damage_base, K::block_base, K::tenacity_base});
    follow(args.attr_rates[2],
           {K::hit_rate, K::duck_rate, K::crit_rate, K::crit_damage_rate, K::block_rate, K::tenacity_rate});
    follow(1, {K::level, K::quality, K::star});
  }
  // A spell of the new unit gets the level of the caller's spell in the same slot; where the caller has none, it is
  // lost.
  for (size_t slot = 1; slot < spells.size(); ++slot) {
    if (auto*& spell = unit.spells[slot])
      spell = spells[slot] ? prototype.GetSpellInfoByClassLevel(spell->node, spells[slot]->level) : nullptr;
  }

  int place = battle->team(side()).GetIdlePlaceForCaller(args.Type, *this);
  if (place < 0) {
    if (battle->log) battle->log->line("Unit.GetCallee:not found place");
    return nullptr;
  }
  battle->keep(made);
  unit.battle = battle;
  unit.setValue(K::place, place);
  unit.setValue(K::guid, battle->Counter());
  unit.setValue(K::side, side());
  unit.setLowestDamage();
  unit.ResetPos();
  if (args.Type == UNIT_CALL_TYPE_MORPH) {
    unit.takeOver(*this);
    // The player casts only what a record of the fight can tell.
    unit.setValue(K::manual, unit.guid() <= BattleOp::kHighestGuid ? getValue(K::manual) : 0);
  }
  if (args.state_dependence) {
    unit.followShare(*this);
  } else {
    double hp = std::max(RoundX(unit.getValueByType(UNIT_ATTR_MAX_HP)), double(LOWEST_HP));
    unit.setValueByType(UNIT_ATTR_HP_LIMIT, hp);
    unit.setValueByType(UNIT_ATTR_HP, hp);
    unit.setValueByType(UNIT_ATTR_ENERGY, std::min(0.0, unit.getValueByType(UNIT_ATTR_MAX_ENERGY)));
  }
  unit.unit_call = BttleUnitCall{this, args.Type, args.duration, args.duration, args.live_by_giver, args.cleanup};
  return made;
}

// Another form of the same unit: its buffs, what they change, and where it stands.
void BattleUnit::takeOver(BattleUnit& from) {
  buffs = std::exchange(from.buffs, {});
  for (auto* buff : buffs) buff->provider = this;
  additional = std::exchange(from.additional, {});
  spell_additional = std::exchange(from.spell_additional, {});
  for (K key : {K::px, K::py, K::px0, K::py0, K::round}) setValue(key, from.getValue(key));
}

// The same share of hp and energy as the other.
void BattleUnit::followShare(const BattleUnit& other) {
  auto ratio = [&](int maximum) {
    return std::max(getValueByType(maximum), 1.0) / std::max(other.getValueByType(maximum), 1.0);
  };
  double byHp = ratio(UNIT_ATTR_MAX_HP), byEnergy = ratio(UNIT_ATTR_MAX_ENERGY);
  double limit = RoundX(byHp * other.getValueByType(UNIT_ATTR_HP_LIMIT));
  double hp = RoundX(byHp * other.getValueByType(UNIT_ATTR_HP));
  double energy = RoundX(byEnergy * other.getValueByType(UNIT_ATTR_ENERGY));
  if (limit <= 0) limit = 1;
  if (hp <= 0) hp = 1;
  if (hp > limit) hp = limit;
  if (energy > getValueByType(UNIT_ATTR_MAX_ENERGY)) energy = getValueByType(UNIT_ATTR_MAX_ENERGY);
  setValueByType(UNIT_ATTR_HP_LIMIT, limit);
  setValueByType(UNIT_ATTR_HP, hp);
  setValueByType(UNIT_ATTR_ENERGY, energy);
}

// --- the end of a call

void BattleUnit::KillSelf() { battle->engine.Kill(*this); }

void BattleUnit::RemoveCalleeSelf() {
  if (!unit_call) return;
  BattleUnit* caller = unit_call->Type == UNIT_CALL_TYPE_MORPH ? std::exchange(unit_call->caller, nullptr) : nullptr;
  if (caller) {
    caller->takeOver(*this);
    caller->followShare(*this);
    battle->bridge.onExchange(*this, *caller);
  }
  KillSelf();
  if (caller) battle->war.join(*caller);
}

void BattleUnit::ClearCalleeSelf() {
  if (unit_call && unit_call->cleanup) RemoveCalleeSelf();
}

// A new call ends the earlier ones.
void BattleUnit::RemoveCalleeByProvider() {
  for (int place = 0; place < TEAM_MAX_UNIT_SIZE; ++place) {
    BattleUnit* unit = battle->team(side()).at(place);
    if (unit && unit->unit_call && unit->unit_call->caller == this) unit->RemoveCalleeSelf();
  }
}

// Death takes along those who live by this unit, and the unit whose form it was.
void BattleUnit::KillCalleeByProvider() {
  if (!died(true)) return;
  for (int place = 0; place < TEAM_MAX_UNIT_SIZE; ++place) {
    BattleUnit* unit = battle->team(side()).at(place);
    if (unit && unit->unit_call && unit->unit_call->live_by_giver && unit->unit_call->caller == this) unit->KillSelf();
  }
}

void BattleUnit::KillMorphCaller() {
  if (died(true) && GetCallType() == UNIT_CALL_TYPE_MORPH && unit_call->caller) unit_call->caller->KillSelf();
}

}  // namespace zaro
