// What a player owns, given and taken. Each change is told to the client with the answer.
#pragma once
#include "server/game_server.h"

namespace zaro::server {

int64_t amountOf(Player& player, int category, int refer = 0);
void give(Session& session, const proto::Drop& goods);
// False, and nothing taken, when the player has less.
bool take(Session& session, int category, int refer, int64_t amount);

}  // namespace zaro::server
