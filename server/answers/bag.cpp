// Selling and using what lies in the bag.
#include "proto/bag.pb.h"
#include "server/game_server.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/tavern.h"
#include "tables/row_kinds.h"
#include "tables/store.h"

namespace zaro::server {

using namespace proto;

void answerBag(GameServer& server) {
  server.on<SellItemReq, SellItemRes>([&](Session& session, const SellItemReq& request, SellItemRes&) {
    Player& player = *session.player;
    // A price of 0 means that the item can't be sold.
    int64_t price = server.row("item_info", "entry", request.item()).integer("price");
    if (request.amount() < 1 || price <= 0) return status::kBadRequest;
    // The items are taken first, and the coins follow if that worked: 3 pieces at 20 bring 60.
    if (int refused = player.payItem(request.item(), request.amount())) return refused;
    player.give(COST_COIN_TYPE, price * request.amount());
    return 0;
  });

  server.on<UseItemReq, UseItemRes>([&](Session& session, const UseItemReq& request, UseItemRes& reply) {
    Player& player = *session.player;
    int64_t opens = server.row("item_info", "entry", request.item()).integer("opens");
    // Each call draws anew, either from the drop that the item opens or from the tavern's draw for
    // it.
    auto content = [&] {
      return opens ? rollDrop(server.tables(), opens, server.random()) : drawWithBell(server, request.item());
    };
    // An item that opens no drop is tried once, and an empty result means that it can't be used.
    bool holds = opens || !content().empty();
    if (request.amount() < 1 || request.amount() > kMostUsedAtOnce || !holds) return status::kBadRequest;
    if (isExpired(server.row("item_info", "entry", request.item()), server.now())) return status::kChanged;
    if (int refused = player.payItem(request.item(), request.amount())) return refused;
    Drops drops;
    // Every piece gets its own draw; equal gifts are added up and given together.
    for (int i = 0; i < request.amount(); ++i) addUp(drops, content());
    append(reply.mutable_prizes(), player.give(drops));
    return 0;
  });
}

}  // namespace zaro::server
