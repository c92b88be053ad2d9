// The angel trial. Every floor's event is drawn when the player reaches it, and stays until the floor is done.
#include <algorithm>
#include <cmath>

#include "fights/wave_fight.h"
#include "proto/angeltrial.pb.h"
#include "proto/ranking.pb.h"
#include "proto/server_state.pb.h"
#include "proto/unit_kind.h"
#include "server/fights.h"
#include "server/letters.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "tables/trial_worth.h"

namespace zaro::server {

using namespace proto;

namespace {

enum Event { Treasure = 1, Battle = 2, Shop = 3 };
enum Effect { Heal = 0, Energy = 1, Attack = 2, Defence = 3, MagicDefence = 4, Revive = 5 };
constexpr int kFightType = 4, kOffers = 3, kShown = 50;

class AngelTrial {
 public:
  AngelTrial(GameServer& server, Player& player)
      : state(player.state<AngelTrialState>()), server_(server), player_(player) {}

  AngelTrialState& state;

  Row floor() const { return server_.row("angeltrials_level_info", "level", state.level()); }
  bool isAt(Event event) const {
    return state.opened() && state.event().level() == state.level() && state.event().event() == event;
  }

  void begin() {
    state.set_opened(true);
    state.set_level(1);
    state.set_points(0), state.set_stars(0);
    state.clear_units(), state.clear_buffs(), state.clear_event();
  }

  const TriggerAngeltrialsEventRes& event() {
    auto& event = *state.mutable_event();
    Row here = floor();
    if (event.level() == state.level() || !here) return event;
    event.Clear();
    event.set_level(state.level());
    event.set_event(int(here.integer("event")));
    switch (event.event()) {
      case Treasure: findTreasure(*event.mutable_treasureevent()); break;
      case Battle: findEnemies(event); break;
      case Shop: findOffers(*event.mutable_buffshopevent()); break;
    }
    return event;
  }
  void climb() { state.set_level(state.level() + 1); }
  // Why a request that belongs to a floor's event is refused when he isn't there.
  int notThere() const { return state.opened() ? status::kNotFound : status::kTrialReset; }

  // Who asks again, because the answer was lost, has left already, and hears where he stands.
  template <class Reply>
  int leave(Event event, Reply& reply) {
    if (!state.opened()) return status::kTrialReset;
    if (isAt(event)) climb();
    reply.set_newlevel(state.level());
    return 0;
  }

  TrialUnit* find(google::protobuf::RepeatedPtrField<TrialUnit>& units, UnitKind kind, int refer) {
    auto at = std::find_if(units.begin(), units.end(),
                           [&](auto& unit) { return unit.type() == kind && unit.refer() == refer; });
    return at == units.end() ? nullptr : &*at;
  }
  TrialUnit* carried(UnitKind kind, int refer) { return find(*state.mutable_units(), kind, refer); }
  // Begins the record of a hero who has not fought yet.
  TrialUnit* enlist(int refer) {
    ServerHero* hero = player_.hero(refer);
    if (!hero) return nullptr;
    FightRun fresh(server_.battles(), {.attackers = {toFighter(server_.units().fighter(*hero, 1))}});
    keep(fresh.fullAttackers(), *state.mutable_units());
    return carried(UnitKind::Hero, refer);
  }

  TrialEnemy* enemy(int difficulty) {
    for (auto& enemy : *state.mutable_event()->mutable_enemies())
      if (enemy.difficulty() == difficulty) return &enemy;
    return nullptr;
  }

  // What blessings of the whole team add, by effect.
  std::vector<double> blessings() const {
    std::vector<double> effects(size_t(MagicDefence) + 1);
    for (int id : state.buffs()) {
      Row buff = server_.row("angeltrials_buff_info", "id", id);
      if (size_t effect = size_t(buff.integer("effect")); effect < effects.size())
        effects[effect] += buff.number("effect_value");
    }
    return effects;
  }

