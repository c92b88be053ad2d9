// The tower: its floors, cards, chests and sweeps.
#include "tables/tower.h"

#include <algorithm>

#include "proto/battle.pb.h"
#include "proto/server_state.pb.h"
#include "proto/trials.pb.h"
#include "proto/trials_state.pb.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/lists.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/trial_fights.h"
#include "tables/price_list.h"
#include "tables/row_kinds.h"

namespace zaro::server {

using namespace proto;

namespace {

// Runs the tower: entering a floor, judging the fight, cards and chest after it, and sweeps of
// chapters already passed. A player stands on one floor, whose groups are beaten one by one;
// fight_status has a bit for each beaten group. TowerIntoReq issues the ticket that GodPveOutReq
// demands, and a win there goes through Tower::beat, which moves the player up once the last group
// has fallen. Resets and sweeps are counted by the day, and more can be bought at prices from a
// list. The bits here are one for each of the three cards.
constexpr int kAllCards = 0b111;

// Built anew for each request over the player's own data, to which it keeps references, so it must
// not outlive the player. The floors are lined up by the order of chapters and then of stages in
// their tables; climbing means going to the next index.
class Tower {
 public:
  Tower(GameServer& server, Player& player) : state(player.state<TowerState>()), player_(player) {
    for (auto& chapter : server.table("chapter_info")) {
      if (chapter.integer("type") == kTowerChapters) {
        for (auto& stage : server.table("stage_info"))
          if (stage.integer("chapter") == chapter.integer("entry")) floors_.push_back(stage);
      }
    }
  }

  TowerState& state;

  Row floor() const {
    // The empty row tests as false, which is how TowerIntoReq notices that there is no floor.
    if (floors_.empty()) return {};
    return floors_[place()];
  }

  // A chapter can be swept when the player has left it, or stands on its last floor and has beaten all there.
  std::vector<Row> sweepable(int64_t chapter) const {
    std::vector<Row> list;
    for (auto& stage : floors_)
      if (stage.integer("chapter") == chapter) list.push_back(stage);
    // Who never beat a group has no level yet, and place() would put them on the first floor.
    if (list.empty() || player_.info().last_god_level() <= 0) return {};
    size_t here = place();
    // On the last floor beat leaves the bits set, as there is no next floor to go to. Those bits
    // are the only sign that the tower is done.
    bool top = here + 1 == floors_.size() && player_.info().fight_status() == allGroups(floors_[here]);
    auto last = std::find_if(floors_.begin(), floors_.end(),
                             [&](auto& stage) { return stage.integer("entry") == list.back().integer("entry"); });
    size_t end = size_t(last - floors_.begin());
    // With a chapter on indexes 0 to 2, a player at 3 may sweep it and one at 2 may not, unless 2
    // is the top and fully beaten.
    return end < here || (end == here && top) ? list : std::vector<Row>();
  }

  // The bits that fight_status must reach on this floor. With group0 and group2 filled and group1
  // empty that is 0b101, so floors may have fewer than three groups.
  static int allGroups(const Row& floor) {
    int all = 0;
    for (int i = 0; i < 3; ++i)
      if (floor.integer("group" + toText(i)) > 0) all |= 1 << i;
    return all;
  }

  // Whether the team may fight on the floor: who has fought there rests until the floor is done.
  bool mayFight(const ServerTeamBase& team) const {
    // Position 0 is the angel's, the other positions are heroes'. Their numbers are kept in
    // separate lists.
    return std::none_of(team.units().begin(), team.units().end(), [&](auto& unit) {
      return contains(unit.position() ? state.heroes() : state.angels(), unit.refer());
    });
  }
  // Must come before beat: that clears the lists when the floor is done, and tiring the team
  // afterwards would make it rest on the next floor.
  void tire(const ServerTeamBase& team) {
    for (auto& unit : team.units())
      (unit.position() ? state.mutable_heroes() : state.mutable_angels())->Add(unit.refer());
  }

