/*
 * Copies protobuf messages and table rows into the plain structures that the simulation takes. The
 * message converters go field by field; stageWaves reads a stage's group columns and lets
 * groupFighters turn each into a list of monsters.
 */
#include "fights/fighters.h"

#include <string>

#include "base/log.h"
#include "proto/fight.pb.h"
#include "proto/units.pb.h"
#include "tables/npc_group.h"
#include "tables/sql_manager.h"

namespace zaro {

UnitAttributes toAttributes(const proto::UnitAttributes& record) {
  UnitAttributes attributes;
  // Fields are found by name through reflection. Each name in kUnitAttributes must therefore be a
  // double field of the message: an unknown name gives a null descriptor, and GetDouble doesn't
  // accept another type.
  for (auto& it : kUnitAttributes)
    attributes.*it.field = record.GetReflection()->GetDouble(record, record.GetDescriptor()->FindFieldByName(it.name));
  return attributes;
}

ServerFightUnit toFighter(const proto::ServerFightUnit& record) {
  ServerFightUnit fighter;
  fighter.type = record.type();
  fighter.refer = record.refer();
  fighter.position = record.position();
  fighter.level = record.level();
  fighter.star = record.star();
  fighter.quality = record.quality();
  fighter.ability = record.ability();
  fighter.spells.assign(record.spells().begin(), record.spells().end());
  // Without attributes in the message the field keeps its default, instead of being filled from an
  // empty record.
  if (record.has_unit()) fighter.unit = toAttributes(record.unit());
  return fighter;
}

BattleOutBuff toBuffs(const proto::SideBuffs& record) {
  BattleOutBuff side;
  side.position = record.position();
  side.static_buffs.assign(record.static_buffs().begin(), record.static_buffs().end());
  for (auto& buff : record.buffs()) {
    // Filled by position, so the order must follow the buff's declaration; two swapped fields of
    // the same type would still compile.
    side.buffs.push_back({buff.duration(),
                          buff.debuff(),
                          buff.control(),
                          buff.can_cleanup(),
                          buff.live_by_giver(),
                          buff.hit_correct(),
                          buff.type(),
                          {buff.args().begin(), buff.args().end()},
                          buff.displayid()});
  }
  return side;
}

BattleDeltas toDeltas(const proto::StartDeltas& record) {
  BattleDeltas unit;
  unit.position = record.position();
  for (auto& delta : record.deltas()) unit.deltas.push_back({delta.attr(), delta.scale(), delta.value()});
  return unit;
}

Fighters groupFighters(const SqlManager& tables, int64_t entry) {
  RowList rows;
  tables.getRecords("npc_group_info", "entry", std::to_string(entry), rows);
  if (rows.empty()) logError("no group of monsters %lld", (long long)entry);
  // An empty row stands in for a missing one, so the code below needs no case of its own.
  Row group = rows.empty() ? Row() : rows.front();
  Fighters fighters;
  // Empty slots count as places too: the units 501, 0, 502 stand at places 1 and 3.
  for (int place = 1; int npc : unitsOf(group)) {
    if (npc > 0) fighters.push_back({.type = FIGHTER_NPC_HERO, .refer = npc, .position = place});
    ++place;
  }
  if (int64_t angel = group.integer("angel"); angel > 0)
    fighters.push_back({.type = FIGHTER_NPC_ANGEL, .refer = int(angel)});
  return fighters;
}

std::vector<Fighters> stageWaves(const SqlManager& tables, const Row& stage) {
  std::vector<Fighters> waves;
  // Columns without a group are skipped and later ones move up: 7, 0, 9 makes two waves. A group
  // number whose row is missing still makes a wave, but an empty one.
  for (const char* column : {"group0", "group1", "group2"})
    if (int64_t group = stage.integer(column); group > 0) waves.push_back(groupFighters(tables, group));
  return waves;
}

}  // namespace zaro
