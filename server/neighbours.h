// Players whom nobody plays fill the world's lists. What they do follows from the calendar and from who they are, so
// that nobody has to remember it: here it is told for all features.
#pragma once
#include "proto/guild_state.pb.h"
#include "server/game_server.h"

namespace zaro::server {

std::vector<Player*> neighboursIn(GameServer& server, const proto::WorldGuild& guild);

int64_t lastSeen(GameServer& server, const Player& neighbour);  // a time; 0: he is in the game now
// Of today until now: what he has earned of something that usually brings him so much a day.
int earnedToday(GameServer& server, const Player& neighbour, int what, int usual);
int hiresToday(GameServer& server, int64_t since);  // of a hero who can be hired since then
// Who sends a red packet to his guild today.
std::vector<Player*> packetSenders(GameServer& server, const proto::WorldGuild& guild);

bool talk(GameServer& server);  // now and then to the world and in the guilds; whether somebody has

}  // namespace zaro::server
