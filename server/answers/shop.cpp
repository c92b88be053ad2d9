// Shops: each player has a list of goods in each, renewed at certain hours and for a price.
#include <algorithm>

#include "proto/player_record.h"
#include "proto/shop.pb.h"
#include "server/game_server.h"
#include "server/merchants.h"
#include "server/rules/status.h"
#include "tables/price_list.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kMystery = 2, kLegends = 7;  // merchants, who come and go
constexpr int kSlots = 8, kStay = 2 * 3600, kJunk = 90, kBargain = 5;

// The last of the day's hours that has passed.
int64_t lastRenewal(GameServer& server, const Row& store) {
  int64_t now = server.now() + kTimeZone, today = now / 86400 * 86400, last = 0;
  for (auto& time : split(store.text("refresh_time"), ",")) {
    auto parts = split(time, ":");
    int64_t at = today + toInt(parts[0]) * 3600 + (parts.size() > 1 ? toInt(parts[1]) * 60 : 0);
    last = std::max(last, at <= now ? at : at - 86400);
  }
  return last - kTimeZone;
}

class Shop {
 public:
  Shop(GameServer& server, Player& player, int type)
      : row(server.row("store_info", "entry", type)), server_(server), player_(player), type_(type) {}

  Row row;

  bool isMerchant() const { return type_ == kMystery || type_ == kLegends; }

  // Merchants keep what they came with; the others are renewed at certain hours.
  StoreRecord& record() {
    auto& stores = *player_.state<StoresState>().mutable_stores();
    auto at = stores.find(type_);
    if (at == stores.end() || (!isMerchant() && at->second.lastupdate() < lastRenewal(server_, row)))
      renew(stores[type_]);
    return stores[type_];
  }

  void renew(StoreRecord& store) {
    store.set_store(type_);
    store.set_lastupdate(server_.now());
    store.clear_merchandise();
    std::vector<int> goods;
    for (auto& merchandise : server_.table("merchandise_info"))
      if (merchandise.integer("store") == type_ && merchandise.integer("min_level") <= player_.info().level())
        goods.push_back(int(merchandise.integer("entry")));
    std::shuffle(goods.begin(), goods.end(), server_.random());
    for (size_t i = 0; i < goods.size() && i < kSlots; ++i) {
      StoreGood& good = *store.add_merchandise();
      good.set_merchandise(goods[i]);
      if (type_ != kLegends && server_.random()() % 5 == 0) good.set_discount(80);
    }
  }

  // --- merchants
  bool isHere() {
    auto& stores = player_.state<StoresState>().stores();
    auto at = stores.find(type_);
    return at != stores.end() && at->second.lastappear() + at->second.stay_time() > server_.now();
  }

  void visit() {
    StoreRecord& store = (*player_.state<StoresState>().mutable_stores())[type_];
    renew(store);
    store.set_lastappear(server_.now());
    store.set_stay_time(kStay);
    store.set_currency_refresh(true);
    auto& coins = server_.table("item_diamond_info");
    if (type_ == kLegends && !coins.empty())
      store.set_item(int(coins[server_.random()() % coins.size()].integer("entry")));
  }

  void tellVisit(Session& session, bool byEnergy) {
    MerchantComeNtf come;
    *come.mutable_store() = record();
    come.set_onenergycost(byEnergy);
    session.push(come);
  }

 private:
  GameServer& server_;
  Player& player_;
  int type_;
};

bool isOpenTo(GameServer& server, Player& player, int function) {
  return player.info().level() >= server.row("functions", "entry", function).integer("unlock_level");
}

// The legends merchant visits everybody, the mystery merchant those who can't call him.
void meetMerchants(Session& session) {
  constexpr int mysteryShop = 10350, legendsShop = 10370;
  for (auto& [type, function] : {std::pair{kMystery, mysteryShop}, {kLegends, legendsShop}}) {
    Shop shop(session.server, *session.player, type);
    bool callable = type == kMystery && session.player->info().vip() >= shop.row.integer("vip_buy_level");
    if (!shop.isHere() && (callable || !isOpenTo(session.server, *session.player, function))) continue;
    if (!shop.isHere()) shop.visit();
    shop.tellVisit(session, false);
  }
}

}  // namespace

