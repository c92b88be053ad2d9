// What the main city asks: red points, energy, gifts of the season, the latest chat.
#include "proto/chat.pb.h"
#include "proto/city.pb.h"
#include "server/game_server.h"

namespace zaro::server {

using namespace proto;

void answerCity(GameServer& server) {
  server.hear<EnterCityReq>([](Session&, const EnterCityReq&) {});
  server.hear<RedPointsReq>([](Session&, const RedPointsReq&) {});
  server.on<EnergyRecoveryReq, EnergyRecoveryRes>([](Session& session, const EnergyRecoveryReq&, EnergyRecoveryRes& reply) {
    reply.set_last_recover_time(session.player->state<Account>().energy_time());
    return 0;
  });
  server.on<QueryHistoryTalkReq, QueryHistoryTalkRes>(
      [&](Session&, const QueryHistoryTalkReq& request, QueryHistoryTalkRes& reply) {
        reply.set_channel(request.channel());
        for (auto& line : server.players().world().state<QueryHistoryTalkRes>().speaks())
          if (line.channel() == request.channel()) *reply.add_speaks() = line;
        return 0;
      });
}

}  // namespace zaro::server
