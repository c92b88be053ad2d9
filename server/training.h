// What others may ask of a player's training ground.
#pragma once
#include "proto/training.pb.h"
#include "server/player.h"

namespace zaro::server {

// Whether somebody trains there who hasn't reached his limit.
bool canLearn(GameServer& server, Player& owner, const proto::TrainSlot& slot);

}  // namespace zaro::server
