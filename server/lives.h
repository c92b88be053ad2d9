// What a fight leaves of its fighters, for their next one.
#pragma once
#include "proto/battle.pb.h"
#include "sim/battle_team.h"

namespace zaro::server {

using Lives = google::protobuf::RepeatedPtrField<proto::TrialUnit>;

// Monsters are known by their places, since two may be alike.
void keepLives(const BattleTeam::Units& units, Lives& lives, bool monsters = false);

}  // namespace zaro::server
