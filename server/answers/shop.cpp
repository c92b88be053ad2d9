// Shops: each player has a list of goods in each, renewed at certain hours and for a price.
#include <algorithm>
#include <set>

#include "proto/shop.pb.h"
#include "proto/shop_state.pb.h"
#include "server/game_server.h"
#include "server/merchants.h"
#include "server/open_level.h"
#include "server/rules/status.h"
#include "tables/price_list.h"
#include "tables/row_kinds.h"
#include "tables/store.h"
#include "tables/store_types.h"

namespace zaro::server {

using namespace proto;

namespace {

// The most goods a list can hold. renew offers fewer when fewer fit the player.
constexpr int kSlots = 8;
constexpr int kLuck = 2;             // a seed; scripts rely on some of the offers that it brings
constexpr int kStay = 2 * 3600 + 5;  // seconds of a merchant's visit; 5 pass until the player sees the city

// Made anew for each request or event. What lasts is in the player's StoresState, which record()
// and refreshed() hand out by reference, so changes through them are kept. An unknown type leaves
// row empty, which the handlers test before they use the shop.
class Shop {
 public:
  Shop(GameServer& server, Player& player, int type)
      : row(server.row("store_info", "entry", type)), server_(server), player_(player), type_(type) {}

  Row row;

  bool isMerchant() const { return type_ == STORE_TYPE_RANDOM || type_ == STORE_TYPE_LEGENDS; }

  // Merchants keep what they came with; the others are renewed at certain hours.
  StoreRecord& record() {
    // Makes the list on first use. An ordinary shop's list is also replaced when it is older than
    // the last renewal hour, so even a plain look can change the goods. A merchant's list is left
    // alone, however old it is.
    auto& stores = *player_.state<StoresState>().mutable_stores();
    auto at = stores.find(type_);
    if (at == stores.end() || (!isMerchant() && at->second.lastupdate() < lastRenewal())) renew(stores[type_]);
    return stores[type_];
  }
  // How often the player has paid for a renewal today. The count sets the price of the next one
  // and is part of the seed in renew; a new day clears it.
  int& refreshed() { return (*player_.state<StoresState>().mutable_refreshed())[type_]; }

  // Date and refreshed() must be up to date before the seed is made. For player 10 and type 3 it
  // is 2 + 1310 + 51 = 1363, plus the minute of renewal and the number of paid renewals. The same
  // values bring the same offers again.
  void renew(StoreRecord& store) {
    store.set_store(type_);
    store.set_lastupdate(server_.now());
    store.clear_merchandise();
    // A stream of its own: what else the server draws changes no offers.
    std::mt19937 luck(uint32_t(kLuck + player_.id() * 131 + type_ * 17 + store.lastupdate() / 60 + refreshed()));
    std::vector<int> goods;
    // Equipment and artifacts come in steps, and only the player's last two are of use to him.
    std::vector<std::pair<int, int64_t>> inSteps;
    // Sorted from the highest level down, so the distance from the beginning is a step's rank.
    std::set<int64_t, std::greater<>> steps;
    for (auto& merchandise : server_.table("merchandise_info")) {
      int64_t level = merchandise.integer("min_level");
      if (merchandise.integer("store") != type_ || level > player_.info().level()) continue;
      int entry = int(merchandise.integer("entry"));
      int64_t kind = server_.row("item_info", "entry", merchandise.integer("item")).integer("class");
      if (kind == ItemClass::Equipment || kind == ItemClass::Pattern || kind == ItemClass::ArtifactPiece) {
        inSteps.emplace_back(entry, level);
        steps.insert(level);
      } else {
        goods.push_back(entry);
      }
    }
    // A second pass, since ranks are known only when all steps are collected. With steps 10, 20
    // and 30, level 30 has distance 0 and level 20 has 1, so both stay; level 10 has 2 and is left
    // out.
    for (auto& [entry, level] : inSteps)
      if (std::distance(steps.begin(), steps.find(level)) < 2) goods.push_back(entry);
    std::shuffle(goods.begin(), goods.end(), luck);
    // On a paid renewal the legends merchant keeps his coin, so goods that are this very coin must
    // go. Doing it before the slots are filled lets other goods take their places.
    std::erase_if(goods, [&](int entry) { return store.item() && itemOf(entry) == store.item(); });
    for (size_t i = 0; i < goods.size() && i < kSlots; ++i) {
      StoreGood& good = *store.add_merchandise();
      good.set_merchandise(goods[i]);
      // One good in five gets a discount on average. For the legends merchant the test stops at
      // the type and nothing is drawn.
      if (type_ != STORE_TYPE_LEGENDS && luck() % 5 == 0) good.set_discount(80);
    }
  }

