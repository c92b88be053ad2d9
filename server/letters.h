// Letters that the server writes by itself. Their words stand in the table mail_info.
#pragma once
#include "server/player.h"

namespace zaro::server {

enum class Letter { Welcome = 1, ArenaRank = 2, AngelTrialRank = 3, TopArenaRank = 4, GuildWar = 5 };

void sendLetter(GameServer& server, Player& player, Letter letter, const Drops& gifts);

}  // namespace zaro::server