  // The fight as it really went: gives its stars, 0 when it was lost, and keeps what is left of both sides.
  std::optional<int> fight(const google::protobuf::RepeatedField<uint32_t>& ops) {
    auto& ticket = player_.state<FightTicket>();
    TrialEnemy* enemy = this->enemy(state.difficulty());
    if (!isAt(Battle) || !enemy || ticket.fight_type() != kFightType) return {};
    google::protobuf::RepeatedPtrField<WaveOps> commands;
    if (!ops.empty()) *commands.Add()->mutable_op() = ops;
    WaveFight fight = fightOf(ticket.units(), commands);
    for (auto& unit : fight.attackers) carry(unit, carried(kindOf(unit.type), unit.refer));
    Fighters enemies;
    for (auto& unit : enemy->team().units()) {
      zaro::ServerFightUnit fighter = toFighter(unit);
      carry(fighter, find(*enemy->mutable_units(), kindOf(fighter.type), fighter.refer));
      if (fighter.type == UnitKind::Angel || fighter.hp.value_or(1) > 0) enemies.push_back(std::move(fighter));
    }
    fight.waves.emplace_back(std::move(enemies));
    fight.options.attacker_save_hp = fight.options.defender_save_hp = true;
    fight.options.angelTrayBuffs = blessings();
    FightRun run(server_.battles(), std::move(fight));
    if (!run.begin().empty()) return {};
    BattleResult end = run.engine.run();
    if (!end.replayError.empty()) return {};
    keep(run.fullAttackers(), *state.mutable_units());
    keep(run.fullDefenders(), *enemy->mutable_units());
    return end.attackerWin && end.error.empty() ? end.score : 0;
  }

  // Points and stars of a floor's fight, and the coins that come with it.
  void reward(int difficulty, int stars, Drops& prizes) {
    constexpr const char* rates[] = {"ONE", "TWO", "THREE"};
    TrialWorth worth(floor(), difficulty);
    double rate = toNumber(
        server_.text(std::string("ANGELTRIALS_POINTS_ADDITION_") + rates[std::clamp(stars, 1, 3) - 1] + "_STAR"));
    double level = TrialWorth::levelRate(player_.info().level());
    state.set_points(state.points() + int64_t(std::floor(worth.points * rate * level + 1e-6)));
    state.set_stars(state.stars() + worth.stars);
    addPrize(prizes, COST_ANGEL_TRY_COIN_TYPE, 10 + state.level() / 2 + 5 * difficulty);
  }

  static void addPrize(Drops& prizes, int kind, int64_t amount, int refer = 0) {
    auto same = std::find_if(prizes.begin(), prizes.end(),
                             [&](auto& prize) { return prize.category() == kind && prize.refer() == refer; });
    if (same != prizes.end()) return same->set_amount(same->amount() + amount);
    Drop prize;
    prize.set_category(kind), prize.set_refer(refer), prize.set_amount(amount);
    prizes.push_back(prize);
  }

  // What lies on a treasure floor for free.
  void addTreasure(Drops& prizes) const {
    addPrize(prizes, COST_COIN_TYPE, 2000 + 500 * state.level());
    addPrize(prizes, COST_ANGEL_TRY_COIN_TYPE, 20 + state.level());
  }
  void findTreasure(TrialTreasure& treasure) {
    Drops prizes;
    addTreasure(prizes);
    for (auto& prize : player_.give(prizes)) *treasure.add_prizes() = prize;
  }

 private:
  static void carry(zaro::ServerFightUnit& unit, const TrialUnit* state) {
    if (!state) return;
    unit.hp = state->hp();
    unit.energy = state->energy();
  }
  void keep(const BattleTeam::Units& units, google::protobuf::RepeatedPtrField<TrialUnit>& states) {
    for (auto& unit : units) {
      if (!unit || unit->isTemp) continue;
      UnitKind kind = unit->isAngel() ? UnitKind::Angel : UnitKind::Hero;
      int refer = int(unit->getValue(unit->isAngel() ? UnitKey::base_entry : UnitKey::refer));
      TrialUnit* kept = find(states, kind, refer);
      if (!kept) kept = states.Add();
      kept->set_type(int(kind)), kept->set_refer(refer);
      kept->set_hp(int(unit->getValue(UnitKey::hp))), kept->set_max_hp(int(unit->getValue(UnitKey::max_hp)));
      kept->set_energy(int(unit->getValue(UnitKey::energy)));
      kept->set_max_energy(int(unit->getValue(UnitKey::max_energy)));
    }
  }

