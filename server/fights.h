// Fights between their beginning and their result: who fights, with which numbers, and for what.
#pragma once
#include "server/player.h"
#include "tables/row.h"

namespace zaro::server {

class GameServer;

// 64 numbers from 0 to 9999 that decide a battle.
void drawRandoms(GameServer& server, google::protobuf::RepeatedField<uint32_t>* urandom);

// Runs a fight against a stage again with what the player did there. Its stars are the ones that count.
int stageStars(GameServer& server, const proto::FightUnitsRes& team, const Row& stage,
               const google::protobuf::RepeatedPtrField<proto::WaveOps>& ops);

// What heroes, angel and player have become after a fight.
proto::UnitProgress progressOf(const proto::ServerHero& hero);
proto::UnitProgress progressOf(const proto::ServerAngel& angel);
proto::UnitProgress progressOf(const proto::ServerPlayer& player);

}  // namespace zaro::server
