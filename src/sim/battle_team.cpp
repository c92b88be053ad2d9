/*
 * Keeps one side of a fight in a fixed array indexed by place, where an empty place is a null
 * reference, so each walk over the units tests for null. Hp and energy from deltas or a save are
 * written straight into the units; the battle then asks here for living rows and free places, lets
 * units recover and drops the dead. The array holds the references, while lookups and lists hand
 * out plain pointers that keep no unit alive once leaveDeadUnit has emptied its place.
 */
#include "sim/battle_team.h"

#include "base/text.h"
#include "sim/battle.h"
#include "sim/battle_log.h"
#include "sim/battle_number.h"

namespace zaro {

using K = UnitKey;

void BattleTeam::SetInitialHpEnergyByDelta(const std::vector<BattleDeltas>& deltas) {
  for (auto& it : deltas) {
    BattleUnit* unit = at(it.position);
    if (!unit) continue;
    for (auto& delta : it.deltas) {
      // Each delta starts from the maximum and not from the current value, so of two deltas for
      // one attribute the later wins and they do not add up. With a maximum of 1000, scale -0.5
      // and value 20, RoundX gets 1000 * 0.5 + 20 = 520.
      auto of = [&](K maximum) { return RoundX(unit->getValue(maximum) * (1 + delta.scale) + delta.value); };
      if (delta.attr == DELTA_ATTR_HP) unit->setValue(K::hp, of(K::max_hp));
      if (delta.attr == DELTA_ATTR_ENERGY) unit->setValue(K::energy, of(K::max_energy));
    }
  }
}

std::pair<std::vector<BattleUnit*>, std::vector<BattleUnit*>> BattleTeam::toHeroAndAngelList(const Units& units) {
  std::pair<std::vector<BattleUnit*>, std::vector<BattleUnit*>> lists;
  for (auto& unit : units)
    if (unit) (unit->isAngel() ? lists.second : lists.first).push_back(unit.get());
  return lists;
}

BattleUnit* BattleTeam::getUnitByEntry(int entry) const {
  // Searches from place 0 upwards, so if two units share an entry the one at the lower place is
  // returned.
  auto found = std::ranges::find_if(units, [&](auto& it) { return it && it->getValue(K::entry) == entry; });
  return found == units.end() ? nullptr : found->get();
}

int BattleTeam::Count() const {
  // The angel and the dead count too, until their place is emptied.
  return int(std::ranges::count_if(units, [](auto& unit) { return bool(unit); }));
}

std::vector<BattleUnit*> BattleTeam::RowLiveUnits(int row) const {
  std::vector<BattleUnit*> living;
  for (auto& unit : units)
    if (unit && !unit->isAngel() && unit->Row() == row && unit->isAlive()) living.push_back(unit.get());
  return living;
}

void BattleTeam::FromSaveDetail(int place, const std::string& detail) {
  auto numbers = split(detail, ",");
  // Takes the parts in the order in which BattleUnit::ToSaveDetail writes them: "350,40" gives hp
  // 350 and energy 40. Any other number of parts, or a place without a unit, changes nothing.
  if (BattleUnit* unit = at(place); unit && numbers.size() == 2) {
    unit->setValue(K::hp, toNumber(numbers[0]));
    unit->setValue(K::energy, toNumber(numbers[1]));
  }
}

void BattleTeam::Reset() {
  for (auto& unit : units)
    if (unit) unit->Reset();
}

std::string BattleTeam::validate() const {
  bool hero = false;
  for (auto& unit : units) {
    if (!unit) continue;
    // The first unit that reports a problem ends the check and its text is passed on; an empty
    // string means valid.
    if (std::string why = unit->validate(); !why.empty()) return why;
    // One unit outside the angel's place is enough, so an empty team or an angel alone is refused.
    hero |= unit->place() != ANGEL_PLACE;
  }
  return hero ? "" : "Team.valid: unit == nil";
}

void BattleTeam::Truncate() {
  for (auto& unit : units)
    if (unit) unit->Truncate();
}

int BattleTeam::GetIdlePlaceForCaller(int callType, const BattleUnit& caller) const {
  if (callType == UNIT_CALL_TYPE_MORPH) return caller.place();
  if (callType != UNIT_CALL_TYPE_CALL) return -1;
  // Whoever waits for his revival keeps his place.
  auto& waiting = caller.battle->ICU;
  // The waiting list belongs to the battle and not to one team, so the side is compared as well;
  // otherwise a place could be blocked by a unit of the other side.
  auto isKept = [&](int place) {
    return std::any_of(waiting.begin(), waiting.end(),
                       [&](auto& it) { return it.unit->side() == caller.side() && it.unit->place() == place; });
  };
  // First choice is the lowest place that is empty or holds a dead unit. With 1 and 2 alive, 3
  // dead but waiting and 4 empty, the result is 4. Starting at 1 keeps the angel's place out.
  for (int place = 1; place < TEAM_MAX_UNIT_SIZE; ++place)
    if ((!at(place) || at(place)->died(true)) && !isKept(place)) return place;
  // With no free place left, a unit that was itself called gives way to the new one; without such
  // a unit the result is -1.
  for (int place = 1; place < TEAM_MAX_UNIT_SIZE; ++place)
    if (at(place) && at(place)->GetCallType() == UNIT_CALL_TYPE_CALL) return place;
  return -1;
}

void BattleTeam::RecoverHpEnergy(BattleBridge& bridge, bool hide) {
  for (auto& unit : units) {
    // Skipping the dead keeps recovery from raising the hp of a unit that has already fallen.
    if (!unit || unit->died(true)) continue;
    unit->lock();
    auto recover = [&](K key, K limit, K by, const char* text, BattleText::Color color) {
      double gain = unit->getValue(by);
      if (gain != 0 && !hide) bridge.showTextEffect(*unit, {.key = text, .value = "+" + toText(gain), .color = color});
      // The limit is applied before rounding up: hp 950.2 with a limit of 1000 becomes 981 for a
      // gain of 30 and 1000 for a gain of 80, though the text still shows +80. A gain of 0 gets
      // here too, so a value above its limit is lowered anyway.
      unit->setValue(key, std::ceil(std::min(unit->getValue(key) + gain, unit->getValue(limit))));
    };
    recover(K::hp, K::hp_limit, K::hp_recovery, "all00010", BattleText::Green);
    recover(K::energy, K::max_energy, K::rage_recovery, "all00020", BattleText::Yellow);
    unit->unlock();
  }
}

int BattleTeam::DeadCount() const {
  return int(std::count_if(units.begin(), units.end(),
                           [](auto& unit) { return unit && !unit->isAngel() && unit->died(true); }));
}

int BattleTeam::leaveDeadUnit() {
  // Counted before the places are emptied, since DeadCount reads the same array and would find
  // nobody afterwards. A dead angel is removed as well but is not in the returned number.
  int count = DeadCount();
  for (auto& unit : units)
    if (unit && unit->died(true)) unit = nullptr;
  return count;
}

std::string BattleTeam::StatsString() const {
  int side = 0;
  double hp = 0, energy = 0, damage = 0, heal = 0;
  for (auto& unit : units) {
    if (!unit) continue;
    // Taken from whichever unit comes last; it stays 0 for an empty team, which then prints -1.
    side = unit->side();
    hp += unit->getValue(K::hp);
    energy += unit->getValue(K::energy);
    damage += unit->getValue(K::out_damage);
    heal += unit->getValue(K::out_heal);
  }
  return BattleLog::format("stats[%d]:hp=%.6f,energy=%.6f,out_damage=%.6f,out_heal=%.6f",
                           {side - 1, hp, energy, damage, heal});
}

// Values are matched to labels by position alone, so a field added to the format needs its value
// at the same position in the list.
static std::string buffText(const BattleBuffInfo& it) {
  return BattleLog::format(
      "entry=%.6f,class=%.6f,level=%.6f,initial_stack=%.6f,per_stack=%.6f,max_stack=%.6f,duration=%.6f,debuff=%s,"
      "control=%s,can_cleanup=%s,live_by_giver=%s,hit_correct=%s,Type=%.6f,args[0]=%.6f,args[1]=%.6f,args[2]=%.6f,"
      "damage_limit=%.6f:",
      {it.entry, it.node, it.level, it.initial_stack, it.per_stack, it.max_stack, it.duration, it.debuff, it.control,
       it.can_cleanup, it.live_by_giver, it.hit_correct, it.Type, it.args[0], it.args[1], it.args[2], it.damage_limit});
}

// As servers write it: some labels stand over another value.
static std::string unitText(const BattleUnit& unit) {
  // The numbers are split into three tables because the name and the manual flag are written
  // differently and stand between them. Moving a row changes the text that String gives for
  // comparison.
  static constexpr std::pair<const char*, K> kBeforeName[] = {
      {"guid", K::guid}, {"Type", K::serverType}, {"entry", K::prototype}};
  static constexpr std::pair<const char*, K> kBeforeManual[] = {{"level", K::level},   {"star", K::star},
                                                                {"place", K::place},   {"quality", K::quality},
                                                                {"gender", K::gender}, {"vocation_id", K::vocation_id},
                                                                {"side", K::side}};
  static constexpr std::pair<const char*, K> kRest[] = {{"round", K::round},
                                                        {"damage_type", K::damage_type},
                                                        {"energy", K::energy},
                                                        {"max_energy", K::max_energy},
                                                        {"initial_energy", K::initial_energy},
                                                        {"hp", K::hp},
                                                        {"hp_limit", K::hp_limit},
                                                        {"max_hp", K::max_hp},
                                                        {"power", K::power},
                                                        {"defence", K::defence},
                                                        {"magic", K::magic},
                                                        {"magic_defence", K::magic_defence},
                                                        {"agility", K::agility},
                                                        {"hit_base", K::hit_base},
                                                        {"duck_base", K::duck_base},
                                                        {"crit_base", K::crit_base},
                                                        {"crit_damage_base", K::crit_damage_base},
                                                        {"block_base", K::block_base},
                                                        {"block_factor_base", K::block_factor_base},
                                                        {"tenacity_base", K::tenacity_base},
                                                        {"spell_damage_add_scale", K::final_damage_add_scale},
                                                        {"treat_damage_add_scale", K::treat_damage_add_scale},
                                                        {"hit_rate", K::hit_rate},
                                                        {"duck_rate", K::duck_rate},
                                                        {"crit_rate", K::crit_rate},
                                                        {"crit_damage_rate", K::crit_damage_rate},
                                                        {"block_rate", K::block_rate},
                                                        {"tenacity_rate", K::tenacity_rate},
                                                        {"hp_recovery", K::hp_recovery},
                                                        {"rage_recovery", K::rage_recovery},
                                                        {"lowest_damage", K::lowest_damage},
                                                        {"px", K::px},
                                                        {"py", K::py},
                                                        {"px0", K::px0},
                                                        {"py0", K::py0},
                                                        {"cur_casting", K::cur_casting},
                                                        {"state", K::state},
                                                        {"ability", K::ability},
                                                        {"out_damage", K::out_damage},
                                                        {"out_heal", K::out_heal},
                                                        {"strike_count", K::strike_count}};

  std::string text;
  auto add = [&](auto& entries) {
    for (auto& [label, key] : entries) text += BattleLog::format("%s = %.6f,", {label, unit.getValue(key)});
  };
  add(kBeforeName);
  text += "name = " + unit.name + ",";
  add(kBeforeManual);
  text += unit.getValue(K::manual) ? "manual = true," : "manual = false,";
  add(kRest);
  // Each entry ends with a comma, so the one after the last entry is taken off here.
  text.pop_back();
  return text;
}

std::string BattleTeam::String() const {
  std::string text = BattleLog::format("***** team (name=%s, level=%.6f) *****\n", {name, level});
  for (auto& unit : units) {
    if (!unit) continue;
    text += unitText(*unit);
    // Buffs follow their unit on the same line in list order, so the same buffs in another order
    // give a different text.
    for (auto* buff : unit->init_buffs) text += buffText(*buff);
    for (auto* buff : unit->out_buffs) text += buffText(*buff);
    text += '\n';
  }
  return text + "***** eof *****";
}

std::string BattleTeam::reporterInfo() const {
  std::string text = " lv=" + toText(level);
  for (auto& unit : units)
    if (unit) text += "\n" + unitText(*unit);
  return text;
}

std::string BattleTeam::dump(BattleLog& log) const {
  std::string text = String();
  log.line("%s", {text});
  return text;
}

}  // namespace zaro
