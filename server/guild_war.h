// What the answers of both guild wars share: who takes part, fights whose fighters carry what earlier ones have left of
// them, and what turns up on the maps.
#pragma once
#include "fights/wave_fight.h"
#include "proto/war_state.pb.h"
#include "server/game_server.h"

namespace zaro::server {

constexpr int kFirstWar = 148, kSecondWar = 150;  // their services
constexpr int kWarGuilds = 8, kWarHires = 5;

proto::Guid guidOf(int64_t id);  // a guild's or a player's
// Members of the guilds at war, strong enough to take part.
std::vector<Player*> warriorsOf(GameServer& server, int64_t guild);

// What the world keeps of each war. The merits of a day begin anew with it; those of a season, when the best have got
// their reward by letter.
using Merits = google::protobuf::RepeatedPtrField<proto::Merit>;
proto::WarWorld& warWorld(GameServer& server);
proto::SpardaWorld& spardaWorld(GameServer& server);
int64_t seasonEnd(GameServer& server);
void beginMerits(GameServer& server, Merits& merits, const std::vector<Player*>& members);
void addMerit(Merits& merits, Player& player, int64_t exploit);

// A guild and what it is ranked by; the best first.
using GuildRanking = std::vector<std::pair<int64_t, int64_t>>;
GuildRanking rankGuilds(const std::map<int64_t, int64_t>& guilds);
GuildRanking guildsByMines(GameServer& server);  // in the first war
GuildRanking guildsByMerit(const Merits& merits, bool today);
int rankOf(const GuildRanking& ranking, int64_t guild);  // from 1; 0: not in it
std::string guildName(GameServer& server, int64_t id);
// What a place in a ranking earns, by the table's bands; nothing below them.
Drops rankPrize(GameServer& server, const char* table, int type, int rank);

// What the guild gives to its fighters and mines: in the first war the bonuses of its mines on rich islands, in both
// what it has learned about ships.
std::vector<proto::WarBuff> buffsOf(GameServer& server, int64_t guild);
int miningLevel(GameServer& server, int64_t guild);
constexpr double kMiningBonus = 0.01;  // a level
int warOf(int fightType);              // the service of the war that such a fight belongs to, or 0
void strengthen(GameServer& server, int war, int64_t guild, proto::ServerTeamBase& team);
proto::ServerTeamBase warTeam(GameServer& server, int war, Player& player, const proto::Team& team);

// Counts the mercenary that the team may have, and remembers where he stands.
int hire(Player& player, const proto::WarAttackers& team);  // a refusal's status, or 0

using Lives = google::protobuf::RepeatedPtrField<proto::TrialUnit>;

// Who defends, as the server fights against them and as the client is told.
struct WarDefenders {
  FightWave wave;
  int level = 0;  // of monsters
  proto::WarFightRes reply;
};
WarDefenders teamDefenders(const proto::ServerTeamBase& team, const Lives& lives);
WarDefenders monsterDefenders(GameServer& server, int stage, int level, const Lives& lives);

// One fight of an attack, run with the team that the server gave. Both sides' lives are brought up to date; hired
// heroes have none here, they come fresh to every fight.
struct WarFightEnd {
  bool win = false;
  int star = 0;
  int64_t record = 0;  // to watch it again; against monsters there is none
};
WarFightEnd runWarFight(GameServer& server, Player& player, const proto::FightResult& played, Lives& attackers,
                        const WarDefenders& defenders, Lives& defenderLives);

// Whose mine was attacked finds it in his records, the latest first, and can watch the fight.
using WarRecords = google::protobuf::RepeatedPtrField<proto::WarRecord>;
void rememberAttack(WarRecords& records, proto::WarRecord record);

// Attacks while the player is away, by those whom nobody plays.
std::vector<int64_t> raidTimes(GameServer& server, const WarRecords& records);  // since the latest record
Player* rivalOf(GameServer& server, const Merits& merits, Player& player);      // of another guild, not much stronger
// `record` says when and where. True when the defence held.
bool raid(GameServer& server, Player& rival, const proto::ServerTeamBase& defence, WarRecords& records,
          proto::WarRecord record);

// The bosses can be fought all day until an hour before the next one. Told with the map.
int64_t bossStart(GameServer& server);
int64_t bossEnd(GameServer& server);
void tellBossTime(Session& session);

// The events that the player finds on the map now. New ones turn up while he is away.
void refreshEvents(GameServer& server, proto::WarMember& member);

}  // namespace zaro::server
