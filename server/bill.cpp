/*
 * Gathers gold and items as a price and takes them from the player in pay. piece and combine call
 * each other to build an item from others, and raiseSpell adds up several levels before it pays.
 */
#include "server/bill.h"

#include "server/game_server.h"
#include "server/rules/status.h"

namespace zaro::server {

bool Bill::piece(int entry, int depth) {
  // Billed pieces are spoken for: with 3 in the bag and 3 on the bill, a fourth has to be
  // combined.
  if (player_.amount(ITEM_TYPE, entry) > items_[entry]) {
    ++items_[entry];
    return true;
  }
  return combine(entry, depth);
}

bool Bill::combine(int entry, int depth) {
  constexpr int kDeepest = 8;  // a recipe that needs itself never ends
  Row recipe = server_.row("item_composite", "item_id", entry);
  if (!recipe || depth > kDeepest) return false;
  gold_ += recipe.integer("cost");
  for (std::string i : {"0", "1", "2", "3"}) {
    for (int64_t n = recipe.integer("item" + i) ? recipe.integer("amount" + i) : 0; n > 0; --n)
      if (!piece(int(recipe.integer("item" + i)), depth + 1)) return false;
  }
  return true;
}

int Bill::raiseSpell(int32_t& spell, int target, int64_t cap, Priced priced) {
  int reached = spell;
  int64_t price = 0;
  do {
    Row row = server_.row("spell_info", "entry", reached);
    if (!row || !row.integer("next")) return status::kAtTop;
    if (row.integer("level") >= cap) return status::kLevelTooLow;
    reached = int(row.integer("next"));
    // From row 1 to row 2, Next takes the price in row 1 and Reaching the one in row 2.
    price += (priced == Priced::Next ? row : server_.row("spell_info", "entry", reached)).integer("upgrade_cost");
  } while (target && reached != target);
  gold(price);
  if (int refused = pay()) return refused;
  spell = reached;
  return 0;
}

int Bill::pay() {
  // Items are checked before gold is taken, so a lack of them costs nothing.
  for (auto& [entry, amount] : items_)
    if (player_.amount(ITEM_TYPE, entry) < amount) return status::kNoItems;
  if (int refused = player_.pay(COST_COIN_TYPE, gold_)) return refused;
  for (auto& [entry, amount] : items_) player_.payItem(entry, amount);
  return 0;
}

}  // namespace zaro::server
