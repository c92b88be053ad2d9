#include "server/ladder.h"

#include "tables/price_list.h"

namespace zaro::server {

Ladder::Ladder(GameServer& server, Order& order, const std::function<int64_t(Player&)>& power) : order_(order) {
  if (!order_.empty()) return;
  std::vector<std::pair<int64_t, int64_t>> players;
  for (int64_t id : server.players().all())
    if (int64_t strength = power(*server.players().find(id))) players.emplace_back(-strength, id);
  std::sort(players.begin(), players.end());
  for (auto& [weakness, id] : players) order_.Add(id);
}

int Ladder::rankOf(int64_t player) {
  auto at = std::find(order_.begin(), order_.end(), player);
  int rank = int(at - order_.begin()) + 1;
  if (at == order_.end()) order_.Add(player);  // a newcomer stands last
  return rank;
}

void Ladder::draw(int64_t player, Order& enemies) {
  enemies.Clear();
  int own = rankOf(player);
  for (double part : {0.55, 0.75, 0.9, 0.97}) {
    int wanted = std::max(1, int(own * part));
    auto taken = [&](int rank) {
      return rank == own || std::find(enemies.begin(), enemies.end(), order_[rank - 1]) != enemies.end();
    };
    while (wanted < order_.size() && taken(wanted)) ++wanted;
    if (!taken(wanted)) enemies.Add(order_[wanted - 1]);
  }
}

bool Ladder::isThere(const Order& enemies, int64_t enemy, int rank) {
  return std::find(enemies.begin(), enemies.end(), enemy) != enemies.end() && rankOf(enemy) == rank;
}

int Ladder::climb(int64_t winner, int64_t loser) {
  int own = rankOf(winner), other = rankOf(loser);
  if (own < other) return 0;
  std::swap(order_[own - 1], order_[other - 1]);
  return own - other;
}

Row bandOf(const RowList& bands, int64_t rank) {
  auto band = std::find_if(bands.begin(), bands.end(), [rank](auto& row) { return rank <= row.integer("rank"); });
  return band != bands.end() ? *band : bands.empty() ? Row() : bands.back();
}

int64_t arenaPrice(GameServer& server, const std::string& constant, int64_t count) {
  return getCostNum(server.text(constant), count);
}

}  // namespace zaro::server
