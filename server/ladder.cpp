/*
 * Keeps a ranking as a list of player ids in which the place is the rank, and picks opponents from
 * it. The list belongs to the caller and is changed in place, so whatever is done here stays in
 * the caller's state. A player needs a rank before he can climb, which he has from the first
 * sorting or from enrolling; a fight then goes from drawing to checking the chosen enemy to
 * climbing.
 */
#include "server/ladder.h"

#include "server/lists.h"
#include "tables/price_list.h"

namespace zaro::server {

Ladder::Ladder(GameServer& server, Order& order, const std::function<int64_t(Player&)>& power) : order_(order) {
  if (!order_.empty()) return;
  std::vector<std::pair<int64_t, int64_t>> players;
  // Power is stored negated so that an ascending sort puts the strongest first: 500 and 300 become
  // -500 and -300. Equal powers are ordered by the lower id, and a power of 0 leaves the player
  // out.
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
  // The reach widens with the rank: 6 places either way down to rank 104, 20 at rank 300.
  const int own = rankOf(player), reach = std::max(kLeastReach, own / 15);
  std::vector<int> ranks;
  // Rather somebody new, rather somebody above. The first one is above whenever anybody is.
  auto add = [&](int middle, bool isNearest) {
    std::vector<int> best;
    int bestWorth = -1;
    for (int rank = std::max(1, middle - reach); rank <= std::min(order_.size(), middle + reach); ++rank) {
      // Ranks already taken are skipped, so nobody is drawn twice. On a very short ladder this may
      // leave fewer than four opponents.
      if (rank == own || contains(ranks, rank)) continue;
      bool above = rank < own, fresh = !contains(shown, order_[rank - 1]);
      // For the first pick being above outweighs being new, for the later ones it is the other way
      // round. Only ranks with the highest worth found stay in the running.
      int worth = ranks.empty() ? 2 * above + fresh : 2 * fresh + above;
      if (worth > bestWorth) {
        best.clear();
        bestWorth = worth;
      }
      if (worth == bestWorth) best.push_back(rank);
    }
    if (best.empty()) return;
    auto closer = [middle](int a, int b) { return std::abs(a - middle) < std::abs(b - middle); };
    ranks.push_back(isNearest ? *std::min_element(best.begin(), best.end(), closer) : best[random() % best.size()]);
  };
  const bool isFirstDraw = shown.empty();  // takes who is nearest to each place instead of drawing
  // Rank 100 looks around 57, 77 and 92.
  for (double part : {0.55, 0.75, 0.9}) add(int(own * part) + 2, isFirstDraw);
  // In the lower half a few places are much strength: there a player can beat only who stands next to him.
  if (own > order_.size() / 2) add(own - 1, true);
  else add(int(own * 0.97) + 2, isFirstDraw);
  std::sort(ranks.begin(), ranks.end());
  enemies.Clear();
  for (int rank : ranks) enemies.Add(order_[rank - 1]);
}

bool Ladder::isThere(const Order& enemies, int64_t enemy, int rank) const {
  // Both are checked because other fights may have moved the enemy since the draw.
  return contains(enemies, enemy) && rankOf(enemy) == rank;
}

int Ladder::climb(int64_t winner, int64_t loser) {
  int own = rankOf(winner), other = rankOf(loser);
  // Nothing moves when either has no rank or the winner already stands higher.
  if (!own || !other || own < other) return 0;
  // Only these two change places: 40 beating 25 wins 15 places, and the ranks between stay as they
  // are.
  std::swap(order_[own - 1], order_[other - 1]);
  return own - other;
}

int64_t arenaPrice(GameServer& server, const std::string& constant, int64_t count) {
  return getCostNum(server.text(constant), count);
}

}  // namespace zaro::server
