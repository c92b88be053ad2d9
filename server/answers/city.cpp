// What the main city asks: red points, energy, gifts of the season, the latest chat.
#include "proto/chat.pb.h"
#include "proto/change.h"
#include "proto/city.pb.h"
#include "server/guilds.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

void answerCity(GameServer& server) {
  server.hear<EnterCityReq>([](Session&, const EnterCityReq&) {});
  // The marks on the city's buttons that only the server knows: applications to the guild that the player may decide.
  server.hear<RedPointsReq>([&](Session& session, const RedPointsReq&) {
    constexpr int applications = 8;  // the mark's number
    WorldGuild* guild = guildOf(server, *session.player);
    ChangeNotification marks;
    marks.set_ident(int(ChangeIdent::RedPoints));
    marks.set_flags(std::string(1, char(1 << (applications - 1))));
    marks.add_data(guild && roleIn(*guild, session.player->id()) < kMember && guild->applicants_size() > 0);
    session.push(marks);
  });
  server.on<FestivalGiftReq, FestivalGiftRes>([](Session& session, const FestivalGiftReq& request, FestivalGiftRes& reply) {
    auto& gifts = *session.player->record().mutable_gift_everyday_record();
    bool daily = request.kind() == 0;
    if (daily ? gifts.everyday_draw() : gifts.greeting_draw()) return status::kAlreadyDone;
    daily ? gifts.set_everyday_draw(1) : gifts.set_greeting_draw(1);
    Drop gift;
    gift.set_category(daily ? COST_COIN_TYPE : COST_CASH_TYPE);
    gift.set_amount(daily ? 20000 : 100);
    for (auto& prize : session.player->give({gift})) *reply.add_prizes() = prize;
    return 0;
  });
  server.on<EnergyRecoveryReq, EnergyRecoveryRes>([](Session& session, const EnergyRecoveryReq&, EnergyRecoveryRes& reply) {
    reply.set_last_recover_time(session.player->state<Account>().energy_time());
    return 0;
  });
  server.on<QueryHistoryTalkReq, QueryHistoryTalkRes>(
      [&](Session& session, const QueryHistoryTalkReq& request, QueryHistoryTalkRes& reply) {
        reply.set_channel(request.channel());
        if (request.channel() == 1 && !session.player->info().guild_id()) return 0;
        for (auto& line : server.players().world().state<QueryHistoryTalkRes>().speaks())
          if (line.channel() == request.channel()) *reply.add_speaks() = line;
        return 0;
      });
}

}  // namespace zaro::server
