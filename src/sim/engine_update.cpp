// The one road by which a fight changes attributes, and what follows when the hp are gone.
#include "sim/battle_engine.h"

namespace zaro {

using K = UnitKey;

// Returns the change really made, after hooks, rounding and limits, or 0 if nothing was allowed;
// drains and shared energy count on this. An effect must come with its cast, because the log at
// the end reads cast->si.
double BattleEngine::update(BattleUnit& unit, int attribute, double change, BattleEffect* effect, BattleCasting* cast,
                            const BattleBuff* buff, bool crit) {
  Battle& battle = *unit.battle;
  bool isHp = attribute == UNIT_ATTR_HP;
  // Units waiting for revival are refused as well, so they cannot be healed or hurt by this road.
  if (battle.done || unit.died(false)) return 0;
  if (unit.isAngel() && (isHp || attribute == UNIT_ATTR_MAX_HP || attribute == UNIT_ATTR_HP_LIMIT)) return 0;
  // Only hp changes have a source, the cast going before the buff. Without one, nobody is credited
  // with damage, healing or a kill, and the level scale below does not apply.
  BattleUnit* source = !isHp ? nullptr : cast ? cast->context : buff ? buff->provider : nullptr;
  auto trail = [&](const char* step) {
    if (log) log->line("Engine.update %s,value=%.6f", {step, change});
  };

  trail("1");
  if (source && change < 0) unit.onbeforedamage(*source, change, cast, buff);
  else if (source && change > 0) unit.onbeforeheal(change);
  trail("2");
  // Level 1 adds nothing; level 21 with a scale of 0.05 doubles the change.
  if (source && effect) change = change * (1 + (source->getValue(K::level) - 1) * effect->sie->caster_level_add_scale);
  trail("3");
  // Hp changes without a source, such as the one from Kill, pass no hook that could alter them
  // beforehand.
  if (source || !isHp) unit.onbeforehit(attribute, change);
  trail("4");
  // Taken before the limits, so a blow of 120 is shown in full against a unit with 50 hp.
  double shown = std::floor(change);
  change = RoundX(change);
  trail("4.1");

  double value = unit.getValueByType(attribute);
  if (isHp || attribute == UNIT_ATTR_ENERGY) {
    double limit = unit.getValueByType(isHp ? UNIT_ATTR_HP_LIMIT : UNIT_ATTR_MAX_ENERGY);
    if (change < 0 && value + change < 0) change = -value;
    // A unit already above its limit gets 0 rather than a negative change, so a heal never costs
    // hp.
    if (change > 0 && value + change > limit) change = std::max(limit - value, 0.0);
  }
  trail("5");
  value += change;
  unit.setValueByType(attribute, value);
  if (shown != 0) battle.bridge.showEffect(unit, attribute, shown, effect, crit);
  if (log) {
    log->line(isHp                            ? "update: target=%.6f, attr=%.6f %+f hp=%.6f/%.6f"
              : attribute == UNIT_ATTR_ENERGY ? "update: target=%.6f, attr=%.6f %+f mp=%.6f/%.6f"
                                              : "update: target=%.6f, attr=%.6f %+f value=%.6f",
              {unit.guid(), attribute, change, unit.getValueByType(attribute),
               unit.getValueByType(isHp ? UNIT_ATTR_HP_LIMIT : UNIT_ATTR_MAX_ENERGY)});
  }

  if (isHp && ToInt(value) <= 0) fall(unit, source);
  else if (isHp && change < 0 && !(effect && effect->block)) battle.bridge.showRoleHitAction(unit, cast);
  if (attribute == UNIT_ATTR_AGILITY) battle.war.arrange(unit);
  if (attribute == UNIT_ATTR_ENERGY) battle.bridge.onEnergyChange(unit);

  // This runs after fall(), so it is also reached when the unit has just died.
  unit.onafterhit(attribute, change, source);
  if (source && change < 0) {
    // The credit is the limited change: a blow of 120 against 50 hp counts as 50.
    source->AddDamageAndHeal(-change, 0);
    battle.bridge.onOutDamageChange(*source, unit, -change);
  } else if (source && change > 0) {
    source->AddDamageAndHeal(0, change);
  }
  trail("6");
  if (log && source && effect) {
    log->line(
        "Engine.update:source=%.6f,sie=%.6f,sie.Type=%.6f,si=%.6f,si.Type=%.6f,target=%.6f,value=%.6f",
        {source->guid(), effect->sie->entry, effect->sie->Type, cast->si->entry, cast->si->Type, unit.guid(), change});
  }
  if (log && source && buff) {
    log->line("Engine.update:source=%.6f,bi.entry=%.6f,bi.Type=%.6f,target=%.6f,value=%.6f",
              {source->guid(), buff->bi->entry, buff->bi->Type, unit.guid(), change});
  }
  return change;
}

void BattleEngine::fall(BattleUnit& unit, BattleUnit* killer) {
  Battle& battle = *unit.battle;
  // The state is set before ondeath() so that changes made from there to this unit are refused
  // instead of felling it a second time.
  unit.setValue(K::state, UnitStateDeath);
  unit.setValue(K::pauseState, 0);  // it falls at once, whoever has the stage
  unit.ondeath();
  if (killer) {
    // Asked again because ondeath() may have left the unit waiting for its revival; then no kill
    // is credited.
    if (unit.died(true)) {
      unit.killer = killer;
      unit.onkilled(*killer);
    }
    if (log) log->line("KILLED: unit=%.6f, killer=%.6f", {unit.guid(), killer->guid()});
  }
  battle.war.leave(unit);
  // Summoned units and other forms carry a unit_call and are left out of the count of the living.
  if (!unit.unit_call) --battle.living(unit.side());
  battle.bridge.showRoleDieAction(unit);
}

void BattleEngine::Kill(BattleUnit& unit) {
  if (unit.died(true)) return;
  if (unit.isAlive()) update(unit, UNIT_ATTR_HP, -unit.getValueByType(UNIT_ATTR_HP));
  if (unit.died(false)) {
    // The fall above may itself have put the unit on the waiting list, so the list is searched
    // afterwards. Dropping the record takes away the pending revival.
    auto& waiting = unit.battle->ICU;
    auto found = std::find_if(waiting.begin(), waiting.end(), [&](auto& record) { return record.unit == &unit; });
    if (found != waiting.end()) waiting.erase(found);
  }
  if (log) log->line("Engine.Kill:unit=%s", {unit.guid()});
}

}  // namespace zaro
