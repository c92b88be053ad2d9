// What something costs in gold and items: all of it is taken, or nothing.
#pragma once
#include <map>

#include "server/player.h"

namespace zaro::server {

class Bill {
 public:
  Bill(GameServer& server, Player& player) : server_(server), player_(player) {}

  void gold(int64_t amount) { gold_ += amount; }
  void item(int entry, int64_t amount) { items_[entry] += amount; }
  // One piece of an item: from the bag, or combined from what is there. False when it can't be had.
  bool piece(int entry, int depth = 0);
  bool combine(int entry, int depth = 0);
  enum class Priced { Reaching, Next };
  // Raises a spell to the next level, or as far as `target`, but not above `cap`. Gives a status. A hero's spell row
  // names the price of reaching it, an angel's the price of the next one.
  int raiseSpell(int32_t& spell, int target, int64_t cap, Priced priced);

  int pay();  // 0, or the status of the refusal

 private:
  GameServer& server_;
  Player& player_;
  int64_t gold_ = 0;
  std::map<int, int64_t> items_;
};

}  // namespace zaro::server
