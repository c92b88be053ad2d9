#include "server/ladder.h"

#include "server/lists.h"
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

int Ladder::rankOf(int64_t player) const {
  auto at = std::find(order_.begin(), order_.end(), player);
  return at == order_.end() ? 0 : int(at - order_.begin()) + 1;
}

void Ladder::enrol(int64_t player) {
  if (!rankOf(player)) order_.Add(player);
}

void Ladder::draw(int64_t player, Order& enemies, std::mt19937& random) const {
  constexpr int kLeastReach = 6;
  const Order shown = enemies;
  const int own = rankOf(player);
  const bool isAmongLast = own > order_.size() * 9 / 10;
  std::vector<int> ranks;
  for (double part : {0.55, 0.75, 0.9, 0.97}) {
    // Among the last a few places are much strength: a newcomer can beat only who stands next to him.
    const bool isNext = isAmongLast && part > 0.95;
    // Rather somebody new, rather somebody above. The first one is above whenever anybody is.
    std::vector<int> best;
    int bestWorth = -1, middle = isNext ? own - 1 : std::max(1, int(own * part) + 2),
        reach = std::max(kLeastReach, own / 15);
    for (int rank = std::max(1, middle - reach); rank <= std::min(order_.size(), middle + reach); ++rank) {
      if (rank == own || contains(ranks, rank)) continue;
      bool above = rank < own, fresh = !contains(shown, order_[rank - 1]);
      int worth = ranks.empty() ? 2 * above + fresh : 2 * fresh + above;
      if (worth > bestWorth) best.clear(), bestWorth = worth;
      if (worth == bestWorth) best.push_back(rank);
    }
    if (best.empty()) continue;
    // The first ones stand exactly there.
    auto closer = [middle](int a, int b) { return std::abs(a - middle) < std::abs(b - middle); };
    ranks.push_back(shown.empty() || isNext ? *std::min_element(best.begin(), best.end(), closer)
                                            : best[random() % best.size()]);
  }
  std::sort(ranks.begin(), ranks.end());
  enemies.Clear();
  for (int rank : ranks) enemies.Add(order_[rank - 1]);
}

bool Ladder::isThere(const Order& enemies, int64_t enemy, int rank) const {
  return contains(enemies, enemy) && rankOf(enemy) == rank;
}

int Ladder::climb(int64_t winner, int64_t loser) {
  int own = rankOf(winner), other = rankOf(loser);
  if (!own || !other || own < other) return 0;
  std::swap(order_[own - 1], order_[other - 1]);
  return own - other;
}

int64_t arenaPrice(GameServer& server, const std::string& constant, int64_t count) {
  return getCostNum(server.text(constant), count);
}

}  // namespace zaro::server
