/*
 * Works out what the mines of the first guild war bring in, pays it by letter and moves mines from
 * owner to owner. take goes through release, which pays off the old holder and blanks the mine
 * before the new owner is written. An attack is a claim with an end time, kept with the attacker,
 * while a victory is a reservation kept on the mine; isBusy and canBeAttacked weigh both. Wounds
 * belong to one target at a time, so the woundsFrom functions end an attack or hunt that was aimed
 * elsewhere.
 */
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
  // The pointers lead into the world's own list, so what is written through them, as in payMines,
  // changes the mine itself.
  std::vector<HeldMine*> mines;
  for (auto& mine : *warWorld(server).mutable_mines())
    if (which(mine)) mines.push_back(&mine);
  return mines;
}
std::vector<HeldMine*> minesOf(GameServer& server, const Player& player) {
  return minesOf(server, [&](auto& mine) { return mine.owner() == player.id(); });
}

Guards guardsOf(GameServer& server, const HeldMine& mine) {
  constexpr int kStages = 3200000, kSettlers = 3200010;
  // Strength depends on the island alone: level 2 gives 38.
  int level = islandLevel(server, mine.island()), strength = 18 + level * 10;
  if (pageOf(mine.idx(), kMinesOnPage) == 1)
    return {kStages + level, strength, 0, server.row("stage_info", "entry", kStages + level).integer("visible_drops")};
  // The id picks the row, so a mine meets the same settlers each time while the table stays the
  // same: of 8 rows, mine 21 gets the one at index 5.
  Row kind =
      server.table("guildwar_random_event_npc")[size_t(mine.id()) % server.table("guildwar_random_event_npc").size()];
  int settlers = int(kind.integer("id"));
  return {kSettlers + settlers, strength, settlers, kind.integer("drops")};
}

// --- what a mine brings in

int64_t rulerOf(GameServer& server, int island) {
  // Islands of level 3 have no ruler, whoever holds their mines.
  if (islandLevel(server, island) == 3) return 0;
  std::map<int64_t, int> held;
  auto mines = minesOf(server, [&](auto& mine) { return mine.island() == island; });
  // Half of all the island's mines is enough, and those that nobody holds count in the total: 5 of
  // 9, or 5 of 10. If two guilds hold 5 of 10 each, the one whose fifth comes first in the list
  // rules.
  for (auto* mine : mines)
    if (int64_t guild = guildHolding(server, *mine); guild && ++held[guild] * 2 >= int(mines.size())) return guild;
  return 0;
}

int yieldOf(GameServer& server, const HeldMine& mine) {
  int level = islandLevel(server, mine.island());
  // The amount is for an hour, as gathered multiplies it by hours.
  return int(server.row("guildwar_island_efficiency", "entry", level).integer("amount"));
}

std::array<double, 3> bonusesOf(GameServer& server, const HeldMine& mine) {
  // Shares of the base yield: for the island's level (0, 0.1 or 0.2 for levels 1 to 3), for ruling
  // the island, and for the guild's technology. bonusYield adds them up, so one doesn't raise
  // another.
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
  // Counting starts at the last payment or at the owner's arrival, whichever is later. A base of
  // 100 with a bonus of 0.1 gives 165 in an hour and a half; fractions are cut off. Without an
  // owner, or when no time has passed, it is 0.
  int64_t from = std::max(mine.paid(), mine.since());
  double hours = double(until - from) / 3600;
  return mine.owner() && until > from ? int64_t(hours * (yieldOf(server, mine) + bonusYield(server, mine))) : 0;
}

// Half of what has come in today.
int64_t robbed(GameServer& server, const HeldMine& mine, int64_t when) {
  // If 500 have gathered until now and 300 of them before the day began, the robber gets 100. The
  // min keeps the second time from lying after `when`.
  return (gathered(server, mine, when) - gathered(server, mine, std::min(when, server.today().begins()))) / 2;
}

