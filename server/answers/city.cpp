// What the main city asks: red points, energy, gifts of the season.
#include "proto/city.pb.h"
#include "proto/guild_state.pb.h"
#include "proto/server_state.pb.h"
#include "proto/tavern_state.pb.h"
#include "server/changes.h"
#include "server/guilds.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

constexpr int kGoldDraw = 1200000;

void answerCity(GameServer& server) {
  server.hear<EnterCityReq>([](Session&, const EnterCityReq&) {});
  // The marks on the city's buttons that only the server knows: applications to the guild that the player may decide,
  // and draws that cost nothing.
  server.hear<RedPointsReq>([&](Session& session, const RedPointsReq&) {
    WorldGuild* guild = guildOf(server, *session.player);
    bool waits = guild && awaitsDecision(*guild, session.player->id());
    session.push(redPoint(RedPointOf::GuildApplications, waits));
    int ticket = int(server.row("gacha_info", "entry", kGoldDraw).integer("item"));
    bool free = session.player->state<TavernState>().free_at() <= server.now();
    session.push(redPoint(RedPointOf::Tavern, free || session.player->amount(ITEM_TYPE, ticket) > 0));
  });
  server.on<FestivalGiftReq, FestivalGiftRes>(
      [](Session& session, const FestivalGiftReq& request, FestivalGiftRes& reply) {
        auto& gifts = *session.player->record().mutable_gift_everyday_record();
        bool daily = request.kind() == 0;
        if (daily ? gifts.everyday_draw() : gifts.greeting_draw()) return status::kAlreadyDone;
        daily ? gifts.set_everyday_draw(1) : gifts.set_greeting_draw(1);
        Drop gift = daily ? makeDrop(COST_COIN_TYPE, 20000) : makeDrop(COST_CASH_TYPE, 100);
        append(reply.mutable_prizes(), session.player->give(Drops{gift}));
        return 0;
      });
  server.on<EnergyRecoveryReq, EnergyRecoveryRes>(
      [](Session& session, const EnergyRecoveryReq&, EnergyRecoveryRes& reply) {
        reply.set_last_recover_time(session.player->state<Account>().energy_time());
        return 0;
      });
}

}  // namespace zaro::server