  // Expects a group from 0 to 2; the handlers test the range before they ask.
  bool isBeaten(int group) const { return player_.info().fight_status() >> group & 1; }
  // Beats a group; with the last one of a floor three cards wait, and the way up is open.
  void beat(int group) {
    auto& info = player_.info();
    Row here = floor();
    info.set_fight_status(info.fight_status() | 1 << group);
    // Groups are still standing. The level is written even so, because a new player has none until
    // the first win.
    if (info.fight_status() != allGroups(here)) return info.set_last_god_level(int(here.integer("entry")));
    info.set_is_draw(kAllCards);
    // Overwritten with each finished floor, so a chest belongs to the floor noted in cleared.
    info.set_last_god_chest(here.integer("flags") > 0);
    // Cards and chest are opened after the player has moved up, so they need the floor that was
    // left and not the present one.
    state.set_cleared(int(here.integer("entry")));
    state.clear_heroes();
    state.clear_angels();
    size_t at = place();
    // The min keeps the player on the last floor instead of reading past the end.
    info.set_last_god_level(int(floors_[std::min(at + 1, floors_.size() - 1)].integer("entry")));
    // A new floor starts with no group beaten. At the top the bits stay, so its groups can't be
    // fought again before a reset.
    if (at + 1 < floors_.size()) info.set_fight_status(0);
  }

 private:
  size_t place() const {
    for (size_t i = 0; i < floors_.size(); ++i)
      if (floors_[i].integer("entry") == player_.info().last_god_level()) return i;
    // A level that isn't among the floors, such as 0 for a new player, means the first one. It is
    // also the answer for an empty tower, so callers look at floors_ before using it as an index.
    return 0;
  }