static Drop resourceOf(GameServer& server, const HeldMine& mine, int64_t amount) {
  Row island = server.row("guildwar_island_info", "entry", mine.island());
  return makeDrop(int(island.integer("resource_type")), amount, int(island.integer("resource_refer")));
}

Drops lootOf(GameServer& server, const HeldMine& mine) {
  // An hour's base yield is the least, so a mine without an owner, or one taken a moment ago, is
  // still worth a fight.
  return {resourceOf(server, mine, std::max<int64_t>(yieldOf(server, mine), robbed(server, mine, server.now()))),
          makeDrop(GUILD_XZ_TYPE, kWinExploit)};
}

void payMines(GameServer& server, Player& player) {
  // Pays only up to the start of the day; what comes in today stays in the mine, where robbed
  // counts it. A second call on the same day finds nothing to pay.
  Drops yield;
  for (auto* mine : minesOf(server, player)) {
    if (int64_t amount = gathered(server, *mine, server.today().begins()))
      yield.push_back(resourceOf(server, *mine, amount));
    // Set even if nothing was due, and never moved back, so that no hour is paid twice.
    mine->set_paid(std::max(mine->paid(), server.today().begins()));
  }
  if (!yield.empty()) sendLetter(server, player, Letter::MineYield, yield);
}

// --- it changes hands

static bool isAttackedBy(GameServer& server, const HeldMine& mine, const Player& rival) {
  auto& member = rival.state<WarMember>();
  // A claim runs out by itself; nobody has to clear it for the mine to be free of it.
  return member.mine() == mine.id() && member.until() > server.now();
}

static void payYield(GameServer& server, const HeldMine& mine, Player* holder, int64_t amount) {
  if (holder && !isMadeUp(*holder) && amount > 0)
    sendLetter(server, *holder, Letter::MineYield, {resourceOf(server, mine, amount)});
}

void release(GameServer& server, HeldMine& mine, int64_t when, int64_t lost) {
  // The payment must come first: the owner and the times that it is reckoned from are wiped below.
  payYield(server, mine, ownerOf(server, mine), gathered(server, mine, when) - lost);
  // Only the mine's identity and place survive; team, winner and payment times go with the owner.
  HeldMine free;
  free.set_id(mine.id());
  free.set_island(mine.island());
  free.set_idx(mine.idx());
  mine = free;
}

void leave(GameServer& server, HeldMine& mine) {
  int64_t stake = 0;
  for (int64_t id : server.players().all()) {
    const Player& rival = *server.players().find(id);
    auto& order = rival.state<WarOrder>();
    // A claim alone isn't enough: the rival must be in the middle of a fight for this very mine.
    if (!isAttackedBy(server, mine, rival) || !isFighting(rival, kFirstWar) || order.target() != mine.id()) continue;
    // What he would rob is held back from the holder's payment and noted in the rival's order, and
    // payStake can still send it to the holder. It has to be worked out before release blanks the
    // mine.
    stake = robbed(server, mine, server.now());
    server.players().find(id)->state<WarOrder>().set_stake(stake);
  }
  release(server, mine, server.now(), stake);
}

void payStake(GameServer& server, const WarOrder& order) {
  // The mine only tells which resource it is; the stake goes to the holder named in the order,
  // whoever has the mine by now.
  if (HeldMine* mine = order.stake() ? findMine(server, order.target()) : nullptr)
    payYield(server, *mine, server.players().find(order.holder()), order.stake());
}

void take(GameServer& server, HeldMine& mine, Player& owner, const Team& team, int64_t when, int64_t lost) {
  // Release comes first, because it would wipe the new owner too.
  release(server, mine, when, lost);
  mine.set_owner(owner.id());
  mine.set_since(when);
  *mine.mutable_team() = team;
}

// In seconds: how long a claim lasts after goOn, and how long a winner may take the mine.
constexpr int64_t kAttackTime = 600;

