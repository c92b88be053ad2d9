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

// Runs the attacks on mines from the first look to the handover. Starting a fight stores a
// WarOrder with the defenders, the holder and the loot as they were at that moment, and the result
// is settled against this order and the mine as it is by then. endMineFight does the settling for
// a result sent in and, through leaveMineFight, for a fight that the player walked out of. The
// defenders are the owner's team if it is still his own, otherwise the guards of the mine.
WarFightRes defenceOf(GameServer& server, const HeldMine& mine, const Lives& lives) {
  if (Player* owner = ownerOf(server, mine); owner && isOwnTeam(*owner, mine.team()))
    return teamDefence(warTeam(server, kFirstWar, *owner, mine.team()), lives);
  Guards guards = guardsOf(server, mine);
  return monsterDefence(server, guards.stage, guards.level, lives);
}

// A request without terms accepts the mine's as they are now.
template <class Request>
bool isAsSeen(const Request& request, const WarMineTerms& now) {
  // The holder must be the one seen, and the tires may have fallen since but not risen: 2 seen and
  // 1 now passes, 2 seen and 3 now counts as changed.
  auto& seen = request.terms();
  return !request.has_terms() || (seen.holder() == now.holder() && seen.tires() >= now.tires());
}

// A mine without an owner has nobody to tell. The record is written from the owner's side, so the
// attacker's win is his loss.
void tellHolder(GameServer& server, Player& enemy, Player* owner, const HeldMine& mine, const WarFightEnd& fight) {
  if (!owner) return;
  WarRecord record;
  record.set_is_win(!fight.win);
  record.set_enemy_nickname(enemy.info().nickname());
  record.set_island_id(mine.island());
  record.set_fight_time(server.now());
  record.set_batch_id(fight.record);
  rememberAttack(server, *owner, kFirstWar, record);
  // The record is kept in any case; an owner who is connected is also told at once.
  if (Session* session = server.sessionOf(owner->id())) tellPrizes(*session);
}

// A fight for a mine is over; `played` is null when the player has left it.
WarFightEnd endMineFight(GameServer& server, Player& player, const FightResult* played, GuildMineOutRes& reply) {
  HeldMine* target = findMine(server, player.state<WarOrder>().target());
  if (!target) {  // the mine is no longer on the map
    closeFight(server, player);
    return WarFightEnd();
  }
  HeldMine& mine = *target;
  // The player may have fought so long that others have the mine. Then he gets the loot for beating its holder, but not
  // the mine.
  WarOrder order = player.state<WarOrder>();
  // Late means that the mine can't be attacked any more or belongs to somebody else than at the
  // start. If holder 7 has been followed by 9, it is late; if it has no owner now and can be
  // attacked, it may still be won.
  bool same = mine.owner() == order.holder(), late = !canBeAttacked(server, mine, player) || (mine.owner() && !same);
  // Changes the stored order before endFight; the copy taken above keeps its own count.
  if (late) player.state<WarOrder>().set_tires(0);
  Lives gone;  // of defenders who have left it
  // Wounds go to the mine only while the team that was fought still holds it. Otherwise they would
  // hurt defenders who took no part.
  Lives& defenders = same && !late ? *mine.mutable_lives() : gone;
  WarFightEnd end = endFight(server, player, played, *player.state<WarMember>().mutable_lives(), defenders);
  // The holder from the order and not the present owner, since it was his team that fought.
  Player* holder = server.players().find(order.holder());
  tellHolder(server, player, holder, mine, end);
  reply.set_too_late(late);
  bool away = !played && player.state<WarMember>().until() <= server.now();  // his attack's time has run out
  // The attack goes on only after a loss or a fight left early, with the mine still within reach
  // and time remaining.
  if (late || away || end.win) endAttack(server, player);
  else goOn(server, player, mine);
  if (!end.win) {
    payStake(server, order);
    return end;
  }
  Drops loot(order.loot().begin(), order.loot().end());
  // Loot from a player was fixed when the fight began. Guards have none in the order, so theirs is
  // rolled now, after the win.
  if (!order.holder()) loot = rollDrop(server.tables(), guardsOf(server, mine).drops, server.random());
  append(reply.mutable_prizes(), player.give(countMerits(server, kFirstWar, player, loot, mine.island())));
  // Stands after the loot and before the handover: a late winner is paid but gets no mine.
  if (late) return end;
  release(server, mine, server.now(), robbed(server, mine, server.now()));
  // Checked after the release, so a player who already has as many mines as he may hold drives the
  // holder out without taking his place, and rob_success stays unset.
  if (int(minesOf(server, player).size()) >= mostMines(player)) return end;
  win(server, mine, player);
  reply.set_rob_success(1);
  return end;
}

}  // namespace

