// What the shops sell. The server fills the slots of a shop from its goods.
#include "pack/rules/rules.h"

namespace zaro::pack {

void makeShops(const World& world, TableRows& tables) {
  int last = 0;
  auto sell = [&](int store, int64_t item, int amount, int price, int currency, int level) {
    tables.add("merchandise_info", {{"entry", ++last},
                                    {"store", store},
                                    {"item", item},
                                    {"amount", amount},
                                    {"price", price},
                                    {"price_type", currency},
                                    {"min_level", level},
                                    {"is_sale", 0},
                                    {"sale_price", 0}});
  };
  enum { Gold = 1, Diamonds = 9 };
  // Training items, sold in the training ground.
  for (auto [item, price, level] : {std::tuple{30000, 5, 8}, {30001, 15, 20}, {30002, 50, 35}, {30003, 180, 50}})
    sell(999, item, 1, price, Diamonds, level);

  // The normal shop: scrolls, stones, and patterns of the series that the player's level can use.
  sell(1, 30000, 5, 8000, Gold, 1);
  sell(1, 30000, 5, 20, Diamonds, 1);
  sell(1, 30001, 2, 18000, Gold, 15);
  sell(1, 1300, 10, 150, Diamonds, 10);
  sell(1, 40001, 5, 6000, Gold, 30);
  sell(1, 40002, 3, 12000, Gold, 35);
  for (size_t step = 0; step < world.steps.size(); ++step)
    for (auto& kind : world.equipment) {
      int quality = kQualities[step], number = int(kind.integer("kind")),
          level = int(world.steps[step].integer("level"));
      if ((number + int(step)) % 3) continue;
      if (quality < 20) {
        sell(1, equipmentEntry(number, quality), 1, 600 + 300 * level, Gold, level);
      } else {
        sell(1, patternEntry(number, quality), 6, 4500 + 900 * level, Gold, level);
        sell(2, patternEntry(number, quality), 5, 20 + level, Diamonds, level);
      }
    }

  // Stones of heroes by the star that they begin with: the arenas have common ones, the merchants rare ones.
  for (auto& hero : world.heroes) {
    int64_t entry = hero.integer("entry"), star = hero.integer("star");
    if (star <= 2) sell(3, entry, star == 1 ? 5 : 2, star == 1 ? 200 : 160, 51, 10);
    if (star == 2) {
      sell(6, entry, 3, 220, 54, 40);
      sell(9, entry, 3, 200, 59, 15);
      sell(2, entry, 3, 90, Diamonds, 25);
    }
    if (star == 3) {
      sell(10, entry, 2, 400, 55, 35);
      sell(2, entry, 2, 70, Diamonds, 25);
      sell(7, entry, 5, 250, Diamonds, 30);
    }
  }
  // Every angel's soul has its place in the angel trial's shop.
  for (auto& angel : world.angels)
    sell(4, angel.integer("entry"), 1, 60 * int(angel.integer("quality")), 52, angel.integer("quality") < 4 ? 20 : 35);

  for (int store : {3, 4, 6, 9, 10}) {
    int currency = store == 3 ? 51 : store == 4 ? 52 : store == 6 ? 54 : store == 9 ? 59 : 55;
    sell(store, 30001, 3, 90, currency, 10);
    sell(store, 1300, 10, 80, currency, 10);
    sell(store, 40002, 5, 120, currency, 30);
    sell(store, 30002, 1, 140, currency, 30);
    sell(store, 1400, 10, 150, currency, 32);
  }
  for (int item : {1401, 40003, 30002}) sell(5, item, 1, 100, 53, 1);
  for (auto& set : world.artifacts)
    for (auto& place : world.artifactPlaces) {
      int64_t quality = set.integer("quality");
      sell(11, pieceEntry(set, place), 3, int(60 * quality * quality), 61, 32 + 6 * int(quality));
    }
  sell(11, 1400, 20, 100, 61, 32);
  sell(11, 1401, 5, 200, 61, 32);
  sell(11, 1402, 1, 250, 61, 45);
}

}  // namespace zaro::pack