void win(GameServer& server, HeldMine& mine, const Player& winner) {
  // This only reserves the mine; its owner stays until take is called.
  mine.set_winner(winner.id());
  mine.set_take_until(server.now() + kAttackTime);
}

static bool isAttackedBut(GameServer& server, const HeldMine& mine, int64_t player) {
  return std::ranges::any_of(server.players().all(), [&](int64_t id) {
    return id != player && isAttackedBy(server, mine, *server.players().find(id));
  });
}
// The 0 stands for no player, so nobody is left out of the search.
bool isAttacked(GameServer& server, const HeldMine& mine) { return isAttackedBut(server, mine, 0); }
bool isWon(GameServer& server, const HeldMine& mine) { return mine.winner() && mine.take_until() > server.now(); }
bool isWonBy(GameServer& server, const HeldMine& mine, const Player& player) {
  return isWon(server, mine) && mine.winner() == player.id();
}
bool isBusy(GameServer& server, const HeldMine& mine, const Player& player) {
  // While a reservation lasts, it alone decides, and claims of others don't count.
  return isWon(server, mine) ? mine.winner() != player.id() : isAttackedBut(server, mine, player.id());
}
bool canBeAttacked(GameServer& server, const HeldMine& mine, Player& player) {
  // The owner is asked for first, so that a mine without one isn't taken for the guild's own.
  bool ours = mine.owner() && guildHolding(server, mine) == player.info().guild_id();
  return !ours && !isBusy(server, mine, player) && !isWonBy(server, mine, player);
}

WarMineTerms termsOf(GameServer& server, const HeldMine& mine) {
  WarMineTerms terms;
  terms.set_holder(mine.owner());
  // A protected mine costs twice the activity: 20 where others cost 10.
  terms.set_tires(int(server.variable("GUILDWAR_ACTIVITY_COST")) * (mine.protected_until() > server.now() ? 2 : 1));
  return terms;
}

bool beginMineFight(GameServer& server, Player& player) {
  HeldMine* mine = findMine(server, player.state<WarOrder>().target());
  // Asked again here, as the mine may have changed hands or been claimed since the order. On
  // false, nothing has been changed.
  if (!mine || !canBeAttacked(server, *mine, player)) return false;
  goOn(server, player, *mine);
  return true;
}

// --- the player's attack on a mine

void goOn(GameServer& server, Player& player, const HeldMine& mine) {
  WarMember& member = player.state<WarMember>();
  member.set_mine(mine.id());
  // Each call starts the full time anew.
  member.set_until(server.now() + kAttackTime);
}

void endAttack(GameServer& server, Player& player) {
  WarMember& member = player.state<WarMember>();
  // Must come before the lives are cleared, since they tell who has fallen.
  restFallen(server, player, member.lives());
  member.clear_lives();
  member.set_mine(0);
  member.set_until(0);
}

WarMember& attackOf(GameServer& server, Player& player) {
  WarMember& member = player.state<WarMember>();
  // An attack that has run out is ended only when somebody looks, so read it through here to have
  // the fallen sent to rest and old wounds gone.
  if (member.mine() && member.until() <= server.now()) endAttack(server, player);
  return member;
}

Lives& woundsFrom(GameServer& server, Player& player, const HeldMine& mine) {
  endHunt(server, player);
  WarMember& member = attackOf(server, player);
  // Wounds last from fight to fight at the same mine; turning to another one ends the attack, and
  // the list returned is empty.
  if (member.mine() && member.mine() != mine.id()) endAttack(server, player);
  return *member.mutable_lives();
}
Lives& woundsFrom(GameServer& server, Player& player, const WarEvent& monster) {
  endAttack(server, player);
  WarVisits& visits = player.state<WarVisits>();
  // Going on with the same monster keeps the hunters' wounds.
  if (visits.hunt() != monster.id()) endHunt(server, player);
  return *visits.mutable_hunters();
}

}  // namespace zaro::server
