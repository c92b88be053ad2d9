// The mines of the second guild war: who works them, what they yield, and who guards them.
#pragma once
#include "server/guild_war.h"

namespace zaro::server {

int campOf(GameServer& server, int64_t guild);  // from 1; 0: it has none
int islandOf(GameServer& server, int64_t guild, int level);

proto::Dig* findDig(GameServer& server, int id);
std::vector<proto::Dig*> digsOf(GameServer& server, const std::function<bool(const proto::Dig&)>& which);
std::vector<proto::Dig*> digsOf(GameServer& server, const Player& player);
int levelOf(GameServer& server, const proto::Dig& dig);  // of its island

proto::Dig& beginDig(GameServer& server, Player& owner, int island, int kind);
// Sends the owners what their mines have yielded. A mine that is under attack stays until the attack is over.
void closeDigs(GameServer& server, const std::function<bool(const proto::Dig&)>& which);
// What is finished is closed, and members whom nobody plays go on gathering.
void tendDigs(GameServer& server);

// --- what a mine yields: more on better islands, and under strong guards

struct Yield {
  int type = 0, refer = 0;
  int64_t hours = 0, output = 0;
  int64_t exploit() const { return output / 2; }
};
Yield yieldOf(GameServer& server, int kind, int level, Player& owner);
Yield yieldOf(GameServer& server, const proto::Dig& dig);
Yield restOf(GameServer& server, const proto::Dig& dig);      // what robbers have left
Yield gatheredOf(GameServer& server, const proto::Dig& dig);  // of it, until now
Yield lootOf(GameServer& server, const proto::Dig& dig);      // one robbery takes a fifth of the whole
Drops dropsOf(const Yield& yield);
void tellLoot(proto::WarRecord& record, const Yield& loot);
double guardBonus(Player& owner);

// A mine can be robbed while it is worked, and as often as its kind allows.
bool hasToLose(GameServer& server, const proto::Dig& dig, int64_t when);
bool canBeRobbed(GameServer& server, const proto::Dig& dig, Player& robber);

// Somebody whom nobody plays tries to rob the mine.
void raidDig(GameServer& server, Player& owner, proto::Dig& dig, int64_t time);
// The same for all who have come to the player's mines since the last call.
void raidDigs(GameServer& server, Player& player);

// --- who guards it: three teams, each an angel and its heroes. Who has never set them has the best he can.

constexpr int kTeams = 3, kTeamUnits = 7;
proto::SpardaMember& spardaMember(Player& player);
proto::Team teamOf(const google::protobuf::RepeatedField<int>& units, int index);
std::map<int, proto::Team> defenceOf(Player& player);  // by the number of each team, from 0
int powerOf(Player& player);                           // of them all

// --- the player's robberies of a day

constexpr int kRobs = 5, kRobsToBuy = 5;
int robsLeft(const proto::SpardaMember& member);
int robPrice(const proto::SpardaMember& member);
bool hasTime(GameServer& server, const proto::SpardaMember& member);    // and fights left, for his attack
bool isRunning(GameServer& server, const proto::SpardaMember& member);  // the attack that he has begun

}  // namespace zaro::server