  // Three other players, the stronger the higher the floor.
  void findEnemies(TriggerAngeltrialsEventRes& event) {
    struct Rival {
      Player* player;
      int power;
    };
    std::vector<Rival> rivals;
    for (int64_t id : server_.players().all()) {
      Player* other = server_.players().find(id);
      if (other == &player_ || !other || other->record().heroes_size() < 3) continue;
      rivals.push_back({other, teamPower(*other, defence(*other))});
    }
    int own = teamPower(player_, bestTeam(player_));
    for (int difficulty = 0; difficulty < 3 && !rivals.empty(); ++difficulty) {
      double wanted = own * (0.45 + 0.15 * difficulty + 0.008 * state.level());
      auto nearest = std::min_element(rivals.begin(), rivals.end(), [&](auto& a, auto& b) {
        return std::abs(a.power - wanted) < std::abs(b.power - wanted);
      });
      TrialEnemy& enemy = *event.add_enemies();
      enemy.set_difficulty(difficulty);
      *enemy.mutable_team() = fightTeam(server_, *nearest->player, defence(*nearest->player));
      rivals.erase(nearest);
    }
  }

  void findOffers(TrialShop& shop) {
    std::vector<int> all;
    for (auto& buff : server_.table("angeltrials_buff_info")) all.push_back(int(buff.integer("id")));
    std::shuffle(all.begin(), all.end(), server_.random());
    for (int i = 0; i < kOffers; ++i) {
      shop.add_angeltrialsbuffs(size_t(i) < all.size() ? all[size_t(i)] : 0);
      shop.add_sold(false);
    }
  }

