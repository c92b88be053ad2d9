// The mines of the first guild war: what they bring in, how they change hands, and who fights for them.
#pragma once
#include <array>

#include "server/guild_war.h"

namespace zaro::server {

int islandLevel(GameServer& server, int island);

proto::HeldMine* findMine(GameServer& server, int id);
std::vector<proto::HeldMine*> minesOf(GameServer& server, const std::function<bool(const proto::HeldMine&)>& which);
std::vector<proto::HeldMine*> minesOf(GameServer& server, const Player& player);

struct Guards {  // of a mine that nobody holds
  int stage = 0, level = 0;
  int settlers = 0;   // strangers of guildwar_random_event_npc, beyond the island's first page
  int64_t drops = 0;  // for who beats them
};
Guards guardsOf(GameServer& server, const proto::HeldMine& mine);

// --- what a mine brings in

// The guild that holds half of an island's mines or more gets a bonus there. Nobody rules the richest ones.
constexpr double kRulersBonus = 0.15;
int64_t rulerOf(GameServer& server, int island);

int yieldOf(GameServer& server, const proto::HeldMine& mine);  // in an hour, without bonuses
// As shares of the yield: for a better island, for the guild that rules there, for what the holder's guild has learned.
std::array<double, 3> bonusesOf(GameServer& server, const proto::HeldMine& mine);
double bonusYield(GameServer& server, const proto::HeldMine& mine);

int64_t gathered(GameServer& server, const proto::HeldMine& mine, int64_t until);  // since its owner was paid
int64_t robbed(GameServer& server, const proto::HeldMine& mine, int64_t when);     // by who beats the defence
// What he gets: at least the yield of an hour, and merits.
constexpr int64_t kWinExploit = 20;
Drops lootOf(GameServer& server, const proto::HeldMine& mine);

// Every morning the player gets what his mines have brought in until then.
void payMines(GameServer& server, Player& player);

// --- it changes hands

// Nobody holds it any more: monsters guard it, without protection and unharmed. Who held it gets the rest of what it
// has brought in, wherever he is.
void release(GameServer& server, proto::HeldMine& mine, int64_t when, int64_t lost = 0);
// The holder leaves the mine. If his team is being attacked there, what the attacker could win is paid to the holder
// only when his team has won, or the next morning.
void leave(GameServer& server, proto::HeldMine& mine);
void payStake(GameServer& server, const proto::WarOrder& order);
void take(GameServer& server, proto::HeldMine& mine, Player& owner, const proto::Team& team, int64_t when,
          int64_t lost = 0);

constexpr int kProtections = 3;  // of all his mines, in a day

// Whoever attacks a mine or has won it keeps others away for a while; who only means to, doesn't.
void win(GameServer& server, proto::HeldMine& mine, const Player& winner);
bool isAttacked(GameServer& server, const proto::HeldMine& mine);
bool isWon(GameServer& server, const proto::HeldMine& mine);  // and not yet taken
bool isWonBy(GameServer& server, const proto::HeldMine& mine, const Player& player);
bool isBusy(GameServer& server, const proto::HeldMine& mine, const Player& player);  // others are there
bool canBeAttacked(GameServer& server, const proto::HeldMine& mine, Player& player);
proto::WarMineTerms termsOf(GameServer& server, const proto::HeldMine& mine);
// The fight that was ordered for a mine begins. False when others were faster.
bool beginMineFight(GameServer& server, Player& player);

// --- the player's attack on a mine

proto::WarMember& attackOf(GameServer& server, Player& player);              // ends it when its time is over
void goOn(GameServer& server, Player& player, const proto::HeldMine& mine);  // it has all its time again
void endAttack(GameServer& server, Player& player);                          // who fell in it needs a long rest
// What earlier fights have left of his team. Who turns to another enemy has given up the one before.
Lives& woundsFrom(GameServer& server, Player& player, const proto::HeldMine& mine);
Lives& woundsFrom(GameServer& server, Player& player, const proto::WarEvent& monster);

}  // namespace zaro::server
