// The attacking team of a fight as the server has it, with the numbers that decide the battle; and past fights.
#include "proto/server_state.pb.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

void answerFight(GameServer& server) {
  server.on<FightUnitsReq, FightUnitsRes>([&](Session& session, const FightUnitsReq& request, FightUnitsRes& reply) {
    if (int refused = beginFight(server, *session.player, request)) return refused;
    reply = session.player->state<FightTicket>().units();
    return 0;
  });

  server.on<FightRecordReq, FightRecordRes>([&](Session&, const FightRecordReq& request, FightRecordRes& reply) {
    auto fight = server.players().fight(request.reporter_id());
    if (!fight) return status::kFightForgotten;
    reply = *fight;
    return 0;
  });
}

}  // namespace zaro::server
