// What the answers of both guild wars share: who takes part, fights whose fighters carry what earlier ones have left of
// them, and what turns up on the maps.
#pragma once
#include "fights/wave_fight.h"
#include "proto/war_state.pb.h"
#include "server/game_server.h"

namespace zaro::server {

constexpr int kWarGuilds = 8;

proto::Guid guidOf(int64_t id);  // a guild's or a player's
// Members of the guilds at war, strong enough to take part.
std::vector<Player*> warriorsOf(GameServer& server, int64_t guild);
void addMerit(google::protobuf::RepeatedPtrField<proto::Merit>& merits, Player& player, int64_t exploit);

using Lives = google::protobuf::RepeatedPtrField<proto::TrialUnit>;

// Who defends, as the server fights against them and as the client is told.
struct WarDefenders {
  FightWave wave;
  int level = 0;  // of monsters
  proto::WarFightRes reply;
};
WarDefenders teamDefenders(const proto::ServerTeamBase& team, const Lives& lives);
WarDefenders monsterDefenders(GameServer& server, int stage, int level, const Lives& lives);

// One fight of an attack, run with the team that the server gave. Both sides' lives are brought up to date.
struct WarFightEnd {
  bool win = false;
  int star = 0;
};
WarFightEnd runWarFight(GameServer& server, Player& player, const google::protobuf::RepeatedPtrField<proto::WaveOps>& ops, Lives& attackers,
                        const WarDefenders& defenders, Lives& defenderLives);

// The events that the player finds on the map now. New ones turn up while he is away.
void refreshEvents(GameServer& server, proto::WarMember& member);

}  // namespace zaro::server
