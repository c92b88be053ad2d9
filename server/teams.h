// Line-ups as the server fights with them.
#pragma once
#include "proto/arena.pb.h"
#include "proto/server_state.pb.h"
#include "server/player.h"

namespace zaro::server {

// The strongest five and the strongest angel, warriors in front.
proto::Team bestTeam(Player& player, const std::vector<proto::Team>& busy = {});  // of those who aren't in these teams
// One to five heroes on six places and an angel, all the player's own but so many that are hired and not in the team.
bool isOwnTeam(Player& player, const proto::Team& team, size_t hired = 0);
int teamPower(Player& player, const proto::Team& team);
// As other players see it: six places, empty ones too.
void describeTeam(Player& player, const proto::Team& team, google::protobuf::RepeatedPtrField<proto::ArenaHero>& heroes,
                  proto::ArenaAngel& angel);
proto::ServerTeamBase fightTeam(GameServer& server, Player& player, const proto::Team& team);

// The line-up that others meet when they challenge the player.
const proto::Team& defence(Player& player);

// Everybody by arena rank, the first one first; by power until somebody has fought there.
const google::protobuf::RepeatedField<int64_t>& arenaOrder(GameServer& server);
int arenaRank(GameServer& server, int64_t player);  // 0: none

}  // namespace zaro::server