  GameServer& server_;
  Player& player_;
};

// Heals, rouses or revives one unit. Who has never fought is well, but has no energy.
int bless(AngelTrial& trial, const Row& buff, const AngeltrialsBuyBuffReq& whom, TrialUnit& told) {
  UnitKind kind = UnitKind(whom.unittype());
  int refer = whom.unitentry();
  TrialUnit* unit = trial.carried(kind, refer);
  if (!unit && kind == UnitKind::Hero && buff.integer("effect") == Energy) unit = trial.enlist(refer);
  if (!unit) return status::kNotFound;
  double part = buff.number("effect_value");
  switch (buff.integer("effect")) {
    case Heal:
      if (unit->hp() <= 0 || unit->hp() >= unit->max_hp()) return status::kBadRequest;
      unit->set_hp(std::min(unit->max_hp(), unit->hp() + int(unit->max_hp() * part)));
      break;
    case Energy:
      if (kind == UnitKind::Hero && unit->hp() <= 0) return status::kBadRequest;
      unit->set_energy(std::min(unit->max_energy(), unit->energy() + int(unit->max_energy() * part)));
      break;
    case Revive:
      if (unit->hp() > 0) return status::kBadRequest;
      unit->set_hp(std::max(1, int(unit->max_hp() * part)));
      break;
    default: return status::kBadRequest;
  }
  told = *unit;
  return 0;
}

std::vector<TrialRankRow> ranking(GameServer& server) {
  std::vector<TrialRankRow> rows;
  for (int64_t id : server.players().all()) {
    Player& player = *server.players().find(id);
    auto& state = player.state<AngelTrialState>();
    if (state.points() <= 0) continue;
    TrialRankRow row;
    row.set_id(id), row.set_name(player.info().nickname()), row.set_level(player.info().level());
    row.set_avatar(player.info().avatar()), row.set_avatartype(player.info().avatar_type());
    row.set_atpoints(state.points()), row.set_atlevel(state.level() - 1);
    rows.push_back(row);
  }
  std::stable_sort(rows.begin(), rows.end(), [](auto& a, auto& b) { return a.atpoints() > b.atpoints(); });
  for (size_t i = 0; i < rows.size(); ++i) rows[i].set_atrank(int(i) + 1);
  return rows;
}

int rankOf(const std::vector<TrialRankRow>& rows, int64_t player) {
  auto own = std::find_if(rows.begin(), rows.end(), [&](auto& row) { return row.id() == player; });
  return own == rows.end() ? 0 : own->atrank();
}

void rewardRank(GameServer& server, Player& player) {
  int rank = rankOf(ranking(server), player.id());
  for (auto& band : server.table("angeltrials_rank_award_info"))  // each goes down to its rank
    if (rank && rank <= band.integer("rank"))
      return sendLetter(server, player, Letter::AngelTrialRank, wholeDrop(server.tables(), band.integer("drops")));
}

}  // namespace

void answerAngeltrial(GameServer& server) {
  // Yesterday's rank is rewarded. Its floors can be passed quickly, but for the last third.
  server.onNewDay([&](Player& player) {
    auto& state = player.state<AngelTrialState>();
    if (state.opened() && state.points() > 0) rewardRank(server, player);
    state.set_crash_level(std::max(state.crash_level(), (state.level() - 1) * 2 / 3));
    state.set_opened(false);
  });

  server.on<QueryAngeltrialsDataReq, QueryAngeltrialsDataRes>(
      [](Session& session, const QueryAngeltrialsDataReq&, QueryAngeltrialsDataRes& reply) {
        auto& state = session.player->state<AngelTrialState>();
        reply.set_opened(state.opened());
        reply.set_level(state.level()), reply.set_points(state.points()), reply.set_stars(state.stars());
        reply.set_crashlevel(state.crash_level());
        return 0;
      });

  server.on<StartAngeltrialsReq, StartAngeltrialsRes>(
      [&](Session& session, const StartAngeltrialsReq&, StartAngeltrialsRes& reply) {
        AngelTrial trial(server, *session.player);
        if (!trial.state.opened()) trial.begin();
        reply.set_crashlevel(trial.state.crash_level());
        return 0;
      });

  server.on<TriggerAngeltrialsEventReq, TriggerAngeltrialsEventRes>(
      [&](Session& session, const TriggerAngeltrialsEventReq& request, TriggerAngeltrialsEventRes& reply) {
        AngelTrial trial(server, *session.player);
        if (!trial.state.opened() || request.level() != trial.state.level()) return status::kTrialReset;
        if (!trial.floor()) return status::kAtTop;
        reply = trial.event();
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
        if (!trial.isAt(Shop)) return trial.notThere();
        TrialShop& shop = *trial.state.mutable_event()->mutable_buffshopevent();
        if (request.index() < 0 || request.index() >= shop.angeltrialsbuffs_size()) return status::kNotFound;
        if (shop.sold(request.index())) return status::kSoldOut;
        Row buff = server.row("angeltrials_buff_info", "id", shop.angeltrialsbuffs(request.index()));
        if (!buff) return status::kNotFound;
        if (trial.state.stars() < buff.integer("cost_star")) return status::kNoCurrency;
        int64_t effect = buff.integer("effect");
        if (effect >= Attack && effect <= MagicDefence) trial.state.add_buffs(int(buff.integer("id")));
        else if (int refused = bless(trial, buff, request, *reply.mutable_unit())) return refused;
        trial.state.set_stars(trial.state.stars() - int(buff.integer("cost_star")));
        shop.set_sold(request.index(), true);
        reply.set_newstars(trial.state.stars());
        reply.set_angeltrialsbuff(int(buff.integer("id")));
        return 0;
      });

  server.on<AngeltrialsEndBuyBuffReq, AngeltrialsEndBuyBuffRes>(
      [&](Session& session, const AngeltrialsEndBuyBuffReq&, AngeltrialsEndBuyBuffRes& reply) {
        return AngelTrial(server, *session.player).leave(Shop, reply);
      });

  server.on<AngeltrialsBuyTreasureReq, AngeltrialsBuyTreasureRes>(
      [&](Session& session, const AngeltrialsBuyTreasureReq&, AngeltrialsBuyTreasureRes& reply) {
        AngelTrial trial(server, *session.player);
        if (!trial.isAt(Treasure)) return trial.notThere();
        TrialTreasure& treasure = *trial.state.mutable_event()->mutable_treasureevent();
        Row price = server.row("angeltrials_treasure_cost", "id", treasure.buycount() + 1);
        if (!price) return status::kNoTimesLeft;
        std::vector<Row> goods;
        for (auto& row : server.table("angeltrials_treasure_drop"))
          if (row.integer("drop_group") == trial.floor().integer("arg5"))
            goods.insert(goods.end(), row.integer("rare") == 1 ? 1 : 3, row);
        if (goods.empty()) return status::kNotFound;
        if (int refused = session.player->pay(COST_CASH_TYPE, price.integer("cost"))) return refused;
        const Row& found = goods[server.random()() % goods.size()];
        Drops prizes;
        AngelTrial::addPrize(prizes, int(found.integer("drop_type")), found.integer("drop_amount"),
                             int(found.integer("drop_entry")));
        for (auto& prize : session.player->give(prizes)) *reply.add_prizes() = prize;
        treasure.set_buycount(treasure.buycount() + 1);
        reply.set_buycount(treasure.buycount());
        return 0;
      });

  server.on<AngeltrialsEndBuyTreasureReq, AngeltrialsEndBuyTreasureRes>(
      [&](Session& session, const AngeltrialsEndBuyTreasureReq&, AngeltrialsEndBuyTreasureRes& reply) {
        return AngelTrial(server, *session.player).leave(Treasure, reply);
      });

  server.on<AngeltrialsFightLiveReq, AngeltrialsFightLiveRes>(
      [](Session& session, const AngeltrialsFightLiveReq&, AngeltrialsFightLiveRes& reply) {
        *reply.mutable_units() = session.player->state<AngelTrialState>().units();
        return 0;
      });

  server.on<AngeltrialsFightingReq, AngeltrialsFightingRes>(
      [&](Session& session, const AngeltrialsFightingReq& request, AngeltrialsFightingRes& reply) {
        AngelTrial trial(server, *session.player);
        TrialEnemy* enemy = trial.isAt(Battle) ? trial.enemy(request.difficulty()) : nullptr;
        if (!enemy) return trial.notThere();
        for (int hero : request.heros())
          if (TrialUnit* unit = hero ? trial.carried(UnitKind::Hero, hero) : nullptr; unit && unit->hp() <= 0)
            return status::kInvalidTeam;
        trial.state.set_difficulty(request.difficulty());
        for (auto& unit : enemy->team().units()) {
          *reply.add_enemyunits() = unit;
          TrialUnit* left = trial.find(*enemy->mutable_units(), UnitKind(unit.type()), unit.refer());
          TrialUnit& state = *reply.add_enemystates();
          if (left) state = *left;
        }
        for (double effect : trial.blessings()) reply.add_buffeffects(effect);
        return 0;
      });

  onFightResult<AngelTrialsOutReq, AngelTrialsOutRes>(
      server, [&](Session& session, const AngelTrialsOutReq& request, AngelTrialsOutRes& reply) {
        AngelTrial trial(server, *session.player);
        auto stars = trial.fight(request.op());
        if (!stars) return status::kTrialReset;
        reply.set_warning(request.success() && !*stars);
        if (request.success() && *stars) {
          Drops prizes;
          trial.reward(trial.state.difficulty(), std::min(*stars, std::max(1, request.stars())), prizes);
          for (auto& prize : session.player->give(prizes)) *reply.add_prizeentries() = prize;
          session.player->did(Deed::Trial);
          trial.climb();
          reply.set_success(true);
        }
        reply.set_newlevel(trial.state.level()), reply.set_stars(trial.state.stars()),
            reply.set_points(trial.state.points());
        *reply.mutable_units() = trial.state.units();
        return 0;
      });

  // All floors up to the one that may be passed: fights as hard ones with three stars, chests and shops as if left at
  // once.
  server.on<AngeltrialsCrashLevelReq, AngeltrialsCrashLevelRes>(
      [&](Session& session, const AngeltrialsCrashLevelReq&, AngeltrialsCrashLevelRes& reply) {
        AngelTrial trial(server, *session.player);
        if (!trial.state.opened() || trial.state.level() > trial.state.crash_level()) return status::kNotReached;
        Drops prizes;
        for (; trial.state.level() <= trial.state.crash_level() && trial.floor(); trial.climb()) {
          int64_t event = trial.floor().integer("event");
          if (event == Battle) trial.reward(2, 3, prizes);
          // Those of the floor where he stands were given when he reached it.
          if (event == Treasure && !trial.isAt(Treasure)) trial.addTreasure(prizes);
        }
        for (auto& prize : session.player->give(prizes)) *reply.add_prizeentries() = prize;
        session.player->did(Deed::Trial);
        reply.set_newlevel(trial.state.level()), reply.set_stars(trial.state.stars()),
            reply.set_points(trial.state.points());
        *reply.mutable_units() = trial.state.units();
        return 0;
      });

  server.on<AngeltrialsSelfRankReq, AngeltrialsSelfRankRes>(
      [&](Session& session, const AngeltrialsSelfRankReq&, AngeltrialsSelfRankRes& reply) {
        reply.set_selfrank(rankOf(ranking(server), session.player->id()));
        return 0;
      });

  server.on<AngeltrialsRankReq, AngeltrialsRankRes>(
      [&](Session& session, const AngeltrialsRankReq&, AngeltrialsRankRes& reply) {
        auto rows = ranking(server);
        reply.set_selfrank(rankOf(rows, session.player->id()));
        for (size_t i = 0; i < rows.size() && i < kShown; ++i) *reply.add_leadings() = rows[i];
        return 0;
      });
}

}  // namespace zaro::server
