// What is said to the world and in the guilds, and kept for who comes later.
#pragma once
#include "server/player.h"

namespace zaro::server {

// `guild` 0 is the world. Whoever belongs there hears it.
void say(GameServer& server, const Player& speaker, int64_t guild, const std::string& words);

}  // namespace zaro::server
