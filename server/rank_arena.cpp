/*
 * Fights out a clash team by team and checks the teams that a player wants to send. fight() adds a
 * result and the number of a kept record for each pair, and won() counts those results.
 */
#include "server/rank_arena.h"

#include <set>

namespace zaro::server {

using namespace proto;

bool Clash::won() const {
  auto victories = std::count_if(fights.begin(), fights.end(), [](auto& fight) { return fight.won; });
  // Half isn't enough: 2 of 3 wins, 1 of 2 doesn't, and neither does a clash without fights.
  return size_t(victories) * 2 > fights.size();
}

void fight(GameServer& server, Clash& clash, int fightType, const Teams& attackers, const Teams& defenders) {
  for (int i = 0; i < std::min(attackers.size(), defenders.size()); ++i) {
    Clash::Fight& fight = clash.fights.emplace_back();
    fight.attackers = attackers[i];
    fight.defenders = defenders[i];
    FightRecordRes record;
    record.set_fight_type(fightType);
    fight.fallen = duel(server, record, fightTeam(server, clash.attacker, fight.attackers),
                        {fightTeam(server, clash.defender, fight.defenders)});
    fight.won = record.fight_result() == FIGHT_WON;
    fight.record = server.players().keepFight(record);
  }
}

bool areOwnTeams(Player& player, const Teams& teams, int count) {
  std::set<int> heroes, angels;
  if (teams.size() != count) return false;
  for (auto& team : teams) {
    if (!isOwnTeam(player, team)) return false;
    // With several teams each needs an angel, and a different one. A hero number of 0 may repeat.
    if (count > 1 && (!team.angel() || !angels.insert(team.angel()).second)) return false;
    for (int hero : team.heroes())
      if (hero && !heroes.insert(hero).second) return false;
  }
  return true;
}

}  // namespace zaro::server
