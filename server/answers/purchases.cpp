// Energy and gold for diamonds.
#include <cmath>

#include "proto/purchases.pb.h"
#include "server/game_server.h"
#include "server/rules/status.h"
#include "tables/gold_rates.h"
#include "tables/price_list.h"
#include "tables/vip.h"

namespace zaro::server {

using namespace proto;

namespace {

// Sells energy and gold for COST_CASH_TYPE, as many times as the player's VIP privileges allow. A
// purchase checks the limit, works out the price, compares it with the one the client sent, and
// only then takes the payment and gives the goods. The counters buy_energy and buy_gold in the
// stats decide limit, price and amount alike, so the point at which they are raised matters:
// energyOf expects the purchases already made, goldOf the number of the one being made.
int timesOf(Player& player, int privilege) { return int(toInt(player.vipPrivilege(privilege))); }

// What nobility adds to the first purchases of a day.
NoblePrivilege nobleBonus(GameServer& server, Player& player, int effect) {
  return noblePrivilege(server.table("nobility_level_info"), effect, player.info().nobility_level(),
                        player.info().vip());
}

// The amount of the next purchase. With a base of 50 and a bonus of 20 for two times, the first
// two purchases give 70 and the third gives 50.
int energyOf(GameServer& server, Player& player) {
  NoblePrivilege more = nobleBonus(server, player, kNobleEnergy);
  return int(server.variable("ENERGY_BUY_AMOUNT")) +
         (player.record().stats().buy_energy() < more.times ? int(more.value) : 0);
}

// number counts from 1. The result is rounded up, so 1000.2 becomes 1001.
int goldOf(GameServer& server, Player& player, int number) {
  auto value = [&](const char* key) { return toNumber(server.text(key)); };
  GoldRates rates{value("GOLD_BUY_BASE"), value("GOLD_BUY_LEVEL_BASE"), value("GOLD_BUY_TIMES_RATIO")};
  return int(std::ceil(rates.gold(number, player.info().level(), nobleBonus(server, player, kNobleGold))));
}

}  // namespace

void answerPurchases(GameServer& server) {
  server.on<QueryBuyEnergyReq, QueryBuyEnergyRes>(
      [&](Session& session, const QueryBuyEnergyReq&, QueryBuyEnergyRes& reply) {
        Player& player = *session.player;
        reply.set_used(player.record().stats().buy_energy());
        reply.set_max(timesOf(player, VipRow::EnergyPurchases));
        // The price follows from the purchases made so far, so this is what the next one costs.
        reply.set_diamond(int(getCostNum(server.text("ENERGY_BUY_COST"), reply.used())));
        reply.set_energy(energyOf(server, player));
        return 0;
      });

  server.on<BuyEnergyReq, BuyEnergyRes>([&](Session& session, const BuyEnergyReq& request, BuyEnergyRes& reply) {
    Player& player = *session.player;
    auto& stats = *player.record().mutable_stats();
    int max = timesOf(player, VipRow::EnergyPurchases);
    if (stats.buy_energy() >= max) return status::kNoTimesLeft;
    int64_t price = getCostNum(server.text("ENERGY_BUY_COST"), stats.buy_energy());
    // A price of 0 means that the client named none and takes the present one. Any other must
    // match, so nobody pays a sum that differs from the one named.
    if (request.price() && request.price() != price) return status::kChanged;
    if (int refused = player.pay(COST_CASH_TYPE, price)) return refused;
    // Must come before the counter is raised: afterwards energyOf speaks of the next purchase, and
    // the last one with a bonus would go without it.
    reply.set_energy(energyOf(server, player));
    player.give(COST_SPRITE_TYPE, reply.energy());
    player.did(Deed::BuyEnergy);
    stats.set_buy_energy(stats.buy_energy() + 1);
    reply.set_used(stats.buy_energy());
    reply.set_max(max);
    reply.set_diamond(int(getCostNum(server.text("ENERGY_BUY_COST"), reply.used())));
    // Asked again after the raise, so this can be less than the energy just given.
    reply.set_nextenergy(energyOf(server, player));
    return 0;
  });

  server.on<QueryBuyGoldReq, QueryBuyGoldRes>([&](Session& session, const QueryBuyGoldReq&, QueryBuyGoldRes& reply) {
    reply.set_used(session.player->record().stats().buy_gold());
    reply.set_max(timesOf(*session.player, VipRow::GoldPurchases));
    return 0;
  });

  server.on<BuyGoldReq, BuyGoldRes>([&](Session& session, const BuyGoldReq& request, BuyGoldRes& reply) {
    Player& player = *session.player;
    auto& stats = *player.record().mutable_stats();
    int times = request.use_times(), max = timesOf(player, VipRow::GoldPurchases);
    if (times < 1) return status::kBadRequest;
    // Compared as a difference, because times comes from the client and a huge value could
    // overflow a sum. If the limit has fallen below what was already bought, the difference is
    // negative and the request is refused as well.
    if (times > max - stats.buy_gold()) return status::kNoTimesLeft;
    int64_t price = 0;
    // Each purchase has a row of its own: with 3 made and 2 asked for, the costs of rows 4 and 5
    // are added. The whole series is paid at once before any gold is given.
    for (int i = 1; i <= times; ++i)
      price += server.row("buy_gold_cost", "times", stats.buy_gold() + i).integer("cost");
    if (request.price() && request.price() != price) return status::kChanged;
    if (int refused = player.pay(COST_CASH_TYPE, price)) return refused;
    for (int i = 0; i < times; ++i) {
      // Raised first, as goldOf wants the number of this purchase. A series thus gives the same
      // base amounts as single purchases would.
      stats.set_buy_gold(stats.buy_gold() + 1);
      // One purchase in ten gives double; the draw is made anew for each of a series.
      int crit = server.random()() % 10 == 0 ? 2 : 1;
      reply.add_crit(crit);
      reply.add_gold(goldOf(server, player, stats.buy_gold()) * crit);
      player.give(COST_COIN_TYPE, reply.gold(i));
    }
    player.did(Deed::BuyGold, times);
    reply.set_used(stats.buy_gold());
    reply.set_max(max);
    return 0;
  });
}

}  // namespace zaro::server
