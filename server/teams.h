// Line-ups as the server fights with them.
#pragma once
#include "server/player.h"

namespace zaro::server {

// The strongest six and the strongest angel, warriors in front.
proto::Team bestTeam(Player& player);
// Six places and an angel of the player's own; false for what the player doesn't have.
bool isOwnTeam(Player& player, const proto::Team& team);
int teamPower(Player& player, const proto::Team& team);
proto::ServerTeamBase fightTeam(GameServer& server, Player& player, const proto::Team& team);

// The line-up that others meet when they challenge the player.
const proto::Team& defence(Player& player);

}  // namespace zaro::server
