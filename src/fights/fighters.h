// Fighters, buffs and waves of the simulation, made of what messages and tables say. Client and server share them.
#pragma once
#include <vector>

#include "proto/common.pb.h"
#include "sim/battle_options.h"
#include "sim/battle_team.h"
#include "sim/battle_unit.h"
#include "tables/row.h"

namespace zaro {

class SqlManager;

UnitAttributes toAttributes(const proto::UnitAttributes& record);
ServerFightUnit toFighter(const proto::ServerFightUnit& record);
std::vector<BattleOutBuff> toBuffs(const google::protobuf::RepeatedPtrField<proto::SideBuffs>& records);
std::vector<BattleDeltas> toDeltas(const google::protobuf::RepeatedPtrField<proto::StartDeltas>& records);

using Fighters = std::vector<ServerFightUnit>;

// The monsters and the angel of a row of npc_group_info; none, with an error in the log, when there is no such row.
Fighters groupFighters(const SqlManager& tables, int64_t group);
// The waves of a stage: its groups, in order.
std::vector<Fighters> stageWaves(const SqlManager& tables, const Row& stage);

}  // namespace zaro
