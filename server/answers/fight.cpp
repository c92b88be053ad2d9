// The attacking team of a fight as the server has it, with the numbers that decide the battle; and past fights.
#include "server/fights.h"
#include "server/game_server.h"
#include "server/guilds.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

void answerFight(GameServer& server) {
  server.on<FightUnitsReq, FightUnitsRes>([&](Session& session, const FightUnitsReq& request, FightUnitsRes& reply) {
<<<<<<< HEAD
    if (int refused = beginFight(server, *session.player, request)) return refused;
    reply = session.player->state<FightTicket>().units();
=======
    Player& player = *session.player;
    Team team;
    for (int i = 0; i < request.units_size(); ++i) {
      if (i == 0) team.set_angel(request.units(i));
      else team.add_heroes(request.units(i));
    }
    // Of the hired heroes, the one who lends them must have them.
    Player* renter = request.has_renter() ? server.players().find(request.renter()) : nullptr;
    std::vector<ServerFightUnit> hired;
    for (int place = 1; place < request.renter_units_size(); ++place) {
      if (!request.renter_units(place)) continue;
      ServerHero* hero = renter ? renter->hero(request.renter_units(place)) : nullptr;
      if (!hero) return status::kInvalidTeam;
      hired.push_back(server.units().fighter(*hero, place));
      hireMercenary(server, player, *renter, hero->entry());
    }
    if (hired.empty() && !isOwnTeam(player, team)) return status::kInvalidTeam;

    FightTicket& ticket = player.state<FightTicket>();
    ticket.set_fight_type(request.fight_type());
    ticket.clear_result(), ticket.clear_answer();
    reply.set_refer(ticket.units().refer() + 1);
    *reply.mutable_team_base() = fightTeam(server, player, team);
    for (auto& unit : hired) {
      *reply.mutable_team_base()->add_units() = unit;
      reply.mutable_team_base()->set_fightability(reply.team_base().fightability() + unit.ability());
    }
    drawRandoms(server, reply.mutable_urandom());
    *ticket.mutable_units() = reply;
>>>>>>> guild
    return 0;
  });

  server.on<FightRecordReq, FightRecordRes>([&](Session&, const FightRecordReq& request, FightRecordRes& reply) {
    auto fight = server.players().fight(request.reporter_id());
    if (!fight) return status::kNotFound;
    reply = *fight;
    return 0;
  });
}

}  // namespace zaro::server
