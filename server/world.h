// Who lives in the development server's world: the beginner that every new account is, ready players to log in as, and
// some 300 others in guilds, so that no list is empty.
#pragma once
#include "proto/guild_state.pb.h"
#include "server/player.h"

namespace zaro::server {

// Fills the world and is never in the game, unless somebody logs in as him to look.
bool isMadeUp(const Player& player);
bool isKeptName(std::string_view username);  // for them: nobody else may register it

void beginPlayer(Player& player, const std::string& name);

// Takes a beginner as far as the end of the first chapter, where the first evening leaves him.
void passFirstChapter(GameServer& server, Player& player);

// At the first start; always the same.
void makeWorld(GameServer& server);

proto::World& world(GameServer& server);

}  // namespace zaro::server
