// Tasks: most follow from what the player has; deeds of the day are counted by the answers (Player::did).
#pragma once
#include "server/player.h"

namespace zaro::server {

// Brings the task records up to date. Runs after every message of the player.
void updateTasks(GameServer& server, Player& player);

}  // namespace zaro::server
