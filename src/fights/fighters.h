// Fighters, buffs and waves of the simulation, made of what messages and tables say. Client and server share them.
#pragma once
#include <vector>

#include "sim/battle_options.h"
#include "sim/battle_team.h"
#include "sim/battle_unit.h"
#include "tables/row.h"

namespace zaro {

class SqlManager;
namespace proto {
class ServerFightUnit;
class SideBuffs;
class StartDeltas;
class UnitAttributes;
}  // namespace proto

UnitAttributes toAttributes(const proto::UnitAttributes& record);
ServerFightUnit toFighter(const proto::ServerFightUnit& record);
BattleOutBuff toBuffs(const proto::SideBuffs& record);
BattleDeltas toDeltas(const proto::StartDeltas& record);
template <class List>
std::vector<BattleOutBuff> toBuffs(const List& records) {
  std::vector<BattleOutBuff> all;
  for (auto& record : records) all.push_back(toBuffs(record));
  return all;
}
template <class List>
std::vector<BattleDeltas> toDeltas(const List& records) {
  std::vector<BattleDeltas> all;
  for (auto& record : records) all.push_back(toDeltas(record));
  return all;
}

using Fighters = std::vector<ServerFightUnit>;

// The monsters and the angel of a row of npc_group_info; none, with an error in the log, when there is no such row.
Fighters groupFighters(const SqlManager& tables, int64_t group);
// The waves of a stage: its groups, in order.
std::vector<Fighters> stageWaves(const SqlManager& tables, const Row& stage);

}  // namespace zaro
