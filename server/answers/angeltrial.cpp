// The angel trial. Every floor's event is drawn when the player reaches it, and stays until the floor is done.
#include <algorithm>

#include "proto/ranking.pb.h"
#include "server/angel_trial.h"
#include "server/double_rewards.h"
#include "server/fights.h"
#include "server/letters.h"
#include "server/world.h"
#include "tables/rank_bands.h"
#include "tables/row_kinds.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kShown = 50;  // of the ranking

// Heals, rouses or revives one unit. Who has never fought is well, but has no energy.
int bless(AngelTrial& trial, const Row& buff, const AngeltrialsBuyBuffReq& whom, TrialUnit& told) {
  UnitKind kind = UnitKind(whom.unittype());
  int refer = whom.unitentry();
  TrialUnit* unit = trial.carried(kind, refer);
  // Only energy can be given to a hero without a record, so he is enlisted for that alone. Healing
  // or reviving him would have nothing to mend, and ends as not found.
  if (!unit && kind == UnitKind::Hero && buff.integer("effect") == BlessingEffect::Energy) unit = trial.enlist(refer);
  if (!unit) return status::kNotFound;
  double part = buff.number("effect_value");
  switch (buff.integer("effect")) {
    case BlessingEffect::Heal:
      // The fallen need reviving, not healing, and a unit in full health would waste the purchase.
      if (unit->hp() <= 0 || unit->hp() >= unit->max_hp()) return status::kBadRequest;
      // With 900 of 1000 hp and a part of 0.3 the sum would be 1200, and the limit makes it 1000.
      unit->set_hp(std::min(unit->max_hp(), unit->hp() + int(unit->max_hp() * part)));
      break;
    case BlessingEffect::Energy:
      // The check of hp is for heroes: an angel gets energy whatever its hp.
      if (kind == UnitKind::Hero && unit->hp() <= 0) return status::kBadRequest;
      unit->set_energy(std::min(unit->max_energy(), unit->energy() + int(unit->max_energy() * part)));
      break;
    case BlessingEffect::Revive:
      if (unit->hp() > 0) return status::kBadRequest;
      // At least 1, since a small part of a small maximum can round down to 0: 0.2 of 3 would
      // leave the unit dead.
      unit->set_hp(std::max(1, int(unit->max_hp() * part)));
      break;
    default: return status::kBadRequest;
  }
  told = *unit;
  return 0;
}

// Of today, or of the day before: then those who have begun anew don't count.
std::vector<TrialRankRow> ranking(GameServer& server, bool yesterday = false) {
  std::vector<TrialRankRow> rows;
  for (int64_t id : server.players().all()) {
    Player& player = *server.players().find(id);
    auto& state = player.state<AngelTrialState>();
    // A stored rank means that this player's trial has been closed by endDay(), so he is out of
    // the running. For yesterday's list, an end at the next day's start marks a trial begun since
    // the day changed.
    if (state.points() <= 0 || state.rank() || (yesterday && state.ends() == server.nextDay())) continue;
    TrialRankRow row;
    row.set_id(id);
    row.set_name(player.info().nickname());
    row.set_level(player.info().level());
    row.set_avatar(player.info().avatar());
    row.set_avatartype(player.info().avatar_type());
    row.set_atpoints(state.points());
    // The floor he stands on isn't done yet, so the one below it is shown.
    row.set_atlevel(state.level() - 1);
    rows.push_back(row);
  }
  // Players with equal points keep the order in which the server lists them and still get
  // different ranks: 90, 70, 70 become 1, 2, 3.
  std::stable_sort(rows.begin(), rows.end(), [](auto& a, auto& b) { return a.atpoints() > b.atpoints(); });
  for (size_t i = 0; i < rows.size(); ++i) rows[i].set_atrank(int(i) + 1);
  return rows;
}

// 0 for a player who isn't in the list, such as one without points.
int rankOf(const std::vector<TrialRankRow>& rows, int64_t player) {
  auto own = std::find_if(rows.begin(), rows.end(), [&](auto& row) { return row.id() == player; });
  return own == rows.end() ? 0 : own->atrank();
}

