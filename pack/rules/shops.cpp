// What the shops sell. The server fills the slots of a shop from its goods.
#include "pack/rules/rules.h"
#include "proto/asset_type.h"
#include "tables/store_types.h"

namespace zaro::pack {

// Writes all goods into merchandise_info through sell, which numbers them. Prices come from
// formulas over the list or stand here as they are.
void makeShops(const World& world, TableRows& tables) {
  int last = 0;
  // Entries count up from 1 in the order of the calls, so a sale put in between shifts the numbers
  // of all that follow.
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
  enum { Gold = COST_COIN_TYPE, Diamonds = COST_CASH_TYPE };
  // Training items, sold in the training ground.
  for (auto [item, price, level] : {std::tuple{30000, 5, 8}, {30001, 15, 20}, {30002, 50, 35}, {30003, 180, 50}})
    sell(STORE_TYPE_TRAINING, item, 1, price, Diamonds, level);

  // The normal shop: scrolls, stones, and patterns of the series that the player's level can use.
  sell(STORE_TYPE_NORMAL, 30000, 5, 8000, Gold, 1);
  // The same five scrolls as above for the other currency, as a row of its own, since a row has
  // one price type.
  sell(STORE_TYPE_NORMAL, 30000, 5, 20, Diamonds, 1);
  sell(STORE_TYPE_NORMAL, 30001, 2, 18000, Gold, 15);
  sell(STORE_TYPE_NORMAL, 1300, 10, 150, Diamonds, 10);
  sell(STORE_TYPE_NORMAL, 40001, 5, 6000, Gold, 30);
  sell(STORE_TYPE_NORMAL, 40002, 3, 12000, Gold, 35);
  for (size_t step = 0; step < world.steps.size(); ++step) {
    for (auto& kind : world.equipment) {
      int quality = kQualities[step];
      int number = int(kind.integer("kind"));
      int level = int(world.steps[step].integer("level"));
      // Lets a third of the kinds through at each step, and other ones at the next: kinds 3 and 6
      // at step 0, kinds 2 and 5 at step 1.
      if ((number + int(step)) % 3) continue;
      if (quality < 20) {
        // Whole pieces, since addEquipment makes no pattern below quality 20. At level 15 the
        // price is 600 + 4500 = 5100.
        sell(STORE_TYPE_NORMAL, equipmentEntry(number, quality), 1, 600 + 300 * level, Gold, level);
      } else {
        // At level 15 six patterns cost 4500 + 13500 = 18000 gold, and the five in the random shop
        // below 35 diamonds.
        sell(STORE_TYPE_NORMAL, patternEntry(number, quality), 6, 4500 + 900 * level, Gold, level);
        sell(STORE_TYPE_RANDOM, patternEntry(number, quality), 5, 20 + level, Diamonds, level);
      }
    }
  }

  // Stones of heroes by the star that they begin with: the arenas have common ones, the merchants rare ones.
  for (auto& hero : world.heroes) {
    int64_t entry = hero.integer("entry"), star = hero.integer("star");
    // The hero's entry is also that of his stone. Star 1 gives five stones for 200, star 2 only
    // two for 160; heroes above star 3 fall through all the branches and aren't sold here.
    if (star <= 2) sell(STORE_TYPE_ARENA, entry, star == 1 ? 5 : 2, star == 1 ? 200 : 160, COST_ARENA_COIN_TYPE, 10);
    if (star == 2) {
      sell(STORE_TYPE_KARENA, entry, 3, 220, COST_KUA_ARENA_TYPE, 40);
      sell(STORE_TYPE_SOCIATY, entry, 3, 200, COST_SOCIATYSHOP_TYPE, 15);
      sell(STORE_TYPE_RANDOM, entry, 3, 90, Diamonds, 25);
    }
    if (star == 3) {
      sell(STORE_TYPE_TOPARENA, entry, 2, 400, COST_TOP_ARENA_TYPE, 35);
      sell(STORE_TYPE_RANDOM, entry, 2, 70, Diamonds, 25);
      sell(STORE_TYPE_LEGENDS, entry, 5, 250, Diamonds, 30);
    }
  }
  // Every angel's soul has its place in the angel trial's shop.
  for (auto& angel : world.angels) {
    // The price follows the quality: 180 at quality 3 from level 20, 240 at quality 4 from level
    // 35.
    sell(STORE_TYPE_TRIALS, angel.integer("entry"), 1, 60 * int(angel.integer("quality")), COST_ANGEL_TRY_COIN_TYPE,
         angel.integer("quality") < 4 ? 20 : 35);
  }

  // These shops share five goods at the same prices, each in its own currency. A shop added here
  // needs its currency beside it.
  for (auto [store, currency] : {std::pair{STORE_TYPE_ARENA, COST_ARENA_COIN_TYPE},
                                 {STORE_TYPE_TRIALS, COST_ANGEL_TRY_COIN_TYPE},
                                 {STORE_TYPE_KARENA, COST_KUA_ARENA_TYPE},
                                 {STORE_TYPE_SOCIATY, COST_SOCIATYSHOP_TYPE},
                                 {STORE_TYPE_TOPARENA, COST_TOP_ARENA_TYPE}}) {
    sell(store, 30001, 3, 90, currency, 10);
    sell(store, 1300, 10, 80, currency, 10);
    sell(store, 40002, 5, 120, currency, 30);
    sell(store, 30002, 1, 140, currency, 30);
    sell(store, 1400, 10, 150, currency, 32);
  }
  for (int item : {1401, 40003, 30002}) sell(STORE_TYPE_BAN_PICK, item, 1, 100, COST_BAN_PICK_TYPE, 1);
  for (auto& set : world.artifacts) {
    for (auto& place : world.artifactPlaces) {
      int64_t quality = set.integer("quality");
      // The price grows with the square of the quality and the level in even steps: quality 3
      // costs 540 for three pieces, from level 50.
      sell(STORE_TYPE_ARTIFACT, pieceEntry(set, place), 3, int(60 * quality * quality), COST_ATRIFACT_TYPE,
           32 + 6 * int(quality));
    }
  }
  sell(STORE_TYPE_ARTIFACT, 1400, 20, 100, COST_ATRIFACT_TYPE, 32);
  sell(STORE_TYPE_ARTIFACT, 1401, 5, 200, COST_ATRIFACT_TYPE, 32);
  sell(STORE_TYPE_ARTIFACT, 1402, 1, 250, COST_ATRIFACT_TYPE, 45);
}

}  // namespace zaro::pack
