// Artifacts that made-up players begin with.
#pragma once
#include "server/player.h"

namespace zaro::server {

// Wears artifacts of a set (1 to 5) on the first `worn` places, and has some to spare.
void giveArtifacts(GameServer& server, Player& player, int set, int worn, int advance, int level);

}  // namespace zaro::server
