// What others ask of the tavern.
#pragma once
#include "server/player.h"

namespace zaro::server {

// Bells are items that draw from the tavern when they are used in the bag. Empty for any other item.
Drops drawWithBell(GameServer& server, int bell);

}  // namespace zaro::server