  // What a slot costs, and what is paid with: the legends merchant takes his own coin.
  int64_t priceOf(const StoreGood& good, const StoreRecord& store) {
    Row goods = server_.row("merchandise_info", "entry", good.merchandise());
    Row coin = store.item() ? server_.row("item_diamond_info", "entry", store.item()) : Row();
    return goodsPrice(goods, good.discount(), store.item() ? &coin : nullptr);
  }

  // --- merchants
  bool mayBeCalled() const {
    return type_ == STORE_TYPE_RANDOM && player_.info().vip() >= row.integer("vip_buy_level");
  }
  // Two rules. With a stay, the visit ends at a fixed second: come at 1000 for 7205 seconds, he is
  // here while the time is below 8205. With a stay of 0 he is still waiting, and is here as long
  // as he came today.
  bool isHere() {
    auto& stores = player_.state<StoresState>().stores();
    auto at = stores.find(type_);
    if (at == stores.end()) return false;
    int64_t came = at->second.lastappear(), stays = at->second.stay_time();
    return stays ? came + stays > server_.now() : came >= server_.today().begins();
  }

  // A merchant whom nobody calls comes once a day.
  bool isDue() {
    // Asking has an effect: a true answer books the next visit at once. Ask only when a visit will
    // follow, or the day's visit is lost.
    int64_t& next = (*player_.state<StoresState>().mutable_next_visit())[type_];
    if (server_.isToday(next)) return false;
    next = server_.nextDay();
    return true;
  }

  // With a `stay` of 0 the merchant waits until the player is there; then his time begins (isSeen).
  void visit(int64_t stay, bool byEnergy = false) {
    StoreRecord& store = (*player_.state<StoresState>().mutable_stores())[type_];
    // The old coin must go before renew, which would otherwise leave out goods for its sake. The
    // new one is chosen last, because chooseCoin looks at the new goods.
    store.clear_item();
    renew(store);
    store.set_lastappear(server_.now());
    store.set_stay_time(stay);
    store.set_currency_refresh(true);
    // Set on each visit, so that a mark from an earlier visit by energy doesn't stay.
    if (type_ == STORE_TYPE_RANDOM) player_.state<StoresState>().set_by_energy(byEnergy);
    if (type_ == STORE_TYPE_LEGENDS) chooseCoin(store);
  }

  void tellVisit(Session& session) {
    MerchantComeNtf come;
    *come.mutable_store() = record();
    come.set_onenergycost(type_ == STORE_TYPE_RANDOM && player_.state<StoresState>().by_energy());
    session.push(come);
  }
  // The player is there: the time of a merchant who has waited for him begins.
  void isSeen() {
    // Works once a visit: when a stay is set, later calls change nothing and can't prolong it. The
    // arrival is set anew as well, because isHere counts from it; a merchant who has waited since
    // midnight would otherwise be gone by morning.
    if (!isHere() || record().stay_time()) return;
    record().set_lastappear(server_.now());
    record().set_stay_time(kStay);
  }

