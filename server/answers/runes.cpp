// Runes: fed with items, raised with diamonds. Each strengthens its hero.
#include "tables/runes.h"

#include <algorithm>

#include "proto/runes.pb.h"
#include "server/bill.h"
#include "server/game_server.h"
#include "server/rules/status.h"
#include "tables/row_kinds.h"
#include "tables/vip.h"

namespace zaro::server {

using namespace proto;

namespace {

struct Rune {
  // The hero's row names the rune of the slot, with slot 2 read from column "rune2". The rune's
  // own row then gives the hero level that opens it and the key to its level rows. If a row is
  // missing, `isOpen` stays false.
  Rune(GameServer& server, const ServerHero& hero, int slot) {
    Row info = server.row("rune_info", "entry",
                          server.row("hero_rune_info", "hero", hero.entry()).integer("rune" + toText(slot)));
    isOpen = info && hero.level() >= info.integer("unlock_level");
    RowList rows;
    server.tables().getRecords("rune_level_up", "entry", info.text("rune"), rows);
    levels = {std::move(rows), hero.level()};
  }

  bool isOpen = false;
  RuneLevels levels;
};

// Collects all items and the gold on one bill and touches `state` after it is paid, so each
// refusal leaves the rune unchanged.
int feed(GameServer& server, Player& player, const Rune& rune, const RuneEnchantReq& request, HeroRune& state) {
  Bill bill(server, player);
  int64_t exp = 0, from = 0;  // `from`: the level that the rune stones among the items ask for
  for (auto& food : request.items()) {
    Row item = server.row("item_info", "entry", food.refer());
    if (item.integer("rune_val") <= 0 || food.amount() <= 0) return status::kBadRequest;
    if (item.integer("class") == ItemClass::RuneStone) from = std::max(from, item.integer("arg0"));
    // Three items with a rune_val of 20 add 60 exp.
    exp += item.integer("rune_val") * food.amount();
    bill.item(food.refer(), food.amount());
  }
  LevelGain gain = rune.levels.gain(state.level(), state.rune_val(), exp);
  // Exp was offered but none could be taken, so the rune is at its top; with no exp at all the
  // request held no items.
  if (gain.taken <= 0) return exp ? status::kAtTop : status::kBadRequest;
  // The level after feeding counts, not the one before. With stones that ask for 3 and 5, `from`
  // is 5, and a gain that ends at level 4 is refused.
  if (gain.level < from) return status::kLevelTooLow;
  bill.gold(rune.levels.gold(state.level(), gain));
  if (int refused = bill.pay()) return refused;
  state.set_level(gain.level);
  state.set_rune_val(int(gain.exp));
  return 0;
}

int buyLevel(Player& player, const Rune& rune, HeroRune& state) {
  if (player.vipPrivilege(VipRow::RuneDiamonds) != "1") return status::kVipTooLow;
  if (state.level() >= rune.levels.top) return status::kAtTop;
  // The price depends on the exp gathered so far. The bought level therefore uses that exp up, and
  // the count starts again from 0.
  if (int refused = player.pay(COST_CASH_TYPE, rune.levels.diamonds(state.level(), state.rune_val()))) return refused;
  state.set_level(state.level() + 1);
  state.set_rune_val(0);
  return 0;
}

int rise(const Rune& rune, HeroRune& state) {
  if (state.level() >= rune.levels.top) return status::kAtTop;
  // Raises a rune whose exp already fills its level, at no cost. With a need of 100, 100 is enough
  // and 99 is refused.
  if (state.rune_val() < rune.levels.need(state.level())) return status::kNotReached;
  state.set_level(state.level() + 1);
  state.set_rune_val(0);
  return 0;
}

}  // namespace

void answerRunes(GameServer& server) {
  server.on<RuneEnchantReq, RuneEnchantRes>(
      [&](Session& session, const RuneEnchantReq& request, RuneEnchantRes& reply) {
        Player& player = *session.player;
        ServerHero* hero = player.hero(request.hero());
        if (!hero || request.idx() < 0 || request.idx() > 4) return status::kNotFound;
        Rune rune(server, *hero, request.idx());
        if (!rune.isOpen) return status::kNotOpen;
        // The work is done on a copy, written back after success. A rune that was never fed has no
        // entry yet; it starts from an empty state and is added to the hero then.
        HeroRune state;
        state.set_idx(request.idx());
        auto* runes = hero->mutable_runes();
        auto known = std::find_if(runes->begin(), runes->end(), [&](auto& one) { return one.idx() == request.idx(); });
        if (known != runes->end()) state = *known;
        auto& seen = request.seen();
        // The client may send the level and exp that it saw. If a request arrives twice, the
        // second no longer matches and is refused instead of being paid again.
        if (request.has_seen() && (seen.level() != state.level() || seen.rune_val() != state.rune_val()))
          return status::kChanged;
        int refused = request.op() == RuneEnchantReq::FEED   ? feed(server, player, rune, request, state)
                      : request.op() == RuneEnchantReq::BUY  ? buyLevel(player, rune, state)
                      : request.op() == RuneEnchantReq::RISE ? rise(rune, state)
                                                             : status::kBadRequest;
        if (refused) return refused;
        (known != runes->end() ? *known : *runes->Add()) = state;
        // Must follow the write above, so that the hero is refreshed with the rune's new state.
        player.refresh(*hero);
        reply.set_hero(request.hero());
        reply.set_idx(request.idx());
        *reply.mutable_rune() = state;
        return 0;
      });
}

}  // namespace zaro::server
