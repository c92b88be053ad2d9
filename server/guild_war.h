// What the answers of both guild wars share: who takes part, what they have earned, and what turns up on the maps.
#pragma once
#include "server/game_server.h"
#include "server/rules/status.h"
#include "server/war_fights.h"

namespace zaro::server {

constexpr int kWarGuilds = 8;

proto::Guid guidOf(int64_t id);  // a guild's or a player's
// Members of the guilds at war, strong enough to take part.
std::vector<Player*> warriorsOf(GameServer& server, int64_t guild);

Player* ownerOf(GameServer& server, const proto::HeldMine& mine);  // null: monsters guard it
int64_t guildHolding(GameServer& server, const proto::HeldMine& mine);

// What the world keeps of each war. The merits of a day begin anew with it; those of a season, when the best have got
// their reward by letter.
using Merits = google::protobuf::RepeatedPtrField<proto::Merit>;
proto::WarWorld& warWorld(GameServer& server);
proto::SpardaWorld& spardaWorld(GameServer& server);
int64_t seasonEnd(GameServer& server);
int64_t lastFights(GameServer& server);  // from then on nobody begins to fight in this season
proto::WarSeason seasonState(GameServer& server);
// A request that begins a fight or an attack, or buys something for it, is refused after the season's last fights,
// unless it belongs to one that had begun.
template <class Request, class Reply>
void onWarOrder(GameServer& server, std::function<bool(Player&, const Request&)> goesOn,
                std::function<int(Session&, const Request&, Reply&)> answer) {
  server.on<Request, Reply>([=, &server](Session& session, const Request& request, Reply& reply) {
    bool open = seasonState(server) == proto::SEASON_RUNS || (goesOn && goesOn(*session.player, request));
    return open ? answer(session, request, reply) : int(status::kSeasonOver);
  });
}
void beginMerits(GameServer& server, Merits& merits, int64_t guild);
void awake(GameServer& server, Player& player);  // somebody plays him now: what was made up for him goes
// The merits among what somebody has won in a war count for its rankings. Gives back the prizes.
Drops countMerits(GameServer& server, int war, Player& player, const Drops& prizes, int island = 0);
proto::Merit* meritOf(Merits& merits, int64_t player);  // null without one

// A guild gets a camp. When all are taken, a guild whose members nobody plays loses its own. Gives the loser's number,
// 0 when there was a free camp, and nothing when all must stay.
using Camps = google::protobuf::RepeatedField<int64_t>;
std::optional<int64_t> takePart(GameServer& server, Camps& guilds, Merits& merits, int64_t guild);
void beginCamps(GameServer& server, Camps& guilds, Merits& merits);
void leaveCamps(GameServer& server, int64_t guild);  // the guild is no more: others get its camps

// A guild and what it is ranked by; the best first.
using GuildRanking = std::vector<std::pair<int64_t, int64_t>>;
GuildRanking guildsByMines(GameServer& server, const proto::WarWorld& war);
GuildRanking guildsByMerit(const Merits& merits, bool today);
int rankOf(const GuildRanking& ranking, int64_t guild);  // from 1; 0: not in it
std::vector<const proto::Merit*> playersByMerit(const Merits& merits, bool today);
int rankOf(const std::vector<const proto::Merit*>& ranking, const Player& player);
std::string guildName(GameServer& server, int64_t id);

GuildRanking guildsOf(GameServer& server, int ranking);  // of the first war, a WarRanking
int rankIn(GameServer& server, Player& player, int ranking);
proto::WarMvp mvpOf(GameServer& server, const Merits& merits);  // of today
constexpr const char* kDistrictName = "晨曦之地";

// What the guild gives to its fighters and mines: in the first war the bonuses of its mines on rich islands, in both
// what it has learned about ships.
std::vector<proto::WarBuff> buffsOf(GameServer& server, int64_t guild);
Row miningTech(GameServer& server, int64_t guild);
inline double miningBonus(const Row& tech) { return tech.number("value") / 100; }
void strengthen(GameServer& server, int war, int64_t guild, proto::ServerTeamBase& team);
proto::ServerTeamBase warTeam(GameServer& server, int war, Player& player, const proto::Team& team);

// Whose mine was attacked finds it in his records, the latest first, and can watch the fight.
using WarRecords = google::protobuf::RepeatedPtrField<proto::WarRecord>;
WarRecords& recordsOf(Player& player, int war);
void rememberAttack(GameServer& server, Player& owner, int war, proto::WarRecord record);
bool hasPrize(const proto::WarRecord& record);  // of the first war: a defence that held, until it has been rewarded
// Its merits count for the rankings.
Drops earnDefencePrize(GameServer& server, Player& player);
void tellPrizes(Session& session);  // how many wait

// Attacks by those whom nobody plays.
std::vector<int64_t> raidTimes(GameServer& server, Player& player, int war);  // since the last call
Player* rivalOf(GameServer& server, const Merits& merits, Player& player);    // of another guild, not much stronger
// One team after the other has to be beaten, each by another of the rival's. Writes down how it went; true when the
// defence held.
bool raid(GameServer& server, const std::vector<proto::ServerTeamBase>& rivals,
          const std::vector<proto::ServerTeamBase>& defence, proto::WarRecord& record);

// Gives the player's guild a camp, unless it has one. False when there is no room for it.
bool joinFirstWar(GameServer& server, Player& player);
bool joinSecondWar(GameServer& server, Player& player);

void tellBossTime(Session& session);  // with the map
// The day of both bosses is over. What the player has earned there and not taken comes by letter.
void endBossDay(GameServer& server, Player& player);

// Mines that he may hold, or work, at once.
int mostMines(Player& player);

void endHunt(GameServer& server, Player& player);  // of the monster that was fought last

// Ends the fight of its kind that the player has left, if there is one.
void leaveMineFight(GameServer& server, Player& player);
void leaveHunt(GameServer& server, Player& player);
void leaveRobbery(GameServer& server, Player& player);
void leaveBoss(GameServer& server, Player& player);

}  // namespace zaro::server