  Player& player_;
  std::vector<Row> floors_;
};

int restLeft(const TowerState& state, int64_t now) { return int(std::max<int64_t>(0, state.rests_until() - now)); }

// How many of the day's resets or sweeps have been bought, and what one more costs.
template <class Reply>
void tellPrice(const std::string& prices, int bought, Reply& reply) {
  reply.set_used(bought);
  reply.set_max(int(purchasesIn(prices)));
  reply.set_diamond(int(getCostNum(prices, bought)));
}

template <class Request>
int payNext(Player& player, const Request& request, int bought, const std::string& prices) {
  int64_t price = getCostNum(prices, bought);
  // A price of 0 means that the list offers no further purchase.
  if (!price) return status::kNoTimesLeft;
  // The client may send the price that it showed. When it no longer fits, nothing is charged.
  if (request.price() && request.price() != price) return status::kChanged;
  return player.pay(COST_CASH_TYPE, price);
}

// One of the things that the floor can drop.
Drops drawCard(GameServer& server, const Row& floor) {
  Drops all = wholeDrop(server.tables(), floor.integer("visible_drops"));
  // Each entry of the list has the same chance. The empty case has to be caught before the modulo.
  return all.empty() ? all : Drops{all[server.random()() % all.size()]};
}

}  // namespace

void answerTower(GameServer& server) {
  server.on<TowerInfoReq, TowerInfoRes>([&](Session& session, const TowerInfoReq&, TowerInfoRes& reply) {
    TowerState& state = session.player->state<TowerState>();
    reply.set_fight_status(session.player->info().fight_status());
    reply.set_max(int(server.variable("GOD_RESETS")) + state.bought());
    reply.set_balance(reply.max() - state.resets());
    reply.set_cd_time(restLeft(state, server.now()));
    reply.set_cd(reply.cd_time() > 0);
    *reply.mutable_heros() = state.heroes();
    *reply.mutable_angel() = state.angels();
    return 0;
  });

  server.on<TowerResetReq, TowerResetRes>([&](Session& session, const TowerResetReq&, TowerResetRes&) {
    TowerState& state = session.player->state<TowerState>();
    if (state.resets() >= server.variable("GOD_RESETS") + state.bought()) return status::kNoTimesLeft;
    // A reset isn't spent when there is nothing to undo.
    if (!needsTowerReset(session.player->info().fight_status(), state.heroes_size() + state.angels_size()))
      return status::kChanged;
    state.set_resets(state.resets() + 1);
    state.clear_heroes();
    state.clear_angels();
    state.clear_rests_until();
    // Only the groups of the present floor come back; the player doesn't go down.
    session.player->info().set_fight_status(0);
    return 0;
  });

  server.on<TowerResetPriceReq, TowerResetPriceRes>(
      [&](Session& session, const TowerResetPriceReq&, TowerResetPriceRes& reply) {
        tellPrice(server.text("GOD_RESET_COST"), session.player->state<TowerState>().bought(), reply);
        return 0;
      });

  server.on<TowerBuyResetReq, TowerBuyResetRes>(
      [&](Session& session, const TowerBuyResetReq& request, TowerBuyResetRes& reply) {
        TowerState& state = session.player->state<TowerState>();
        if (int refused = payNext(*session.player, request, state.bought(), server.text("GOD_RESET_COST")))
          return refused;
        // Raised only after payNext took the money. The price told next is then that of the
        // following purchase.
        state.set_bought(state.bought() + 1);
        tellPrice(server.text("GOD_RESET_COST"), state.bought(), reply);
        return 0;
      });

  server.on<TowerIntoReq, TowerIntoRes>([&](Session& session, const TowerIntoReq& request, TowerIntoRes&) {
    Player& player = *session.player;
    Tower tower(server, player);
    Row floor = tower.floor();
    if (!floor || floor.integer("entry") != request.chapter()) return status::kNotReached;
    // The range comes first, since isBeaten shifts by the group.
    if (request.group() < 0 || request.group() > 2 || tower.isBeaten(request.group())) return status::kAlreadyDone;
    if (restLeft(tower.state, server.now()) > 0) return status::kCoolingDown;
    // Energy is only looked at here; it is paid after a win, so a defeat costs none.
    if (player.info().energy() < floor.integer("energy")) return status::kNoEnergy;
    player.info().set_is_draw(0);  // cards left lying are gone
    // Notes which floor was entered; comesFrom checks the result against it.
    letIn(player, kTowerFight, request.chapter());
    return 0;
  });

  onResult<GodPveOutReq, GodPveOutRes>(server, [&](Session& session, const GodPveOutReq& request, GodPveOutRes& reply) {
    Player& player = *session.player;
    Tower tower(server, player);
    Row floor = tower.floor();
    // The team comes from the ticket made on entering, not from what the result request claims.
    auto& team = player.state<FightTicket>().units().team_base();
    if (!comesFrom(player, kTowerFight, request.chapter()) || request.group() < 0 || request.group() > 2 ||
        tower.isBeaten(request.group()) || !tower.mayFight(team))
      return status::kFightRefused;
    auto won = towerWon(server, player, floor, request.group(), request.ops());
    // An empty answer means that the fight can't be accepted, which differs from a lost one. It
    // leaves before anybody is tired or paid.
    if (!won) return status::kFightRefused;
    auto heroes = foughtBy(player, request.heroes());
    tower.tire(team);
    // Set when the server's outcome differs from the one that the client reported.
    reply.mutable_fight()->set_upload(*won != (request.result() == FIGHT_WON));
    if (*won) {
      player.pay(COST_SPRITE_TYPE, floor.integer("energy"));
      player.give(COST_COIN_TYPE, floor.integer("gold"));
      player.give(PLAYER_EXP_TYPE, floor.integer("player_xp"));
      append(reply.mutable_drop(),
             player.give(rollDrop(server.tables(), floor.integer("visible_drops"), server.random())));
      growTeam(player, floor, request.heroes(), request.angel());
      // The rewards above use the row fetched before this, so they are those of the floor fought
      // on even when the player now moves up.
      tower.beat(request.group());
      player.did(Deed::Trial);
    } else {
      // Only a defeat starts the rest, which TowerIntoReq enforces. The team has been tired in
      // both cases.
      tower.state.set_rests_until(server.now() + server.variable("GOD_REST_AFTER_DEFEAT"));
    }
    reply.set_result(*won);
    // Read after beat, so that the cards of a floor just finished are in the reply.
    reply.set_is_draw(player.info().is_draw());
    tellProgress(player, heroes, request.angel(), reply);
    return 0;
  });

  server.on<TowerCardReq, TowerCardRes>([&](Session& session, const TowerCardReq& request, TowerCardRes& reply) {
    Player& player = *session.player;
    auto& info = player.info();
    int card = request.idx();
    // The bit tells whether this card still lies there. The range is tested first because of the
    // shift.
    if (card < 0 || card > 2 || !(info.is_draw() >> card & 1)) return status::kAlreadyDone;
    constexpr const char* prices[] = {"", "GOD_SILVER_CARD_COST", "GOD_GOLD_CARD_COST"};
    // Card 0 is free. A refused payment leaves the card's bit set, so it can be tried again.
    if (card > 0)
      if (int refused = player.pay(COST_CASH_TYPE, server.variable(prices[card]))) return refused;
    Drops won = player.give(drawCard(server, server.row("stage_info", "entry", player.state<TowerState>().cleared())));
    append(reply.mutable_drops(), won);
    if (card == TowerCardReq::SILVER) info.mutable_silver_drops()->Assign(won.begin(), won.end());
    if (card == TowerCardReq::GOLD) info.mutable_gold_drops()->Assign(won.begin(), won.end());
    // Takes away just this card: 0b111 without card 1 is 0b101.
    info.set_is_draw(info.is_draw() & ~(1 << card));
    return 0;
  });

  server.on<TowerChestReq, TowerChestRes>([&](Session& session, const TowerChestReq&, TowerChestRes& reply) {
    Player& player = *session.player;
    if (!player.info().last_god_chest()) return status::kAlreadyDone;
    player.info().set_last_god_chest(0);
    int64_t drops = server.row("stage_info", "entry", player.state<TowerState>().cleared()).integer("visible_drops");
    append(reply.mutable_drops(), player.give(wholeDrop(server.tables(), drops)));
    return 0;
  });

  server.on<TowerSweepInfoReq, TowerSweepInfoRes>(
      [&](Session& session, const TowerSweepInfoReq&, TowerSweepInfoRes& reply) {
        TowerState& state = session.player->state<TowerState>();
        tellPrice(server.text("GOD_SWEEP_COST"), state.sweeps_bought(), reply);
        reply.set_clean_max(int(server.variable("GOD_SWEEPS")) + state.sweeps_bought());
        reply.set_clean_num(state.sweeps());
        return 0;
      });

  server.on<TowerBuySweepReq, TowerBuySweepRes>(
      [&](Session& session, const TowerBuySweepReq& request, TowerBuySweepRes& reply) {
        TowerState& state = session.player->state<TowerState>();
        if (int refused = payNext(*session.player, request, state.sweeps_bought(), server.text("GOD_SWEEP_COST")))
          return refused;
        state.set_sweeps_bought(state.sweeps_bought() + 1);
        tellPrice(server.text("GOD_SWEEP_COST"), state.sweeps_bought(), reply);
        return 0;
      });

  server.on<TowerSweepReq, TowerSweepRes>([&](Session& session, const TowerSweepReq& request, TowerSweepRes& reply) {
    Player& player = *session.player;
    TowerState& state = player.state<TowerState>();
    // The list is returned by value, so it survives the temporary Tower.
    auto floors = Tower(server, player).sweepable(request.chapter());
    int times = request.times();
    if (floors.empty()) return status::kNotReached;
    int64_t left = server.variable("GOD_SWEEPS") + state.sweeps_bought() - state.sweeps();
    // Refusing times below 1 also keeps the products below from turning negative, which would make
    // costs into gains.
    if (times < 1 || times > left) return status::kNoTimesLeft;
    int64_t energy = 0;
    for (auto& floor : floors) energy += floor.integer("energy") * times;
    int64_t cards = (request.silver_card() ? server.variable("GOD_SILVER_CARD_COST") : 0) +
                    (request.gold_card() ? server.variable("GOD_GOLD_CARD_COST") : 0);
    // Tested before the cards are paid, so no diamonds are gone when the energy doesn't suffice.
    if (player.info().energy() < energy) return status::kNoEnergy;
    // The cards are charged for each floor and each time: at 20 for a card, two sweeps of three
    // floors cost 120.
    if (int refused = player.pay(COST_CASH_TYPE, cards * times * int64_t(floors.size()))) return refused;
    player.pay(COST_SPRITE_TYPE, energy);
    state.set_sweeps(state.sweeps() + times);
    // left was worked out before the counter rose, so the new sweeps still have to be taken off.
    reply.set_times(int(left) - times);
    for (auto& floor : floors) {
      player.give(COST_COIN_TYPE, floor.integer("gold") * times);
      player.give(PLAYER_EXP_TYPE, floor.integer("player_xp") * times);
      // Rolls once for each time but adds the results up, so the player is given one sum for each
      // floor and the reply has one list for each floor, in climbing order.
      auto add = [&](FloorDrops& list, bool card) {
        Drops won;
        for (int i = 0; i < times; ++i) {
          addUp(won, card ? drawCard(server, floor)
                          : rollDrop(server.tables(), floor.integer("visible_drops"), server.random()));
        }
        append(list.mutable_drop(), player.give(won));
      };
      add(*reply.add_drops(), false);
      if (request.silver_card()) add(*reply.add_silver_drops(), true);
      if (request.gold_card()) add(*reply.add_gold_drops(), true);
    }
    player.did(Deed::Trial, times);
    return 0;
  });

  // The purchases go back to 0 too, so prices start from the beginning of the list. Floor, beaten
  // groups and tired heroes carry over to the new day.
  server.onNewDay([](Player& player) {
    TowerState& state = player.state<TowerState>();
    state.set_resets(0);
    state.set_bought(0);
    state.set_sweeps(0);
    state.set_sweeps_bought(0);
    state.clear_rests_until();
  });
}

}  // namespace zaro::server