void energySpent(Session& session) {
  constexpr int mysteryShop = 10350, seldom = 5;
  Shop shop(session.server, *session.player, kMystery);
  if (shop.isHere() || !isOpenTo(session.server, *session.player, mysteryShop) || session.server.random()() % seldom)
    return;
  shop.visit();
  shop.tellVisit(session, true);
}

void answerShop(GameServer& server) {
  server.onGameStarted(meetMerchants);
  server.on<StoreReq, StoreRes>([&](Session& session, const StoreReq& request, StoreRes& reply) {
    Player& player = *session.player;
    Shop shop(server, player, request.type());
    if (!shop.row) return status::kNotFound;
    if (shop.isMerchant() && !shop.isHere()) {
      MerchantGoNtf gone;
      gone.set_store(request.type());
      session.push(gone);
      reply.mutable_store()->set_store(request.type());
      return 0;
    }
    StoreRecord& store = shop.record();
    if (request.op() == 2) {
      std::string counter = "store_refresh_times_" + toText(int64_t(request.type()));
      auto& stats = *player.record().mutable_stats();
      int64_t times = int64_t(numberIn(stats, counter));
      if (int refused =
              player.pay(int(shop.row.integer("refresh_cost_type")), getCostNum(shop.row.text("refresh_cost"), times)))
        return refused;
      setNumberIn(stats, counter, double(times + 1));
      shop.renew(store);
    }
    *reply.mutable_store() = store;
    return 0;
  });

  server.on<BuyGoodsReq, BuyGoodsRes>([&](Session& session, const BuyGoodsReq& request, BuyGoodsRes&) {
    Player& player = *session.player;
    Shop shop(server, player, request.type());
    if (!shop.row || (shop.isMerchant() && !shop.isHere())) return status::kNotFound;
    StoreRecord& store = shop.record();
    if (request.index() < 0 || request.index() >= store.merchandise_size()) return status::kChanged;
    StoreGood& good = *store.mutable_merchandise(request.index());
    if (good.buy()) return status::kSoldOut;
    Row goods = server.row("merchandise_info", "entry", good.merchandise());
    int item = int(goods.integer("item"));
    int64_t most = server.row("item_info", "entry", item).integer("stackable");
    if (most > 0 && player.amount(ITEM_TYPE, item) + goods.integer("amount") > most) return status::kStackFull;
    int64_t price = goods.integer("price");
    // The legends merchant takes his own coin, which is worth some diamonds.
    if (store.item()) {
      int64_t worth = std::max<int64_t>(1, server.row("item_diamond_info", "entry", store.item()).integer("diamond"));
      price = (price + worth - 1) / worth;
    }
    if (good.discount() > 0) price = price * good.discount() / 100;
    int refused =
        store.item() ? player.payItem(store.item(), price) : player.pay(int(goods.integer("price_type")), price);
    if (refused) return refused;
    player.give(ITEM_TYPE, goods.integer("amount"), item);
    good.set_buy(1);
    return 0;
  });

  server.on<CallMerchantReq, CallMerchantRes>([&](Session& session, const CallMerchantReq&, CallMerchantRes&) {
    Player& player = *session.player;
    Shop shop(server, player, kMystery);
    if (player.info().vip() < shop.row.integer("vip_buy_level")) return status::kVipTooLow;
    if (shop.isHere()) return status::kAlreadyDone;
    if (int refused = player.pay(COST_CASH_TYPE, shop.row.integer("buy_cost"))) return refused;
    shop.visit();
    shop.tellVisit(session, false);
    return 0;
  });

  server.on<BargainReq, BargainRes>([&](Session& session, const BargainReq&, BargainRes&) {
    Player& player = *session.player;
    std::vector<std::pair<int, int64_t>> sold;
    for (auto& stock : player.record().inventory()) {
      Row item = server.row("item_info", "entry", stock.entry());
      int64_t expires = item.integer("expire_time"), sells = item.integer("auto_sell");
      bool wanted =
          item.integer("class") == kJunk ||
          (expires > 0 && ((sells == 1 && expires > server.now()) || (sells == 2 && expires <= server.now())));
      if (wanted && sold.size() < kBargain) sold.emplace_back(stock.entry(), item.integer("price") * stock.amount());
    }
    for (auto& [item, price] : sold) {
      player.payItem(item, player.amount(ITEM_TYPE, item));
      player.give(COST_COIN_TYPE, price);
    }
    return 0;
  });
}

}  // namespace zaro::server