// Does nothing unless a mine fight has begun. The null result marks the fight as left, and the
// reply is thrown away because nobody waits for it.
void leaveMineFight(GameServer& server, Player& player) {
  GuildMineOutRes nothing;
  if (begunFight(player, kMineFight)) endMineFight(server, player, nullptr, nothing);
}

void answerWarattacks(GameServer& server) {
  // Tells onWarOrder whether a request concerns the mine that the player is already attacking.
  auto goesOn = [&](Player& player, auto& request) { return attackOf(server, player).mine() == request.mine_id(); };
  onWarOrder<WarMineLineReq, WarLineRes>(server, goesOn,
                                         [&](Session& session, const WarMineLineReq& request, WarLineRes& reply) {
                                           Player& player = *session.player;
                                           HeldMine* mine = findMine(server, request.mine_id());
                                           if (!mine) return status::kNotFound;
                                           *reply.mutable_terms() = termsOf(server, *mine);
                                           if (!isAsSeen(request, reply.terms())) return status::kChanged;
                                           *reply.mutable_attacker_lives() = woundsFrom(server, player, *mine);
                                           tellActivities(server, player, *reply.mutable_activity());
                                           // The end of the attack's time is sent only while the
                                           // player has a mine under attack.
                                           if (auto& member = player.state<WarMember>(); member.mine())
                                             reply.set_cd(member.until());
                                           return 0;
                                         });

  onWarOrder<WarMineFightReq, WarFightRes>(
      server, goesOn, [&](Session& session, const WarMineFightReq& request, WarFightRes& reply) {
        Player& player = *session.player;
        // A repeated request for the same mine and team gets the stored teams again and starts no
        // second fight.
        if (auto* again = orderedAgain(player, kMineFight, request.mine_id(), request.team())) {
          reply = again->teams();
          return 0;
        }
        // Settles a fight still open before the mine is looked up, so the checks below see what
        // that fight has left behind.
        leaveWarFight(server, player);
        HeldMine* mine = findMine(server, request.mine_id());
        if (!mine || !canBeAttacked(server, *mine, player)) return status::kChanged;
        WarMineTerms terms = termsOf(server, *mine);
        if (!isAsSeen(request, terms)) return status::kChanged;
        Lives& wounds = woundsFrom(server, player, *mine);
        // Without an attack under way the defenders start unhurt; in a running attack their wounds
        // carry over to the next fight.
        if (!player.state<WarMember>().mine()) mine->clear_lives();
        WarOrder order;
        order.set_war(kFirstWar);
        order.set_fight(kMineFight);
        order.set_target(mine->id());
        order.set_tires(terms.tires());
        *order.mutable_team() = request.team();
        *order.mutable_teams() = defenceOf(server, *mine, mine->lives());
        order.set_holder(mine->owner());
        // Fixed now, so that later changes to the mine do not alter what a win over this holder
        // brings.
        if (mine->owner()) append(order.mutable_loot(), lootOf(server, *mine));
        if (int refused = orderFight(server, player, order, wounds)) return refused;
        reply = order.teams();
        return 0;
      });

  onResult<GuildMineOutReq, GuildMineOutRes>(
      server, [&](Session& session, const GuildMineOutReq& request, GuildMineOutRes& reply) {
        // Without a fight begun there is no order to settle against, and a result sent twice must
        // not be paid twice.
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