 private:
  int itemOf(int merchandise) const {
    return int(server_.row("merchandise_info", "entry", merchandise).integer("item"));
  }
  // One that he doesn't sell himself: nobody gives stones for the same stones.
  void chooseCoin(StoreRecord& store) {
    // Starts at a random coin and goes round the table once; with three coins and a start at 2 it
    // tries 2, 0, 1. The first that is not among the goods is taken. If he sells them all, or the
    // table is empty, item stays 0 and the goods cost their ordinary price.
    auto& coins = server_.table("item_diamond_info");
    size_t first = coins.empty() ? 0 : server_.random()() % coins.size();
    for (size_t i = 0; i < coins.size() && !store.item(); ++i) {
      int coin = int(coins[(first + i) % coins.size()].integer("entry"));
      auto sells = [&](auto& good) { return itemOf(good.merchandise()) == coin; };
      if (std::none_of(store.merchandise().begin(), store.merchandise().end(), sells)) store.set_item(coin);
    }
  }
  // Renewal hours are local, so the time is shifted before it is rounded down to midnight: 180000
  // gives 172800. The result is shifted back, since record() compares it with server time.
  int64_t lastRenewal() const {
    int64_t now = server_.now() + kTimeZone;
    return Renewal(row.text("refresh_time"), now / 86400 * 86400, now).last - kTimeZone;
  }

