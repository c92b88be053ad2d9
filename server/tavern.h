// What others ask of the tavern.
#pragma once
#include "server/player.h"

namespace zaro::server {

// Bells call somebody when they are opened in the bag. Empty when the item isn't one.
Drops drawWithBell(GameServer& server, int bell);

}  // namespace zaro::server
