// What the main city asks: red points, energy, gifts of the season.
#include <chrono>

#include "proto/city.pb.h"
#include "proto/guild_state.pb.h"
#include "proto/server_state.pb.h"
#include "server/changes.h"
#include "server/guilds.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/war_digs.h"

namespace zaro::server {

using namespace proto;

// Of the first war: prizes of defences that held. Of the second: islands where the player could gather more.
static void tellWars(GameServer& server, Session& session) {
  constexpr int kFreeMine = 2, kEnough = 4;
  Player& player = *session.player;
  auto& records = recordsOf(player, kFirstWar);
  session.push(warNews(ChangeIdent::GuildWar, std::any_of(records.begin(), records.end(), hasPrize)));
  bool free = campOf(server, player.info().guild_id()) &&
              int(digsOf(server, player).size()) < std::min(kEnough, mostMines(player));
  session.push(warNews(ChangeIdent::GuildWar2, free ? kFreeMine : 0));
}

namespace {

// The festival that runs now, with the season: a winter's festivals may lie on both sides of the new year.
int festivalNow(GameServer& server) {
  using namespace std::chrono;
  int festival = server.web().festival();
  year_month_day season{floor<days>(sys_seconds(seconds(server.now())) + months(4))};
  return festival ? festival * 10000 + int(season.year()) : 0;
}

}  // namespace

void answerCity(GameServer& server) {
  auto markGreeting = [&](Player& player) {
    bool taken = player.state<Account>().greeted() == festivalNow(server);
    player.record().mutable_gift_everyday_record()->set_greeting_draw(taken);
  };
  server.onLogin(markGreeting);
  server.onNewDay([=](Player& player) {
    player.record().mutable_gift_everyday_record()->set_everyday_draw(0);
    markGreeting(player);
  });
  server.hear<EnterCityReq>([](Session&, const EnterCityReq&) {});
  // Of the guild: applications that the player may decide, mercenaries who should be called back, and its wars.
  server.hear<RedPointsReq>([&](Session& session, const RedPointsReq&) {
    WorldGuild* guild = guildOf(server, *session.player);
    bool waits = guild && awaitsDecision(*guild, session.player->id());
    session.push(redPoint(RedPointOf::GuildApplications, waits));
    session.push(redPoint(RedPointOf::GuildCamp, hasFullMercenary(server, *session.player)));
    tellWars(server, session);
  });
  server.on<FestivalGiftReq, FestivalGiftRes>(
      [&](Session& session, const FestivalGiftReq& request, FestivalGiftRes& reply) {
        int festival = festivalNow(server);
        if (!festival) return status::kNotOpen;
        auto& gifts = *session.player->record().mutable_gift_everyday_record();
        bool daily = request.kind() == FestivalGiftReq::DAILY;
        if (daily ? gifts.everyday_draw() : gifts.greeting_draw()) return status::kAlreadyDone;
        if (daily) gifts.set_everyday_draw(1);
        else gifts.set_greeting_draw(1);
        if (!daily) session.player->state<Account>().set_greeted(festival);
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
