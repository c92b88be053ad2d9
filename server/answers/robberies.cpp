// Robberies of the second guild war: a mine's defence teams are beaten one after the other, within half an hour.
#include <algorithm>
#include <set>

#include "proto/battle.pb.h"
#include "server/fights.h"
#include "server/lists.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/war_digs.h"

namespace zaro::server {

using namespace proto;

namespace {

// An attack begins with 6 fights, and each beaten team that leaves another one standing adds 2.
// Since the fight itself costs one, beating the first team at once leaves 6 - 1 + 2 = 7.
constexpr int kFights = 6, kFightsAdded = 2;
// In seconds: half an hour at the start, and 5 minutes more together with the added fights.
constexpr int64_t kAttackTime = 1800, kTimeAdded = 300;

// The map is sorted by index, so the teams are listed in the order in which they are fought.
void tellTeams(GameServer& server, Player& player, const std::map<int, Team>& teams,
               google::protobuf::RepeatedPtrField<WarDefenceTeam>& list) {
  for (auto& [index, team] : teams) {
    WarDefenceTeam& one = *list.Add();
    one.set_army(index);
    *one.mutable_team() = fightTeam(server, player, team);
  }
}

// --- an attack. It stands until the player has heard that it is over.

void beginAttack(GameServer& server, SpardaMember& member, const Dig& dig) {
  // The robbery is counted when the attack begins, so giving up later doesn't bring it back. The
  // caller must have run endAttack before, because the defence below is added to the member's map
  // without clearing it.
  member.set_robs(member.robs() + 1);
  member.set_mine(dig.id());
  member.set_fights(kFights);
  member.set_until(server.now() + kAttackTime);
  // The attack keeps its own copy of the defence. If the owner rearranges his teams meanwhile,
  // this attack still meets the old ones.
  for (auto& [army, team] : defenceOf(*server.players().find(dig.owner()))) (*member.mutable_defence())[army] = team;
  // Looks for the lowest army in the defence. kTeams lies above the valid indices, so the first
  // team found replaces it; with teams 1 and 2 the attack starts at 1.
  member.set_army(kTeams);
  for (auto& [army, team] : member.defence()) member.set_army(std::min(member.army(), army));
}

bool isAttacking(GameServer& server, const SpardaMember& member, int mine) {
  return member.mine() == mine && isRunning(server, member);
}

// Clears what belongs to one attack. The counts of robberies made and bought, and the member's own
// defence teams in `units`, must outlast it and are left alone.
void endAttack(SpardaMember& member) {
  member.set_mine(0);
  member.set_until(0);
  member.set_fights(0);
  member.set_army(0);
  member.set_beaten(false);
  member.clear_lives();
  member.clear_defenders();
  member.clear_died_angels();
  member.clear_defence();
}

// A fight of the attack is over; `played` is null when the player has left it.
void endRobbery(GameServer& server, Player& player, const FightResult* played, SpardaMineOutRes& reply) {
  SpardaMember& member = spardaMember(player);
  // A fight is used up whether it was won, lost or left.
  member.set_fights(member.fights() - 1);
  // The lives of the attackers and of the defenders are handed over for writing. Later fights of
  // the same attack start from these lists.
  WarFightEnd end = endFight(server, player, played, *member.mutable_lives(), *member.mutable_defenders());
  reply.set_fight_result(end.win);
  reply.set_score(end.star);
  reply.mutable_fight()->set_reporter_id(end.record);
  // After a lost fight the angels of the player's team, read from the ticket, are marked as died;
  // the order for a later fight refuses a team led by one of them.
  for (auto& unit : player.state<FightTicket>().units().team_base().units())
    if (!end.win && isAngelFighter(unit.type())) member.add_died_angels(unit.refer());
  Dig* dig = findDig(server, member.mine());
  // The mine may have been closed during the fight. The player still gets the result, but there is
  // no loot and no record for the owner.
  if (!dig) return;
  // Finds the lowest army above the current one; kTeams means that none is left. With teams 0 and
  // 2, beating 0 leads to 2, and beating 2 leaves kTeams, so the mine is robbed.
  int next = kTeams;
  for (auto& [army, team] : member.defence())
    if (army > member.army()) next = std::min(next, army);
  bool robbed = end.win && next == kTeams;
  WarRecord record;
  // The record is written from the owner's side: he has won when the mine wasn't robbed.
  record.set_is_win(!robbed);
  if (robbed) {
    // Worked out before the dig's own counts change, so that the robber's prizes and the owner's
    // loss come from the same figures.
    Yield loot = lootOf(server, *dig);
    if (hasToLose(server, *dig, server.now())) {  // else the robber is paid as promised, but the owner loses nothing
      dig->set_robbed(dig->robbed() + 1);
      dig->set_lost(dig->lost() + loot.output);
      tellLoot(record, loot);
    }
    append(reply.mutable_prizes(), player.give(countMerits(server, kSecondWar, player, dropsOf(loot))));
    reply.set_rob_success(true);
    endAttack(member);
  } else if (end.win) {
    // A team was beaten but others remain, so the attack moves on to the next army. `beaten` lasts
    // until the next WarRobReq has told the player about the added time and fights.
    member.set_army(next);
    member.set_fights(member.fights() + kFightsAdded);
    member.set_until(member.until() + kTimeAdded);
    member.set_beaten(true);
    return;  // the owner hears of robberies, and of teams that held
  }
  // Reached after a robbery and after a lost fight. A lost fight leaves the attack standing
  // against the same army, with one fight fewer.
  Player& owner = *server.players().find(dig->owner());
  record.set_enemy_nickname(player.info().nickname());
  record.set_mine_entry(dig->entry());
  record.set_fight_time(server.now());
  record.set_batch_id(end.record);
  rememberAttack(server, owner, kSecondWar, record);
  // The notice goes to an owner who has a session; the record is remembered in either case.
  if (Session* other = server.sessionOf(owner.id())) other->push(WarAttackedNtf());
}

}  // namespace

// A fight that the player has left is lost; one that the server was to fight by itself is fought, as if he had asked.
void leaveRobbery(GameServer& server, Player& player) {
  // Nobody waits for this reply, so it is filled and thrown away. `automatic` is an empty result,
  // but passing its address rather than null tells endRobbery that the fight wasn't abandoned.
  SpardaMineOutRes nothing;
  FightResult automatic;
  if (begunFight(player, kRobbery)) endRobbery(server, player, nullptr, nothing);
  else if (begunFight(player, kAutoRobbery)) endRobbery(server, player, &automatic, nothing);
}

void answerRobberies(GameServer& server) {
  server.on<WarMineInfoReq2, WarMineInfoRes2>(
      [&](Session& session, const WarMineInfoReq2& request, WarMineInfoRes2& reply) {
        tendDigs(server);
        Dig* dig = findDig(server, request.mine());
        Player* owner = dig ? server.players().find(dig->owner()) : nullptr;
        if (!owner) return status::kChanged;
        SpardaMember& member = spardaMember(*session.player);
        *reply.mutable_defender() = fightTeam(server, *owner, {});
        *reply.mutable_guild_id() = guidOf(dig->guild());
        tellTeams(server, *owner, defenceOf(*owner), *reply.mutable_defender_teams());
        Yield gathered = gatheredOf(server, *dig);
        bool promised = isAttacking(server, member, dig->id());  // whatever has become of the mine
        // While his attack runs, the player sees the loot even if the mine could no longer be
        // chosen. For a mine that he can't rob the loot stays empty.
        Yield loot = promised || canBeRobbed(server, *dig, *session.player) ? lootOf(server, *dig) : Yield();
        reply.set_mine_entry(dig->entry());
        reply.set_island_id(dig->island());
        reply.set_cd(dig->end());
        reply.set_rob_times(robsLeft(member));
        reply.set_rob_amount(kRobs);
        reply.set_buy_times(member.bought());
        reply.set_total_buy(kRobsToBuy);
        reply.set_cost(robPrice(member));
        reply.set_mine_rob(loot.output);
        reply.set_exploit(loot.exploit());
        reply.set_total_output(gathered.output);
        reply.set_total_exploit(gathered.exploit());
        return 0;
      });

  // True for a request that carries on an attack: the client says so, or the attack on this mine
  // is still running.
  auto goesOn = [&](Player& player, const WarRobReq& request) {
    return request.go_on() || isAttacking(server, spardaMember(player), request.mine());
  };
  onWarOrder<WarRobReq, WarRobRes>(server, goesOn, [&](Session& session, const WarRobReq& request, WarRobRes& reply) {
    SpardaMember& member = spardaMember(*session.player);
    Dig* dig = findDig(server, request.mine());
    // True while the member's attack belongs to this mine, even if its time or its fights have run
    // out.
    bool same = dig && member.mine() == dig->id();
    // Asking again during a running attack just reports how it stands. Otherwise a repeated
    // request would use up another robbery.
    if (!request.go_on() && !(same && isRunning(server, member))) {
      leaveWarFight(server, *session.player);  // a fight that hasn't ended belongs to another attack
      if (!dig || !canBeRobbed(server, *dig, *session.player)) return status::kChanged;
      if (robsLeft(member) <= 0) return status::kNoTimesLeft;
      // Clears what is left of an earlier attack, so that its lives, died angels and defence don't
      // reach the new one.
      endAttack(member);
      beginAttack(server, member, *dig);
      same = true;
    }
    reply.set_rest_rob_times(robsLeft(member));
    if (!same) return 0;  // the mine or the attack has been closed
    // The bonus for a beaten team is reported once; the flag is cleared right after.
    if (member.beaten()) {
      reply.set_increased_cd(kTimeAdded);
      reply.set_increased_fight_times(kFightsAdded);
    }
    member.set_beaten(false);
    reply.set_rest_fight_times(member.fights());
    reply.set_cd(member.until());
    reply.set_army(member.army());
    tellTeams(server, *server.players().find(dig->owner()), {member.defence().begin(), member.defence().end()},
              *reply.mutable_defender_teams());
    *reply.mutable_defender_lives() = member.defenders();
    // Has to come last, because the reply above is read from the fields that this clears.
    if (!isRunning(server, member)) endAttack(member);  // now the player knows
    return 0;
  });

  server.on<WarRetreatReq2, WarRetreatRes2>([&](Session& session, const WarRetreatReq2&, WarRetreatRes2&) {
    // Leaving comes first: a robbery that is settled then still needs the mine and the defence,
    // which endAttack clears.
    leaveWarFight(server, *session.player);
    endAttack(spardaMember(*session.player));
    return 0;
  });

  onWarOrder<WarBuyRobReq, WarBuyRobRes>(server, {}, [&](Session& session, const WarBuyRobReq&, WarBuyRobRes& reply) {
    SpardaMember& member = spardaMember(*session.player);
    if (member.bought() >= kRobsToBuy) return status::kNoTimesLeft;
    // The price is taken before the count goes up. The reply below reads it afterwards and so
    // shows what the next one costs.
    if (int refused = session.player->pay(COST_CASH_TYPE, robPrice(member))) return refused;
    member.set_bought(member.bought() + 1);
    reply.set_buy_rob_cost(robPrice(member));
    return 0;
  });

  server.on<WarRobLineReq, WarLineRes>([&](Session& session, const WarRobLineReq& request, WarLineRes& reply) {
    SpardaMember& member = spardaMember(*session.player);
    if (!isAttacking(server, member, request.mine())) return status::kChanged;
    *reply.mutable_attacker_lives() = member.lives();
    *reply.mutable_died_angels() = member.died_angels();
    reply.set_cd(member.until());
    return 0;
  });

  server.on<WarRobFightReq, WarFightRes>([&](Session& session, const WarRobFightReq& request, WarFightRes& reply) {
    Player& player = *session.player;
    int kind = request.auto_() ? kAutoRobbery : kRobbery;
    // The same kind, mine and team ordered again gets the stored teams back, without leaving the
    // fight or ordering a new one.
    if (auto* again = orderedAgain(player, kind, request.mine(), request.team())) {
      reply = again->teams();
      reply.set_refer(player.state<FightTicket>().units().refer());
      return 0;
    }
    leaveWarFight(server, player);
    SpardaMember& member = spardaMember(player);
    // Checked after the earlier fight has been left, since settling that one can use up the last
    // fight or end the attack.
    if (!isAttacking(server, member, request.mine())) return status::kChanged;
    // The first unit is the team's angel. An empty team passes here and is left to orderFight.
    if (request.team().units_size() && contains(member.died_angels(), request.team().units(0)))
      return status::kInvalidTeam;
    // The enemy is the current army from the defence copied when the attack began, combined with
    // what earlier fights recorded about the defenders.
    WarOrder order;
    order.set_war(kSecondWar);
    order.set_fight(kind);
    order.set_target(request.mine());
    *order.mutable_team() = request.team();
    Player& owner = *server.players().find(findDig(server, member.mine())->owner());
    *order.mutable_teams() =
        teamDefence(warTeam(server, kSecondWar, owner, member.defence().at(member.army())), member.defenders());
    if (int refused = orderFight(server, player, order, member.lives())) return refused;
    reply = order.teams();
    if (!request.auto_()) return 0;  // the client asks for the team itself, when the battle begins
    // For an automatic fight the team is built from the order and the fight begun at once, under
    // the kind that the result handler looks for.
    FightUnitsReq team;
    *team.mutable_units() = request.team().units();
    *team.mutable_renter_units() = request.team().renter_units();
    if (request.team().renter()) team.set_renter(request.team().renter());
    team.set_fight_type(kAutoRobbery);
    int refused = beginFight(server, player, team);
    reply.set_refer(player.state<FightTicket>().units().refer());
    return refused;
  });

  // The result of a fight that was played, or, without one, the order to fight it here.
  onResult<SpardaMineOutReq, SpardaMineOutRes>(
      server, [&](Session& session, const SpardaMineOutReq& request, SpardaMineOutRes& reply) {
        // The request must fit the kind of fight that was begun: with a result for a played one,
        // without for an automatic one. In the second case request.fight() is protobuf's empty
        // default, never null, so the fight doesn't count as left.
        if (!begunFight(*session.player, request.has_fight() ? kRobbery : kAutoRobbery)) return status::kFightRefused;
        endRobbery(server, *session.player, &request.fight(), reply);
        return 0;
      });

  server.on<WarDefendReq2, WarDefendRes2>([&](Session& session, const WarDefendReq2& request, WarDefendRes2&) {
    // The units come as one flat list, kTeamUnits for each team, with the angel in the first place
    // of each block.
    if (request.units_size() != kTeams * kTeamUnits) return status::kBadRequest;
    std::set<int> seen;
    for (int i = 0; i < request.units_size(); ++i) {  // angels and heroes may have the same numbers
      // Angels are stored as negative numbers, so angel 5 becomes -5 and doesn't clash with hero
      // 5. The same unit in two places is refused; empty places are 0 and may repeat.
      if (int unit = request.units(i); unit && !seen.insert(i % kTeamUnits ? unit : -unit).second)
        return status::kInvalidTeam;
    }
    // A team is either wholly empty or has an angel and passes isOwnTeam. All teams are checked
    // before the list is stored, so one bad team leaves the old defence in place.
    for (int i = 0; i < kTeams; ++i) {
      Team team = teamOf(request.units(), i);
      bool empty =
          !team.angel() && std::all_of(team.heroes().begin(), team.heroes().end(), [](int hero) { return hero == 0; });
      if (!empty && (!team.angel() || !isOwnTeam(*session.player, team))) return status::kInvalidTeam;
    }
    *session.player->state<SpardaMember>().mutable_units() = request.units();
    return 0;
  });
}

}  // namespace zaro::server
