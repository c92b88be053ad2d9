// Bells that call somebody from the tavern when they are opened in the bag.
#pragma once
#include "server/player.h"

namespace zaro::server {

Drops drawWithBell(GameServer& server, int bell);  // empty when the item isn't one

}  // namespace zaro::server
