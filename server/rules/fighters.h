// Fighters as messages carry them, made into those of the battle simulation.
#pragma once
#include "proto/common.pb.h"
#include "sim/battle_unit.h"

namespace zaro::server {

ServerFightUnit toFighter(const proto::ServerFightUnit& unit);

// The monsters and the angel of a row of npc_group_info.
std::vector<ServerFightUnit> fightersOfGroup(const SqlManager& tables, int64_t group);

}  // namespace zaro::server
