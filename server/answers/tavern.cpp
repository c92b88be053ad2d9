// Draws of the tavern. Every tenth single draw keeps a promise, and ten at once hold a hero.
#include "proto/tavern.pb.h"
#include "server/game_server.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

namespace {

enum Draw { GoldOne = 1200000, GoldTen = 1300000, DiamondOne = 2400000, DiamondTen = 2500000, Vip = 3000000 };
constexpr int kPromise = 10, kVipDraws = 5;

enum class Wanted { Anything, Hero };

Drop drawFrom(GameServer& server, int pool, Wanted wanted) {
  auto counts = [&](const Row& row) {
    return row.integer("pool") == pool && (wanted == Wanted::Anything || row.integer("drop_type") == HERO_TYPE);
  };
  int64_t all = 0;
  for (auto& row : server.table("gacha_soul_drop"))
    if (counts(row)) all += row.integer("weight");
  Drop drop;
  int64_t chosen = all ? int64_t(server.random()() % uint64_t(all)) : 0;
  for (auto& row : server.table("gacha_soul_drop")) {
    if (!counts(row) || (chosen -= row.integer("weight")) >= 0) continue;
    drop.set_category(int(row.integer("drop_type")));
    drop.set_refer(int(row.integer("item_id")));
    drop.set_amount(row.integer("amount"));
    break;
  }
  return drop;
}

// A row for each weekday, and one for each week in turn.
struct Favoured {
  std::vector<int> today;
  int week = 0;
};
Favoured favoured(GameServer& server) {
  int64_t day = (server.nextDay() + kTimeZone) / 86400 - 1 + 3;  // 1970 began on a Thursday
  auto& days = server.table("gacha_day_soul");
  auto& weeks = server.table("gacha_week_soul");
  Favoured heroes;
  if (days.size() < 7 || weeks.empty()) return heroes;
  for (const char* column : {"hero0", "hero1", "hero2"}) heroes.today.push_back(int(days[size_t(day % 7)].integer(column)));
  heroes.week = int(weeks[size_t(day / 7) % weeks.size()].integer("hero"));
  return heroes;
}

template <class Reply>
void tell(const TavernState& state, Reply& reply) {
  reply.set_next(kPromise - state.diamond_draws() % kPromise);
  reply.set_gold_next(kPromise - state.gold_draws() % kPromise);
  reply.set_gold_gacha(1);
  reply.set_diamond_gacha(1);
  reply.set_diamond_ten_gacha(state.ten_draws() > 0);
}

}  // namespace

void answerTavern(GameServer& server) {
  server.on<GachaInfoReq, GachaInfoRes>([&](Session& session, const GachaInfoReq&, GachaInfoRes& reply) {
    TavernState& state = session.player->state<TavernState>();
    tell(state, reply);
    for (auto& row : server.table("gacha_info")) {
      GachaInfo& info = *reply.add_gachainfos();
      info.set_gacha(int(row.integer("entry")));
      bool free = row.integer("free_cooldown_cycle") > 0;
      info.set_cooldown(free ? int(std::max<int64_t>(0, state.free_at() - server.now())) : -1);
      info.set_freetimes(free && state.free_at() <= server.now());
    }
    Favoured heroes = favoured(server);
    reply.mutable_todays()->Add(heroes.today.begin(), heroes.today.end());
    reply.set_week(heroes.week);
    return 0;
  });

  server.on<GachaReq, GachaRes>([&](Session& session, const GachaReq& request, GachaRes& reply) {
    Player& player = *session.player;
    TavernState& state = player.state<TavernState>();
    Row info = server.row("gacha_info", "entry", request.gacha());
    if (!info) return status::kNotFound;
    bool ten = request.gacha() == GoldTen || request.gacha() == DiamondTen, gold = info.integer("cost_type") == COST_COIN_TYPE;
    int ticket = int(info.integer("item")), tickets = ten ? 10 : 1;
    if (request.gacha() == DiamondOne && state.free_at() <= server.now()) {
      state.set_free_at(server.now() + info.integer("free_cooldown_cycle"));
    } else if (!ticket || player.payItem(ticket, tickets)) {
      if (int refused = player.pay(int(info.integer("cost_type")), info.integer("cost"))) return refused;
    }
    int pool = request.gacha() == Vip ? 3 : gold ? 1 : 2, count = ten ? 10 : request.gacha() == Vip ? kVipDraws : 1;
    int kept = ten && !gold ? int(server.random()() % 10) : -1;  // which of the ten is the hero
    if (request.gacha() == GoldOne) state.set_gold_draws(state.gold_draws() + 1);
    if (request.gacha() == DiamondOne) state.set_diamond_draws(state.diamond_draws() + 1);
    if (request.gacha() == DiamondTen) state.set_ten_draws(state.ten_draws() + 1);
    if (!ten && request.gacha() != Vip && (gold ? state.gold_draws() : state.diamond_draws()) % kPromise == 0) kept = 0;
    Drops drops;
    for (int i = 0; i < count; ++i) drops.push_back(drawFrom(server, pool, i == kept ? Wanted::Hero : Wanted::Anything));
    if (Favoured heroes = favoured(server); request.gacha() == Vip && !heroes.today.empty()) {
      drops[0].set_category(ITEM_TYPE);  // soul stones of a favoured hero
      drops[0].set_refer(heroes.today[server.random()() % heroes.today.size()]);
      drops[0].set_amount(5);
    }
    for (auto& drop : player.give(drops)) *reply.add_items() = drop;
    player.did(Deed::Summon, count);
    tell(state, reply);
    return 0;
  });
}

}  // namespace zaro::server
