/*
 * Picks, checks and describes line-ups. A team holds only the entries of its heroes and angel,
 * with 0 for an empty place, so strength is looked up in the player's records each time and
 * follows their growth. The defence is kept in the player's state and replaced once it no longer
 * passes the check, and the arena order ranks players by its power.
 */
#include "server/teams.h"

#include <algorithm>
#include <set>

#include "proto/arena_state.pb.h"
#include "proto/server_state.pb.h"
#include "server/game_server.h"
#include "server/ladder.h"

namespace zaro::server {

using namespace proto;

constexpr size_t kMostHeroes = 5;  // on six places

Team bestTeam(Player& player, const std::vector<Team>& busy) {
  auto isFree = [&](int hero, int angel) {
    // A 0 for hero or angel means that it isn't asked about, so one test serves both.
    return std::ranges::none_of(busy, [&](auto& team) {
      return (angel && team.angel() == angel) || (hero && std::ranges::count(team.heroes(), hero));
    });
  };
  std::vector<const ServerHero*> heroes;
  for (auto& hero : player.record().heroes())
    if (isFree(hero.entry(), 0)) heroes.push_back(&hero);
  std::stable_sort(heroes.begin(), heroes.end(), [](auto* a, auto* b) { return a->ability() > b->ability(); });
  if (heroes.size() > kMostHeroes) heroes.resize(kMostHeroes);
  // The hero's entry tells its vocation: 1xxxxx is a warrior.
  std::stable_sort(heroes.begin(), heroes.end(),
                   [](auto* a, auto* b) { return a->entry() / 100000 < b->entry() / 100000; });
  Team team;
  constexpr int kOrder[] = {1, 0, 2, 4, 3, 5};  // the middle first
  for (int i = 0; i < 6; ++i) team.add_heroes(0);
  size_t warriors =
      size_t(std::count_if(heroes.begin(), heroes.end(), [](auto* hero) { return hero->entry() < 200000; }));
  // The back has three places, so of five heroes at least two must stand in front, even with one
  // warrior or none. Four warriors still put only three there.
  size_t front =
      std::clamp<size_t>(warriors, heroes.size() > 3 ? heroes.size() - 3 : 0, std::min<size_t>(3, heroes.size()));
  // With two of five in front, the places are 1 and 0, then 4, 3 and 5.
  for (size_t i = 0; i < heroes.size(); ++i) team.set_heroes(kOrder[i < front ? i : 3 + i - front], heroes[i]->entry());
  // Starts below 0, so that an angel without power can be chosen too.
  int power = -1;
  for (auto& angel : player.record().angels()) {
    if (angel.ability() > power && isFree(0, angel.angel_entry())) {
      team.set_angel(angel.angel_entry());
      power = angel.ability();
    }
  }
  return team;
}

// A hero named twice fails, as does one the player doesn't have. Hired heroes count only towards
// the limit: four own and one hired pass, five own and one hired don't.
bool isOwnTeam(Player& player, const Team& team, size_t hired) {
  std::set<int> seen;
  for (int hero : team.heroes())
    if (hero && (!player.hero(hero) || !seen.insert(hero).second)) return false;
  size_t heroes = seen.size() + hired;
  return heroes > 0 && heroes <= kMostHeroes && team.heroes_size() <= 6 &&
         (!team.angel() || player.angel(team.angel()));
}

int teamPower(Player& player, const Team& team) {
  int power = 0;
  for (int entry : team.heroes())
    if (auto* hero = entry ? player.hero(entry) : nullptr) power += hero->ability();
  if (auto* angel = player.angel(team.angel())) power += angel->ability();
  return power;
}

// Adds an entry even for an empty place, so the position in the list stays the place in the team.
// Without an angel, `angel` is left untouched.
void describeTeam(Player& player, const Team& team, google::protobuf::RepeatedPtrField<ArenaHero>& heroes,
                  ArenaAngel& angel) {
  for (int entry : team.heroes()) {
    ArenaHero& shown = *heroes.Add();
    ServerHero* hero = entry ? player.hero(entry) : nullptr;
    if (!hero) continue;
    shown.set_entry(entry);
    shown.set_level(hero->level());
    shown.set_star(hero->star());
    shown.set_quality(hero->quality());
    shown.set_ability(hero->ability());
  }
  if (ServerAngel* own = player.angel(team.angel())) {
    angel.set_entry(team.angel());
    angel.set_level(own->level());
    angel.set_star(own->star());
    angel.set_ability(own->ability());
  }
}

ServerTeamBase fightTeam(GameServer& server, Player& player, const Team& team) {
  ServerTeamBase base;
  auto& info = player.info();
  base.set_id(player.id());
  base.set_name(info.nickname());
  base.set_level(info.level());
  base.set_avatar(info.avatar());
  base.set_avatar_type(info.avatar_type());
  base.set_district(1);
  base.set_origin(info.guild_name());
  base.set_fightability(teamPower(player, team));
  if (auto* angel = player.angel(team.angel())) *base.add_units() = server.units().fighter(*angel);
  // Positions count from 1 and keep the gaps: a hero on index 3 fights at position 4 even if index
  // 2 is empty.
  for (int i = 0; i < team.heroes_size(); ++i) {
    if (auto* hero = team.heroes(i) ? player.hero(team.heroes(i)) : nullptr)
      *base.add_units() = server.units().fighter(*hero, i + 1);
  }
  return base;
}

// The result refers to the player's state, so a later call can change what it shows.
const Team& defence(Player& player) {
  Team& team = player.state<Team>();
  if (!isOwnTeam(player, team)) team = bestTeam(player);
  return team;
}

const google::protobuf::RepeatedField<int64_t>& arenaOrder(GameServer& server) {
  auto power = [](Player& player) { return teamPower(player, defence(player)); };
  return Ladder(server, *server.players().world().state<ArenaOrder>().mutable_players(), power).order();
}

int arenaRank(GameServer& server, int64_t player) {
  auto& order = arenaOrder(server);
  auto at = std::find(order.begin(), order.end(), player);
  return at == order.end() ? 0 : int(at - order.begin()) + 1;
}

}  // namespace zaro::server
