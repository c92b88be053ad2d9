// Draws of the tavern. The first single draw and then every tenth bring a promised prize; ten at once always do.
#include "server/tavern.h"

#include <functional>

#include "proto/tavern.pb.h"
#include "proto/tavern_state.pb.h"
#include "server/changes.h"
#include "server/game_server.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "tables/row_kinds.h"
#include "tables/vip.h"

namespace zaro::server {

using namespace proto;

namespace {

// Answers the tavern's requests: what each kind of draw costs now, and the draws themselves. A
// draw is paid for first, then the counters in TavernState decide which wishes it carries,
// drawFrom picks rows by weight, and the drops are given to the player and listed in the reply.
// The counters of single draws are kept apart for gold and diamonds, and draws of ten have their
// own. The bell items use the same pools but touch neither counters nor payment.
enum Pool { GoldPool = 1, DiamondPool = 2, VipPool = 3 };
constexpr int kPromise = 10, kVipDraws = 6;

using Wanted = std::function<bool(const Row&)>;
bool anything(const Row&) { return true; }

// By weight among those that are wanted; when the pool has none of them, among those of the next wish.
Drop drawFrom(GameServer& server, int pool, std::vector<Wanted> wishes) {
  // Only the first wish is tried in this call. The rest are kept for the recursion below, and an
  // empty list accepts whatever the pool holds.
  Wanted wanted = wishes.empty() ? anything : wishes.front();
  auto counts = [&](const Row& row) { return row.integer("pool") == pool && wanted(row); };
  int64_t all = 0;
  for (auto& row : server.table("gacha_soul_drop"))
    if (counts(row)) all += row.integer("weight");
  // Leaving here on a total of 0 also keeps the modulo below from dividing by zero. The recursion
  // ends when no wishes remain, and then an empty Drop comes back.
  if (!all) return wishes.empty() ? Drop() : drawFrom(server, pool, {wishes.begin() + 1, wishes.end()});
  // With weights 3, 5 and 2 the total is 10. A chosen 3 becomes 0 at the first row and -5 at the
  // second, so the second row wins; it owns the numbers 3 to 7. Both passes must accept the same
  // rows, or the total wouldn't fit the walk.
  int64_t chosen = int64_t(server.random()() % uint64_t(all));
  for (auto& row : server.table("gacha_soul_drop")) {
    if (!counts(row) || (chosen -= row.integer("weight")) >= 0) continue;
    return makeDrop(int(row.integer("drop_type")), row.integer("amount"), int(row.integer("item_id")));
  }
  return {};
}

Wanted heroOf(GameServer& server, int star) {
  return [&server, star](const Row& row) {
    // The drop type is tested first because item_id names a hero only in rows of that type.
    return row.integer("drop_type") == HERO_TYPE &&
           server.row("hero_info", "entry", row.integer("item_id")).integer("star") >= star;
  };
}
Wanted soulStone(GameServer& server) {
  return [&server](const Row& row) {
    // An item counts as a soul stone when a row of hero_info names it in its item column.
    return row.integer("drop_type") == ITEM_TYPE && server.row("hero_info", "item", row.integer("item_id"));
  };
}
// The first draws bring a hero whom the player doesn't have yet.
Wanted newcomer(Player& player, Wanted wanted) {
  return [&player, wanted = std::move(wanted)](const Row& row) {
    // The inner wish goes first, so that item_id is known to be a hero before the player is asked
    // for it.
    return wanted(row) && !player.hero(int(row.integer("item_id")));
  };
}

// Draws until the promised one, when so many were made: the first keeps a promise, and every tenth after it. 0: the
// next is the first.
int drawsLeft(int made) { return made ? kPromise - (made - 1) % kPromise : 0; }

// Heroes whose soul stones VIP draws bring: those of the weekday, and that of the week.
struct Favoured {
  std::vector<int> today;
  int week = 0;
};
Favoured favoured(GameServer& server) {
  GameDay today = server.today();
  auto& days = server.table("gacha_day_soul");
  auto& weeks = server.table("gacha_week_soul");
  Favoured heroes;
  // Short tables leave today empty, which drawForVip takes as a sign to favour nobody.
  if (days.size() < 7 || weeks.empty()) return heroes;
  for (const char* column : {"hero0", "hero1", "hero2"})
    heroes.today.push_back(int(days[size_t(today.weekday() + 6) % 7].integer(column)));
  heroes.week = int(weeks[size_t(today.week()) % weeks.size()].integer("hero"));
  return heroes;
}

// Soul stones of a favoured hero, every other time of the week's, beside what else comes.
Drops drawForVip(GameServer& server) {
  Drops drops;
  for (int i = 0; i < kVipDraws; ++i) drops.push_back(drawFrom(server, VipPool, {}));
  if (Favoured heroes = favoured(server); !heroes.today.empty()) {
    bool week = server.random()() % 2 == 0;
    // Replaces the first of the six draws, so their number stays the same. Each hero of the day
    // comes about one time in six: half the time it isn't the week's, and then it is one of three.
    drops[0] = makeDrop(ITEM_TYPE, 5, week ? heroes.week : heroes.today[server.random()() % heroes.today.size()]);
  }
  return drops;
}

template <class Reply>
void tell(const TavernState& state, Reply& reply) {
  reply.set_next(drawsLeft(state.diamond_draws()));
  reply.set_gold_next(drawsLeft(state.gold_draws()));
  reply.set_gold_gacha(1);
  reply.set_diamond_gacha(1);
  reply.set_diamond_ten_gacha(state.ten_draws() > 0);
}

}  // namespace

// Only draws: the caller has to give the drops to the player. An unknown bell yields an empty
// list.
Drops drawWithBell(GameServer& server, int bell) {
  constexpr int silver = 1002, gold = 1003;
  if (bell == silver) return {drawFrom(server, DiamondPool, {})};
  return bell == gold ? drawForVip(server) : Drops();
}

// Whether there is a draw that costs nothing.
static bool drawWaits(GameServer& server, Player& player) {
  int ticket = int(server.row("gacha_info", "entry", TavernDraw::GoldOne).integer("item"));
  return player.amount(ITEM_TYPE, ticket) > 0 || player.state<TavernState>().free_at() <= server.now();
}

void answerTavern(GameServer& server) {
  onRedPoints(server, [&](Session& session) {
    session.push(redPoint(RedPointOf::Tavern, drawWaits(server, *session.player)));
  });

  server.onNewDay([&](Player& player) {  // also after the clock was set back: then the free draw is too far away
    TavernState& state = player.state<TavernState>();
    int64_t cycle = server.row("gacha_info", "entry", TavernDraw::DiamondOne).integer("free_cooldown_cycle");
    // Brings a free draw that is too distant back to one full cycle from now; a nearer one stays
    // as it is.
    state.set_free_at(std::min(state.free_at(), server.now() + cycle));
  });

  server.on<GachaInfoReq, GachaInfoRes>([&](Session& session, const GachaInfoReq&, GachaInfoRes& reply) {
    TavernState& state = session.player->state<TavernState>();
    tell(state, reply);
    for (auto& row : server.table("gacha_info")) {
      GachaInfo& info = *reply.add_gachainfos();
      info.set_gacha(int(row.integer("entry")));
      bool free = row.integer("free_cooldown_cycle") > 0;
      // -1 stands for a draw without a free cycle. The others get the seconds left, never below 0.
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
    if (request.gacha() == TavernDraw::Vip && player.vipPrivilege(VipRow::TavernDraw) != "1") return status::kVipTooLow;
    bool ten = request.gacha() == TavernDraw::GoldTen || request.gacha() == TavernDraw::DiamondTen;
    bool gold = info.integer("cost_type") == COST_COIN_TYPE;
    int ticket = int(info.integer("item")), tickets = ten ? 10 : 1;
    if (request.gacha() == TavernDraw::DiamondOne && state.free_at() <= server.now()) {
      // The wait counts from this draw and not from when it became free, so free draws don't pile
      // up.
      state.set_free_at(server.now() + info.integer("free_cooldown_cycle"));
    } else if (!ticket || player.payItem(ticket, tickets)) {
      // Reached when the draw takes no ticket or payItem refused. The row's cost is for the whole
      // request and isn't multiplied for ten. A refusal leaves before any counter has moved.
      if (int refused = player.pay(int(info.integer("cost_type")), info.integer("cost"))) return refused;
    }
    int pool = gold ? GoldPool : DiamondPool, count = ten ? 10 : 1;
    std::vector<Wanted> promised;
    switch (request.gacha()) {
      case TavernDraw::GoldOne:
        // Wishes in falling order: a new hero, else a soul stone, else whatever the pool has. The
        // counter is raised only after it was read, or the first draw would never be seen as such.
        if (!state.gold_draws()) promised = {newcomer(player, heroOf(server, 1)), soulStone(server)};
        else if (drawsLeft(state.gold_draws()) == 1) promised = {soulStone(server)};
        state.set_gold_draws(state.gold_draws() + 1);
        break;
      case TavernDraw::DiamondOne:
        if (!state.diamond_draws()) promised = {newcomer(player, heroOf(server, 2)), heroOf(server, 2)};
        else if (drawsLeft(state.diamond_draws()) == 1) promised = {heroOf(server, 1)};
        state.set_diamond_draws(state.diamond_draws() + 1);
        break;
      case TavernDraw::GoldTen: promised = {soulStone(server)}; break;
      case TavernDraw::DiamondTen:
        // The very first ten promises a hero of at least 3 stars, later ones at least 2. The
        // countdown of single draws isn't moved by it.
        promised = {heroOf(server, state.ten_draws() ? 2 : 3)};
        state.set_ten_draws(state.ten_draws() + 1);
        break;
    }
    Drops drops;
    if (request.gacha() == TavernDraw::Vip) {
      drops = drawForVip(server);
      count = kVipDraws;
    } else {
      // Only the first of ten carries the promise; the other nine go by weight alone.
      for (int i = 0; i < count; ++i)
        drops.push_back(drawFrom(server, pool, i == 0 ? promised : std::vector<Wanted>()));
    }
    append(reply.mutable_items(), player.give(drops));
    player.did(Deed::Summon, count);
    // Comes after the counters were raised, so the player sees the countdown for the next draw.
    tell(state, reply);
    return 0;
  });
}

}  // namespace zaro::server
