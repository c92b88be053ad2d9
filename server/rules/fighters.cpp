/*
 * Makes the units of a fight, either from a unit's message or from a row of npc_group_info. The
 * message brings level, star, spells and attributes along. Units of a group get just a type and a
 * refer, and npcs a position; their other fields keep the defaults.
 */
#include "server/rules/fighters.h"

#include "tables/sql_manager.h"

namespace zaro::server {

ServerFightUnit toFighter(const proto::ServerFightUnit& unit) {
  const proto::UnitAttributes& a = unit.unit();
  ServerFightUnit fighter;
  fighter.type = unit.type();
  fighter.refer = unit.refer();
  fighter.position = unit.position();
  fighter.level = unit.level();
  fighter.star = unit.star();
  fighter.quality = unit.quality();
  fighter.ability = unit.ability();
  fighter.spells.assign(unit.spells().begin(), unit.spells().end());
  // The values go in by position, so their order has to be that of the fields in UnitAttributes.
  fighter.unit = UnitAttributes{a.max_hp(), a.power(), a.defence(), a.magic(), a.magic_defence(), a.agility(),
                                a.hit_base(), a.duck_base(), a.crit_base(), a.crit_damage_base(), a.block_base(), a.tenacity_base(),
                                a.spell_damage_add_scale(), a.treat_damage_add_scale(),
                                a.hit_rate(), a.duck_rate(), a.crit_rate(), a.crit_damage_rate(), a.block_rate(), a.tenacity_rate(),
                                a.hp_recovery(), a.rage_recovery()};
  return fighter;
}

std::vector<ServerFightUnit> fightersOfGroup(const SqlManager& tables, int64_t group) {
  std::vector<ServerFightUnit> fighters;
  RowList rows;
  tables.getRecords("npc_group_info", "entry", std::to_string(group), rows);
  if (rows.empty()) return fighters;
  // Place 1 is column npc0 and place 6 is npc5. A 0 leaves its place empty without moving the
  // others.
  for (int place = 1; place <= 6; ++place)
    if (int npc = int(rows[0].integer("npc" + std::to_string(place - 1)))) {
      ServerFightUnit fighter;
      fighter.type = 3;
      fighter.refer = npc;
      fighter.position = place;
      fighters.push_back(fighter);
    }
  if (int angel = int(rows[0].integer("angel"))) {
    ServerFightUnit fighter;
    fighter.type = 4;
    fighter.refer = angel;
    fighters.push_back(fighter);
  }
  return fighters;
}

}  // namespace zaro::server