  GameServer& server_;
  Player& player_;
  int type_;
};

// Each merchant with the feature that opens him to a player. A type added here must be in
// isMerchant too, or record() would renew his goods by the hour.
constexpr std::pair<int, Feature> kMerchants[] = {{STORE_TYPE_RANDOM, MysteryShopFeature},
                                                  {STORE_TYPE_LEGENDS, LegendsShopFeature}};

// Both visit every player each day, and wait for him: when the day begins his client may be open without him.
void meetMerchants(Session& session) {
  // A merchant who is still here is told again without a new visit. The feature is tested before
  // isDue, so a player to whom it is closed doesn't use up the day's visit.
  for (auto& [type, feature] : kMerchants) {
    Shop shop(session.server, *session.player, type);
    if (!shop.isHere()) {
      if (!isOpenTo(session.server, *session.player, feature) || !shop.isDue()) continue;
      shop.visit(0);
    }
    shop.tellVisit(session);
  }
}

}  // namespace

void playerIsThere(Session& session) {
  for (auto& [type, feature] : kMerchants) Shop(session.server, *session.player, type).isSeen();
}

void energySpent(Session& session) {
  constexpr int seldom = 5;
  Player& player = *session.player;
  Shop shop(session.server, player, STORE_TYPE_RANDOM);
  OwnStream luck(session.server, session.server.now() * 1000 + player.info().energy());
  // The draw stands last, so it is made only if he is away and open to the player. One time in
  // five he comes.
  if (shop.isHere() || !isOpenTo(session.server, player, MysteryShopFeature) || session.server.random()() % seldom)
    return;
  // The player is there, as he has just spent energy, so the stay begins at once.
  shop.visit(kStay, true);
  shop.tellVisit(session);
}

void answerShop(GameServer& server) {
  server.onRecordTold(meetMerchants);
  server.onNewDay([&](Player& player) {
    player.state<StoresState>().clear_refreshed();
    auto& stores = *player.state<StoresState>().mutable_stores();  // those of a later date go: the clock was set back
    // A list that is dropped here is made anew by the next record().
    for (auto at = stores.begin(); at != stores.end();)
      at = at->second.lastupdate() > server.now() ? stores.erase(at) : std::next(at);
  });
  server.on<StoreReq, StoreRes>([&](Session& session, const StoreReq& request, StoreRes& reply) {
    Player& player = *session.player;
    Shop shop(server, player, request.type());
    if (!shop.row) return status::kNotFound;
    // A plain look at a merchant who has left succeeds with an empty store; the notice tells the
    // client that he is gone.
    if (shop.isMerchant() && !shop.isHere()) {
      MerchantGoNtf gone;
      gone.set_store(request.type());
      session.push(gone);
      reply.mutable_store()->set_store(request.type());
      // The goods of a merchant who is gone can't be renewed.
      return request.op() == StoreReq::RENEW ? status::kNotFound : 0;
    }
    if (shop.isMerchant()) shop.isSeen();
    StoreRecord& store = shop.record();
    if (request.op() == StoreReq::RENEW) {
      int64_t price = getCostNum(shop.row.text("refresh_cost"), shop.refreshed());
      // A price of 0 in the request skips this test. Otherwise the player pays only what he was
      // shown.
      if (request.price() && request.price() != price) return status::kChanged;
      if (int refused = player.pay(int(shop.row.integer("refresh_cost_type")), price)) return refused;
      // Counted before renew, because the count is part of the seed: a second renewal within the
      // same minute would otherwise bring the same goods.
      ++shop.refreshed();
      shop.renew(store);
    }
    *reply.mutable_store() = store;
    reply.set_refreshed(shop.refreshed());
    return 0;
  });

  server.on<BuyGoodsReq, BuyGoodsRes>([&](Session& session, const BuyGoodsReq& request, BuyGoodsRes&) {
    Player& player = *session.player;
    Shop shop(server, player, request.type());
    if (!shop.row || (shop.isMerchant() && !shop.isHere())) return status::kNotFound;
    StoreRecord& store = shop.record();
    if (request.index() < 0 || request.index() >= store.merchandise_size()) return status::kChanged;
    StoreGood& good = *store.mutable_merchandise(request.index());
    // record() may just have renewed the list, so the slot can hold something else than the player
    // saw. Good and price must both agree, unless the request names no good.
    bool seen = !request.merchandise() ||
                (request.merchandise() == good.merchandise() && request.price() == shop.priceOf(good, store));
    if (!seen) return status::kChanged;
    if (good.buy()) return status::kSoldOut;
    Row goods = server.row("merchandise_info", "entry", good.merchandise());
    int item = int(goods.integer("item"));
    int64_t most = server.row("item_info", "entry", item).integer("stackable");
    // A limit of 0 or less means none. With a limit of 99 and 95 owned, a pack of 5 is refused, as
    // 100 is too many.
    if (most > 0 && player.amount(ITEM_TYPE, item) + goods.integer("amount") > most) return status::kStackFull;
    int64_t price = shop.priceOf(good, store);
    if (price < 0) return status::kNotFound;
    int refused =
        store.item() ? player.payItem(store.item(), price) : player.pay(int(goods.integer("price_type")), price);
    if (refused) return refused;
    player.give(ITEM_TYPE, goods.integer("amount"), item);
    // Marked only after payment, so a refusal leaves the slot for sale. The mark lasts until the
    // list is renewed.
    good.set_buy(1);
    return 0;
  });

  server.on<CallMerchantReq, CallMerchantRes>([&](Session& session, const CallMerchantReq&, CallMerchantRes&) {
    Player& player = *session.player;
    Shop shop(server, player, STORE_TYPE_RANDOM);
    if (!shop.mayBeCalled()) return status::kVipTooLow;
    if (shop.isHere()) return status::kAlreadyDone;
    // Asked last, so nobody pays for a merchant who is here already. The call leaves next_visit
    // alone, so it doesn't use up the day's free visit.
    if (int refused = player.pay(COST_CASH_TYPE, shop.row.integer("buy_cost"))) return refused;
    shop.visit(kStay);
    shop.tellVisit(session);
    return 0;
  });

  server.on<BargainReq, BargainRes>([&](Session& session, const BargainReq& request, BargainRes&) {
    Player& player = *session.player;
    if (request.items_size() > kMostBargains) return status::kBadRequest;
    // All items are tested before the first is sold, so a refusal leaves everything as it was.
    for (int entry : request.items()) {
      if (player.amount(ITEM_TYPE, entry) <= 0 || !isBargain(server.row("item_info", "entry", entry), server.now()))
        return status::kChanged;
    }
    for (int entry : request.items()) {
      // Read anew at each turn, so an item that is named twice counts the second time only for
      // what is left.
      int64_t amount = player.amount(ITEM_TYPE, entry);
      player.payItem(entry, amount);
      player.give(COST_COIN_TYPE, server.row("item_info", "entry", entry).integer("price") * amount);
    }
    return 0;
  });
}

}  // namespace zaro::server
