// How the fights of trials, tower and guild bosses really ended: each is run again with the team that the server gave
// and what the player did. Empty when the team set out for another fight, or the record is of another.
#pragma once
#include <optional>

#include "proto/battle.pb.h"
#include "server/player.h"
#include "tables/row.h"

namespace zaro::server {

using WaveCommands = google::protobuf::RepeatedPtrField<proto::WaveOps>;

std::optional<int64_t> goldTrialDamage(GameServer& server, Player& player, const Row& stage, const WaveCommands& ops);
std::optional<int> heroTrialStars(GameServer& server, Player& player, const Row& trial, const WaveCommands& ops);
std::optional<bool> towerWon(GameServer& server, Player& player, const Row& floor, int group, const WaveCommands& ops);
// Until the player left, or his time was over.
std::optional<int64_t> bossDamage(GameServer& server, Player& player, int fightType, const Row& boss,
                                  const WaveCommands& ops, int leftAt = 0);

}  // namespace zaro::server
