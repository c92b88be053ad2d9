// The fights of both guild wars, between their order and their result. Fighters carry what earlier fights of an attack
// have left of them. A fight is ordered with its team, and paid for when it is over; who comes back to the map without
// a result has left it, and lost.
#pragma once
#include "proto/fight_kind.h"
#include "proto/unit_kind.h"
#include "proto/war_state.pb.h"
#include "server/game_server.h"
#include "server/lives.h"

namespace zaro::server {

constexpr int kFirstWar = 148, kSecondWar = 150;  // their services
constexpr int kWarHires = 5;

enum WarFight {
  kMineFight = FightKind::GUILD_BATTLE_RES,
  kHuntFight = FightKind::GUILD_BATTLE_EVENT,
  kBossFight = FightKind::GUILD_BATTLE_BOSS,
  kRobbery = FightKind::GUILD_SPARDA_MINE,
  kBossFight2 = FightKind::GUILD_SPARDA_BOSS,
  kAutoRobbery = FightKind::GUILD_SPARDA_MINE_AUTO,
};
int warOf(int fight);  // the war that such a fight belongs to, or 0

proto::WarVisit& visitOf(Player& player, int war);

// --- how tired fighters are

proto::Tired& tiredOf(GameServer& server, Player& player, UnitKind kind, int entry);
proto::WarActivity activityOf(GameServer& server, Player& player, UnitKind kind, int entry);
void tellActivities(GameServer& server, Player& player, google::protobuf::RepeatedPtrField<proto::WarActivity>& list);
void restFallen(GameServer& server, Player& player, const Lives& lives);  // who fell can't fight before he is fresh
bool isOwnUnit(Player& player, UnitKind kind, int entry);

// --- who defends: those who still stand, with what they have left

proto::WarFightRes teamDefence(const proto::ServerTeamBase& team, const Lives& lives);
proto::WarFightRes monsterDefence(GameServer& server, int stage, int level, const Lives& lives = {});

// --- the fight

// Adds what the attackers bring to `teams`: the player is told both sides as the fight will take them. Gives a
// refusal's status, or 0. Who has fallen in earlier fights of the attack can't go on.
int orderFight(GameServer& server, Player& player, proto::WarOrder& order, const Lives& attackers = {});
// A fight that has begun is ordered again when the answer got lost: it stays the same.
const proto::WarOrder* orderedAgain(Player& player, int fight, int target, const proto::WarAttackers& team);
bool isOrdered(Player& player, const proto::FightUnitsReq& team);  // this fight, with just this team
const proto::WarOrder* begunFight(Player& player, int fight);      // null when its result isn't awaited
bool isFighting(const Player& player, int war);                    // in any fight of it
proto::WarOrder closeFight(GameServer& server, Player& player);    // takes what it costs
void leaveWarFight(GameServer& server, Player& player);            // who does something else has left it

struct WarFightEnd {
  bool win = false;
  int star = 0;
  int64_t record = 0;  // to watch it again; against monsters there is none
};
// Runs the fight with the team that the server gave and what the player did; null: he has left it. Both sides' lives
// are brought up to date; hired heroes have none, they come fresh to every fight.
WarFightEnd endFight(GameServer& server, Player& player, const proto::FightResult* played, Lives& attackers,
                     Lives& defenders);

}  // namespace zaro::server
