// Fights for the mines of the first guild war: who beats a mine's defenders may take it.
#include "proto/battle.pb.h"
#include "server/fights.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/war_mines.h"

namespace zaro::server {

using namespace proto;

namespace {

WarFightRes defenceOf(GameServer& server, const HeldMine& mine, const Lives& lives) {
  if (Player* owner = ownerOf(server, mine); owner && isOwnTeam(*owner, mine.team()))
    return teamDefence(warTeam(server, kFirstWar, *owner, mine.team()), lives);
  auto [stage, level] = guardsOf(server, mine);
  return monsterDefence(server, stage, level, lives);
}

void tellOwner(GameServer& server, Player& enemy, const HeldMine& mine, const WarFightEnd& fight) {
  Player* owner = ownerOf(server, mine);
  if (!owner) return;
  WarRecord record;
  record.set_is_win(!fight.win);
  record.set_enemy_nickname(enemy.info().nickname());
  record.set_island_id(mine.island());
  record.set_fight_time(server.now());
  record.set_batch_id(fight.record);
  rememberAttack(*owner->state<WarMember>().mutable_records(), record);
  if (Session* session = server.sessionOf(owner->id())) tellPrizes(*session);
}

// A fight for a mine is over; `played` is null when the player has left it.
WarFightEnd endMineFight(GameServer& server, Player& player, const FightResult* played, GuildMineOutRes& reply) {
  HeldMine* target = findMine(server, player.state<WarOrder>().target());
  if (!target) return closeFight(server, player), WarFightEnd();  // of a map that was
  HeldMine& mine = *target;
  WarMember& member = player.state<WarMember>();
  if (!canBeAttacked(server, mine, player)) {  // it took him too long: others have been there
    Lives theirs;
    WarFightEnd late = endFight(server, player, played, *member.mutable_lives(), theirs);
    return endAttack(server, player), late;
  }
  WarFightEnd end = endFight(server, player, played, *member.mutable_lives(), *mine.mutable_lives());
  claim(server, mine, player, false);
  member.set_mine(mine.id()), member.set_until(mine.rival_until());
  tellOwner(server, player, mine, end);
  if (!end.win) return end;
  Drops loot = lootOf(server, mine);
  if (!mine.owner()) {  // as the window with the monsters has promised
    int64_t drops = server.row("stage_info", "entry", guardsOf(server, mine).stage).integer("visible_drops");
    loot = rollDrop(server.tables(), drops, server.random());
  }
  append(reply.mutable_prizes(), player.give(loot));
  addMerit(*warWorld(server).mutable_merits(), player, kWinExploit, mine.island());
  endAttack(server, player);
  release(server, mine, server.now(), robbed(server, mine, server.now()));
  if (int(minesOf(server, player).size()) >= mostMines(player)) return end;
  claim(server, mine, player, true);
  reply.set_rob_success(1);
  return end;
}

}  // namespace

void leaveMineFight(GameServer& server, Player& player) {
  GuildMineOutRes nothing;
  if (begunFight(player, kMineFight)) endMineFight(server, player, nullptr, nothing);
}

void answerWarattacks(GameServer& server) {
  server.on<WarMineLineReq, WarLineRes>([&](Session& session, const WarMineLineReq& request, WarLineRes& reply) {
    WarMember& member = attackOf(server, *session.player);
    endHunt(server, *session.player);
    if (!findMine(server, request.mine_id())) return status::kNotFound;
    tellActivities(server, *session.player, *reply.mutable_activity());
    if (member.mine() != request.mine_id()) return 0;
    *reply.mutable_attacker_lives() = member.lives();
    reply.set_cd(member.until());
    return 0;
  });

  server.on<WarMineFightReq, WarFightRes>([&](Session& session, const WarMineFightReq& request, WarFightRes& reply) {
    Player& player = *session.player;
    if (auto* again = orderedAgain(player, kMineFight, request.mine_id(), request.team())) {
      reply = again->defence();
      return 0;
    }
    leaveWarFight(server, player);
    HeldMine* mine = findMine(server, request.mine_id());
    if (!mine || !canBeAttacked(server, *mine, player)) return status::kChanged;
    WarMember& member = attackOf(server, player);
    bool goesOn = member.mine() == mine->id();
    WarOrder order;
    order.set_war(kFirstWar), order.set_fight(kMineFight), order.set_target(mine->id());
    bool hard = mine->protected_until() > server.now();
    order.set_tires(int(server.variable("GUILDWAR_ACTIVITY_COST")) * (hard ? 2 : 1));
    *order.mutable_team() = request.team();
    *order.mutable_defence() = defenceOf(server, *mine, goesOn ? mine->lives() : Lives());
    if (int refused = orderFight(server, player, order, member.lives())) return refused;
    claim(server, *mine, player, false);
    if (goesOn) member.set_until(mine->rival_until());  // it isn't over while somebody fights
    else endAttack(server, player), mine->clear_lives();
    reply = order.defence();
    return 0;
  });

  server.once<GuildMineOutReq, GuildMineOutRes>(
      [&](Session& session, const GuildMineOutReq& request, GuildMineOutRes& reply) {
        if (!begunFight(*session.player, kMineFight)) return status::kFightRefused;
        WarFightEnd end = endMineFight(server, *session.player, &request.fight(), reply);
        reply.set_fight_result(end.win);
        reply.set_score(end.star);
        return 0;
      });

  server.on<WarRetreatReq, WarRetreatRes>([&](Session& session, const WarRetreatReq&, WarRetreatRes&) {
    endAttack(server, *session.player);
    return 0;
  });
}

}  // namespace zaro::server
