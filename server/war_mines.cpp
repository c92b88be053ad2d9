#include "server/war_mines.h"

#include <algorithm>
#include <numeric>

#include "server/letters.h"
#include "server/rules/rewards.h"
#include "server/world.h"
#include "tables/pages.h"

namespace zaro::server {

using namespace proto;

int islandLevel(GameServer& server, int island) {
  return int(server.row("guildwar_island_info", "entry", island).integer("level"));
}

HeldMine* findMine(GameServer& server, int id) {
  for (auto& mine : *warWorld(server).mutable_mines())
    if (mine.id() == id) return &mine;
  return nullptr;
}

std::vector<HeldMine*> minesOf(GameServer& server, const std::function<bool(const HeldMine&)>& which) {
  std::vector<HeldMine*> mines;
  for (auto& mine : *warWorld(server).mutable_mines())
    if (which(mine)) mines.push_back(&mine);
  return mines;
}
std::vector<HeldMine*> minesOf(GameServer& server, const Player& player) {
  return minesOf(server, [&](auto& mine) { return mine.owner() == player.id(); });
}

Guards guardsOf(GameServer& server, const HeldMine& mine) {
  constexpr int kStages = 3200000, kSettlers = 3200010, kKinds = 3;
  int level = islandLevel(server, mine.island()), strength = 18 + level * 10;
  if (pageOf(mine.idx(), kMinesOnPage) == 1) return {kStages + level, strength};
  int kind = 1 + mine.id() % kKinds;
  return {kSettlers + kind, strength, kind};
}

// --- what a mine brings in

int64_t rulerOf(GameServer& server, int island) {
  if (islandLevel(server, island) == 3) return 0;
  std::map<int64_t, int> held;
  auto mines = minesOf(server, [&](auto& mine) { return mine.island() == island; });
  for (auto* mine : mines)
    if (int64_t guild = guildHolding(server, *mine); guild && ++held[guild] * 2 >= int(mines.size())) return guild;
  return 0;
}

int yieldOf(GameServer& server, const HeldMine& mine) {
  int level = islandLevel(server, mine.island());
  return int(server.row("guildwar_island_efficiency", "entry", level).integer("amount"));
}

std::array<double, 3> bonusesOf(GameServer& server, const HeldMine& mine) {
  int64_t guild = guildHolding(server, mine);
  bool rules = guild && rulerOf(server, mine.island()) == guild;
  return {0.1 * (islandLevel(server, mine.island()) - 1), rules ? kRulersBonus : 0,
          miningBonus(miningTech(server, guild))};
}
double bonusYield(GameServer& server, const HeldMine& mine) {
  auto bonuses = bonusesOf(server, mine);
  return yieldOf(server, mine) * std::accumulate(bonuses.begin(), bonuses.end(), 0.0);
}

int64_t gathered(GameServer& server, const HeldMine& mine, int64_t until) {
  int64_t from = std::max(mine.paid(), mine.since());
  double hours = double(until - from) / 3600;
  return mine.owner() && until > from ? int64_t(hours * (yieldOf(server, mine) + bonusYield(server, mine))) : 0;
}

static int64_t today(GameServer& server) {
  constexpr int64_t kDay = 86400;
  return server.nextDay() - kDay;
}

// Half of what has come in today.
int64_t robbed(GameServer& server, const HeldMine& mine, int64_t when) {
  return (gathered(server, mine, when) - gathered(server, mine, std::min(when, today(server)))) / 2;
}

static Drop resourceOf(GameServer& server, const HeldMine& mine, int64_t amount) {
  Row island = server.row("guildwar_island_info", "entry", mine.island());
  return makeDrop(int(island.integer("resource_type")), amount, int(island.integer("resource_refer")));
}

Drops lootOf(GameServer& server, const HeldMine& mine) {
  return {resourceOf(server, mine, std::max<int64_t>(yieldOf(server, mine), robbed(server, mine, server.now()))),
          makeDrop(GUILD_XZ_TYPE, kWinExploit)};
}

void payMines(GameServer& server, Player& player) {
  Drops yield;
  for (auto* mine : minesOf(server, player)) {
    if (int64_t amount = gathered(server, *mine, today(server))) yield.push_back(resourceOf(server, *mine, amount));
    mine->set_paid(std::max(mine->paid(), today(server)));
  }
  if (!yield.empty()) sendLetter(server, player, Letter::MineYield, yield);
}

// --- it changes hands

void release(GameServer& server, HeldMine& mine, int64_t when, int64_t lost) {
  Player* owner = ownerOf(server, mine);
  if (int64_t rest = owner && !isMadeUp(*owner) ? gathered(server, mine, when) - lost : 0; rest > 0) {
    sendLetter(server, *owner, Letter::MineYield, {resourceOf(server, mine, rest)});
  }
  HeldMine free;
  free.set_id(mine.id()), free.set_island(mine.island()), free.set_idx(mine.idx());
  mine = free;
}

void take(GameServer& server, HeldMine& mine, Player& owner, const Team& team, int64_t when, int64_t lost) {
  release(server, mine, when, lost);
  mine.set_owner(owner.id()), mine.set_since(when);
  *mine.mutable_team() = team;
}

constexpr int64_t kAttackTime = 600;

void claim(GameServer& server, HeldMine& mine, const Player& rival, bool won) {
  mine.set_rival(rival.id()), mine.set_won(won);
  mine.set_rival_until(server.now() + kAttackTime);
}

static bool isClaimed(GameServer& server, const HeldMine& mine) {
  return mine.rival() && mine.rival_until() > server.now();
}
bool isWon(GameServer& server, const HeldMine& mine) { return mine.won() && isClaimed(server, mine); }
bool isWonBy(GameServer& server, const HeldMine& mine, const Player& player) {
  return isWon(server, mine) && mine.rival() == player.id();
}
bool isBusy(GameServer& server, const HeldMine& mine, const Player& player) {
  return isClaimed(server, mine) && mine.rival() != player.id();
}
bool canBeAttacked(GameServer& server, const HeldMine& mine, Player& player) {
  bool ours = mine.owner() && guildHolding(server, mine) == player.info().guild_id();
  return !ours && !isBusy(server, mine, player) && !isWonBy(server, mine, player);
}

WarMineTerms termsOf(GameServer& server, const HeldMine& mine) {
  WarMineTerms terms;
  terms.set_holder(mine.owner());
  terms.set_tires(int(server.variable("GUILDWAR_ACTIVITY_COST")) * (mine.protected_until() > server.now() ? 2 : 1));
  return terms;
}

bool beginMineFight(GameServer& server, Player& player) {
  HeldMine* mine = findMine(server, player.state<WarOrder>().target());
  if (!mine || !canBeAttacked(server, *mine, player)) return false;
  claim(server, *mine, player, false);
  WarMember& member = player.state<WarMember>();
  if (member.mine() == mine->id()) member.set_until(mine->rival_until());  // it isn't over while somebody fights
  return true;
}

// --- the player's attack on a mine

void endAttack(GameServer& server, Player& player) {
  WarMember& member = player.state<WarMember>();
  if (HeldMine* mine = findMine(server, member.mine()); mine && mine->rival() == player.id() && !mine->won())
    mine->set_rival(0);
  restFallen(server, player, member.lives());
  member.clear_lives();
  member.set_mine(0), member.set_until(0);
}

WarMember& attackOf(GameServer& server, Player& player) {
  WarMember& member = player.state<WarMember>();
  if (member.mine() && member.until() <= server.now()) endAttack(server, player);
  return member;
}

}  // namespace zaro::server
