// What the arenas share: an order in which every player stands, and how often a day one may attack.
#pragma once
#include <algorithm>

#include "server/game_server.h"
#include "server/rules/status.h"

namespace zaro::server {

using Order = google::protobuf::RepeatedField<int64_t>;  // players from the first rank on

// Who beats somebody above takes that place.
class Ladder {
 public:
  // The first visitor finds everybody sorted by power; who has none doesn't take part.
  Ladder(GameServer& server, Order& order, const std::function<int64_t(Player&)>& power);

  const Order& order() const { return order_; }
  int rankOf(int64_t player) const;  // 0: none
  void enrol(int64_t player);        // a newcomer stands last
  // Four opponents to choose from, some way above the player and near: others than those who are there.
  void draw(int64_t player, Order& enemies, std::mt19937& random) const;
  // Whether one of those drawn still has the rank that the player saw.
  bool isThere(const Order& enemies, int64_t enemy, int rank) const;
  int climb(int64_t winner, int64_t loser);  // gives the places won

 private:
  Order& order_;
};

// Counters of attacks, purchases and refreshes, as ArenaState and TopArenaState have them. The arena's name begins its
// constants: "ARENA", "TOP_ARENA".
template <class State>
int64_t attacksLeft(GameServer& server, const std::string& arena, const State& state, int64_t bonus = 0) {
  return server.variable(arena + "_ATTACK_COUNT") + bonus +
         state.paid_count() * server.variable(arena + "_BUY_ATTACK_COUNT") - state.daily_count();
}

int64_t arenaPrice(GameServer& server, const std::string& constant, int64_t count);

template <class State>
int buyAttacks(GameServer& server, Player& player, const std::string& arena, State& state) {
  if (state.paid_count() >= server.variable(arena + "_MAX_ATTACK_COUNT")) return status::kNoTimesLeft;
  if (int refused = player.pay(COST_CASH_TYPE, arenaPrice(server, arena + "_ATTACK_COST", state.paid_count())))
    return refused;
  state.set_paid_count(state.paid_count() + 1);
  return 0;
}

template <class State>
int clearCooldown(GameServer& server, Player& player, const std::string& arena, State& state) {
  if (state.cd_time() <= server.now()) return 0;  // it has run out by itself
  if (int refused = player.pay(COST_CASH_TYPE, server.variable(arena + "_ATTACK_CD_COST"))) return refused;
  state.set_cd_time(0);
  return 0;
}

template <class State>
int payForOthers(GameServer& server, Player& player, const std::string& arena, State& state) {
  if (int refused =
          player.pay(COST_CASH_TYPE, arenaPrice(server, arena + "_REFRESH_ENEMY_COST", state.refresh_count())))
    return refused;
  state.set_refresh_count(state.refresh_count() + 1);
  return 0;
}

template <class State>
void countAttack(GameServer& server, State& state) {
  state.set_daily_count(state.daily_count() + 1);
  state.set_cd_time(server.now() + server.variable("ARENA_ATTACK_CD"));
}

template <class State>
void resetAttacks(State& state) {
  state.set_daily_count(0);
  state.set_paid_count(0);
  state.set_refresh_count(0);
  state.set_cd_time(0);
}

// Reports are kept with the latest first.
template <class Report>
void addReport(google::protobuf::RepeatedPtrField<Report>& reports, const Report& report) {
  constexpr int kReports = 20;
  *reports.Add() = report;
  std::rotate(reports.pointer_begin(), reports.pointer_end() - 1, reports.pointer_end());
  if (reports.size() > kReports) reports.RemoveLast();
}

}  // namespace zaro::server