// When a day begins everybody keeps the rank that he has by then, but for made-up players: they stay in the ranking.
void endDay(GameServer& server) {
  // This is called for each player whose day begins, yet the first call settles the ranks. Whoever
  // has one is left out of later lists, so a repeated call can't rank him again among fewer
  // rivals.
  for (auto& row : ranking(server, true)) {
    Player& player = *server.players().find(row.id());
    if (!isMadeUp(player)) player.state<AngelTrialState>().set_rank(row.atrank());
  }
}

void rewardRank(GameServer& server, Player& player, int rank) {
  int64_t drops = bandOf(server.table("angeltrials_rank_award_info"), rank).integer("drops");
  sendLetter(server, player, Letter::AngelTrialRank, wholeDrop(server.tables(), drops));
}

}  // namespace

void answerAngeltrial(GameServer& server) {
  // The rank of his last day is rewarded. Its floors can be passed quickly, but for the last third.
  server.onNewDay([&](Player& player) {
    auto& state = player.state<AngelTrialState>();
    // Must come before the rank is read: for the first player of the day it is this call that sets
    // it.
    endDay(server);
    // The trial is closed below, so a rank that stays stored through idle days isn't rewarded
    // again.
    if (state.opened() && state.rank()) rewardRank(server, player, state.rank());
    // Who stands on floor 16 has done 15, and may pass 10 quickly from now on. The larger value is
    // kept, so a poor day takes nothing away.
    state.set_crash_level(std::max(state.crash_level(), (state.level() - 1) * 2 / 3));
    state.set_opened(false);
  });

  server.on<QueryAngeltrialsDataReq, QueryAngeltrialsDataRes>(
      [](Session& session, const QueryAngeltrialsDataReq&, QueryAngeltrialsDataRes& reply) {
        auto& state = session.player->state<AngelTrialState>();
        reply.set_opened(state.opened());
        reply.set_level(state.level());
        reply.set_points(state.points());
        reply.set_stars(state.stars());
        reply.set_crashlevel(state.crash_level());
        return 0;
      });

  server.on<StartAngeltrialsReq, StartAngeltrialsRes>(
      [&](Session& session, const StartAngeltrialsReq&, StartAngeltrialsRes& reply) {
        AngelTrial trial(server, *session.player);
        // A trial that is already running goes on, so starting again can't wipe out its progress.
        if (!trial.state.opened()) trial.begin();
        reply.set_crashlevel(trial.state.crash_level());
        return 0;
      });

  server.tellOnce<TriggerAngeltrialsEventReq, TriggerAngeltrialsEventRes>(
      [&](Session& session, const TriggerAngeltrialsEventReq& request, TriggerAngeltrialsEventRes& reply) {
        AngelTrial trial(server, *session.player);
        // The floor asked for must be the one where he stands. A client that still shows
        // yesterday's trial learns here that it is over.
        if (!trial.state.opened() || request.level() != trial.state.level()) return status::kTrialReset;
        if (!trial.floor()) return status::kAtTop;
        // The answer is a copy, taken before the prizes are cleared from the stored event, and so
        // it still shows them.
        reply = trial.arrive();
        // Free prizes were given when the floor was reached: they are shown once.
        trial.state.mutable_event()->mutable_treasureevent()->clear_prizes();
        return 0;
      });

  server.on<QueryAngeltrialsBuffReq, QueryAngeltrialsBuffRes>(
      [](Session& session, const QueryAngeltrialsBuffReq&, QueryAngeltrialsBuffRes& reply) {
        *reply.mutable_angeltrialsbuffs() = session.player->state<AngelTrialState>().buffs();
        return 0;
      });

  server.on<AngeltrialsBuyBuffReq, AngeltrialsBuyBuffRes>(
      [&](Session& session, const AngeltrialsBuyBuffReq& request, AngeltrialsBuyBuffRes& reply) {
        AngelTrial trial(server, *session.player);
        if (!trial.isAt(FloorEvent::Shop)) return trial.notThere();
        TrialShop& shop = *trial.state.mutable_event()->mutable_buffshopevent();
        if (request.index() < 0 || request.index() >= shop.angeltrialsbuffs_size()) return status::kNotFound;
        if (shop.sold(request.index())) return status::kSoldOut;
        Row buff = server.row("angeltrials_buff_info", "id", shop.angeltrialsbuffs(request.index()));
        if (!buff) return status::kNotFound;
        if (trial.state.stars() < buff.integer("cost_star")) return status::kNoCurrency;
        int64_t effect = buff.integer("effect");
        // Effects from Attack to MagicDefence are for the whole team: their ids are stored, and
        // blessings() adds them up for every later fight. The others change one unit at once,
        // through bless().
        if (effect >= BlessingEffect::Attack && effect <= BlessingEffect::MagicDefence) {
          trial.state.add_buffs(int(buff.integer("id")));
        } else if (int refused = bless(trial, buff, request, *reply.mutable_unit())) {
          return refused;
        }
        // Stars are taken after bless() has agreed, so a refused choice of unit costs nothing and
        // the offer stays.
        trial.state.set_stars(trial.state.stars() - int(buff.integer("cost_star")));
        shop.set_sold(request.index(), true);
        reply.set_newstars(trial.state.stars());
        reply.set_angeltrialsbuff(int(buff.integer("id")));
        return 0;
      });

  server.on<AngeltrialsEndBuyBuffReq, AngeltrialsEndBuyBuffRes>(
      [&](Session& session, const AngeltrialsEndBuyBuffReq&, AngeltrialsEndBuyBuffRes& reply) {
        return AngelTrial(server, *session.player).leave(FloorEvent::Shop, reply);
      });

  server.on<AngeltrialsBuyTreasureReq, AngeltrialsBuyTreasureRes>(
      [&](Session& session, const AngeltrialsBuyTreasureReq&, AngeltrialsBuyTreasureRes& reply) {
        AngelTrial trial(server, *session.player);
        if (!trial.isAt(FloorEvent::Treasure)) return trial.notThere();
        TrialTreasure& treasure = *trial.state.mutable_event()->mutable_treasureevent();
        // The price rises by table row: after two purchases the row with id 3 is asked for. When
        // there is no such row, the chest is used up.
        Row price = server.row("angeltrials_treasure_cost", "id", treasure.buycount() + 1);
        if (!price) return status::kNoTimesLeft;
        std::vector<Row> goods;
        for (auto& row : server.table("angeltrials_treasure_drop")) {
          // Goods are entered once when rare is 1 and three times otherwise. With one such row and
          // two others there are seven entries, and the rare one is drawn in one case of seven.
          if (row.integer("drop_group") == trial.floor().integer("arg5"))
            goods.insert(goods.end(), row.integer("rare") == 1 ? 1 : 3, row);
        }
        // Comes before paying, so that an empty group costs nothing. The draw below also needs at
        // least one entry, as it divides by their number.
        if (goods.empty()) return status::kNotFound;
        if (int refused = session.player->pay(COST_CASH_TYPE, price.integer("cost"))) return refused;
        const Row& found = goods[server.random()() % goods.size()];
        Drop prize =
            makeDrop(int(found.integer("drop_type")), found.integer("drop_amount"), int(found.integer("drop_entry")));
        append(reply.mutable_prizes(), session.player->give({prize}));
        treasure.set_buycount(treasure.buycount() + 1);
        reply.set_buycount(treasure.buycount());
        return 0;
      });

  server.on<AngeltrialsEndBuyTreasureReq, AngeltrialsEndBuyTreasureRes>(
      [&](Session& session, const AngeltrialsEndBuyTreasureReq&, AngeltrialsEndBuyTreasureRes& reply) {
        return AngelTrial(server, *session.player).leave(FloorEvent::Treasure, reply);
      });

  server.on<AngeltrialsFightLiveReq, AngeltrialsFightLiveRes>(
      [](Session& session, const AngeltrialsFightLiveReq&, AngeltrialsFightLiveRes& reply) {
        *reply.mutable_units() = session.player->state<AngelTrialState>().units();
        return 0;
      });

  server.on<AngeltrialsFightingReq, AngeltrialsFightingRes>(
      [&](Session& session, const AngeltrialsFightingReq& request, AngeltrialsFightingRes& reply) {
        AngelTrial trial(server, *session.player);
        TrialEnemy* enemy = trial.isAt(FloorEvent::Battle) ? trial.enemy(request.difficulty()) : nullptr;
        if (!enemy) return trial.notThere();
        for (int hero : request.heros()) {
          // 0 is an empty place in the team. A hero without a record hasn't fought yet and passes,
          // but a fallen one makes the team invalid.
          if (TrialUnit* unit = hero ? trial.carried(UnitKind::Hero, hero) : nullptr; unit && unit->hp() <= 0)
            return status::kInvalidTeam;
        }
        // The request with the result is judged by this stored value: both fight() and reward()
        // take the difficulty from it.
        trial.state.set_difficulty(request.difficulty());
        for (auto& unit : enemy->team().units()) {
          *reply.add_enemyunits() = unit;
          TrialUnit* left = trial.find(*enemy->mutable_units(), UnitKind(unit.type()), unit.refer());
          // A state is added for every enemy, even when nothing is known of him yet, because the
          // client matches the two lists by position. An empty state stands for one who hasn't
          // been fought.
          TrialUnit& state = *reply.add_enemystates();
          if (left) state = *left;
        }
        for (double effect : trial.blessings()) reply.add_buffeffects(effect);
        return 0;
      });

  onResult<AngelTrialsOutReq, AngelTrialsOutRes>(server, [&](Session& session, const AngelTrialsOutReq& request,
                                                             AngelTrialsOutRes& reply) {
    AngelTrial trial(server, *session.player);
    auto stars = trial.fight(request.op());
    // This asks whether there is a value at all. A lost fight has the value 0 and goes on below.
    if (!stars) return status::kTrialReset;
    // Tells the client that it reported a win which the replay didn't confirm.
    reply.set_warning(request.success() && !*stars);
    if (*stars) {
      // The replay sets the upper limit, and the client can report fewer but not less than one.
      // With 3 from the replay, a report of 2 gives 2 and a report of 0 gives 1.
      Drop coins = trial.reward(trial.state.difficulty(), std::min(*stars, std::max(1, request.stars())));
      append(reply.mutable_prizeentries(), session.player->give(doubledToday(server, Doubled::AngelTrial, {coins})));
      session.player->did(Deed::Trial);
      // Climbs after the reward, which is worked out from the floor just won. After a defeat he
      // stays, and the losses that fight() stored for both sides hold for the next attempt.
      trial.climb();
      reply.set_success(true);
    }
    trial.tell(reply);
    return 0;
  });

  // All floors up to the one that may be passed: fights as hard ones with three stars, chests and shops as if left at
  // once.
  server.on<AngeltrialsCrashLevelReq, AngeltrialsCrashLevelRes>(
      [&](Session& session, const AngeltrialsCrashLevelReq&, AngeltrialsCrashLevelRes& reply) {
        AngelTrial trial(server, *session.player);
        if (!trial.state.opened() || trial.state.level() > trial.state.crash_level()) return status::kNotReached;
        Drops prizes;
        // Who stands on floor 4 and may pass 10 ends on floor 11. The loop also stops where the
        // table has no further floor. The reward is taken before each climb, as it depends on the
        // level.
        for (; trial.state.level() <= trial.state.crash_level() && trial.floor(); trial.climb()) {
          int64_t event = trial.floor().integer("event");
          if (event == FloorEvent::Battle)
            addUp(prizes, doubledToday(server, Doubled::AngelTrial, {trial.reward(2, 3)}));
          // Those of the floor where he stands were given when he reached it.
          if (event == FloorEvent::Treasure && !trial.isAt(FloorEvent::Treasure)) addUp(prizes, trial.treasure());
        }
        // What the floors gave is added up first and handed over in one go.
        append(reply.mutable_prizeentries(), session.player->give(prizes));
        session.player->did(Deed::Trial);
        trial.tell(reply);
        return 0;
      });

  server.on<AngeltrialsSelfRankReq, AngeltrialsSelfRankRes>(
      [&](Session& session, const AngeltrialsSelfRankReq&, AngeltrialsSelfRankRes& reply) {
        // Drawn from today's list, so a player whose last trial was closed with a rank hears 0
        // until he begins again.
        reply.set_selfrank(rankOf(ranking(server), session.player->id()));
        return 0;
      });

  server.on<AngeltrialsRankReq, AngeltrialsRankRes>(
      [&](Session& session, const AngeltrialsRankReq&, AngeltrialsRankRes& reply) {
        auto rows = ranking(server);
        // His rank comes from the full list, so he learns it even when he is below those shown.
        reply.set_selfrank(rankOf(rows, session.player->id()));
        for (size_t i = 0; i < rows.size() && i < kShown; ++i) *reply.add_leadings() = rows[i];
        return 0;
      });
}

}  // namespace zaro::server
