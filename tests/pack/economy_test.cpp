// Whatever a player buys, exchanges, draws, makes, opens, sells, smelts, sweeps or feasts on, it never brings back more
// than it cost, on no way through the tables.
#include <gtest/gtest.h>

#include <algorithm>

#include "proto/asset_type.h"
#include "tables/price_list.h"
#include "tables/row_kinds.h"
#include "tables/smelting.h"
#include "tables/sql_manager.h"
#include "tables/store.h"
#include "tables/store_types.h"

namespace zaro::pack {
namespace {

using Thing = std::pair<int64_t, int64_t>;  // its kind, and the entry of an item
using Amounts = std::map<Thing, double>;

// Money and experience have 0 as their entry, so a drop only meets them if its item_id is 0 too.
constexpr Thing kGold{COST_COIN_TYPE, 0}, kDiamonds{COST_CASH_TYPE, 0}, kEnergy{COST_SPRITE_TYPE, 0},
    kExperience{PLAYER_EXP_TYPE, 0}, kSmelting{COST_ATRIFACT_TYPE, 0};
constexpr Thing item(int64_t entry) { return {ITEM_TYPE, entry}; }
constexpr Thing kTicket = item(kSweepTicket), kScroll = item(30000), kPotion = item(kArtifactPotion);

// What one thing becomes, on average. What else it takes stands in `brings` below zero.
struct Trade {
  std::string what;
  Thing of;
  // How much of `of` one trade takes; best() divides by it, so it must be above zero. Making one
  // 203 from two 301 and 50 gold is a trade of 301, amount 2, that brings 203: 1 and gold: -50.
  double amount;
  Amounts brings;
};

// All that the tables let a player do with what he has.
class Trades {
 public:
  // Reads the tables, then turns what they offer into trades in all_, which best() searches. The
  // maps of drops and items must be filled before the last four calls, as these look up names and
  // chances in them.
  Trades() {
    if (!tables_.openDB("res/data/split")) throw std::runtime_error("run build/zaro-pack");
    for (auto& row : table("drop_group")) groups_[row.integer("drop_id")].push_back(row);
    for (auto& row : table("drop_base")) drops_[row.integer("drop_group_id")].push_back(row);
    for (auto& row : table("item_info")) items_[row.integer("entry")] = row;
    useItems();
    shop();
    draw();
    fight();
  }

  // How much comes of one thing on the best way that leads back to it, and that way.
  std::pair<double, std::string> best(Thing thing) const {
    // `worth` holds how much of the start one unit of a thing can be turned into, found backwards
    // from the start, whose own worth stays 1. If an item sells for 30 gold, step one notes 30 for
    // it; if 100 gold buy four, step two finds 4 * 30 / 100 = 1.2, a gain. Ways of up to eight
    // trades are seen.
    constexpr int kSteps = 8;
    std::map<Thing, std::pair<double, std::string>> worth{{thing, {1, ""}}};
    std::pair<double, std::string> back;
    auto comesOf = [&](const Trade& trade) {
      double sum = 0, most = 0;
      std::string next;
      for (auto& [other, amount] : trade.brings) {
        auto at = worth.find(other);
        // What has no known way back counts as nothing, whether it is gained or paid. The text
        // follows only the largest share, though the sum has them all.
        if (at == worth.end()) continue;
        sum += amount * at->second.first;
        if (amount * at->second.first > most) {
          most = amount * at->second.first;
          next = at->second.second;
        }
      }
      return std::pair(sum / trade.amount, trade.what + (next.empty() ? "" : ", then " + next));
    };
    for (int step = 0; step < kSteps; ++step) {
      // Results are read from the last step and written to a copy, so a way grows by one trade a
      // step whatever the order of all_.
      auto known = worth;
      for (auto& trade : all_) {
        auto result = comesOf(trade);
        // A trade of the start itself closes the circle and goes to `back`. A thing not yet known
        // gets 0 here, so only a positive result replaces it.
        auto& best = trade.of == thing ? back : known[trade.of];
        if (result.first > best.first) best = result;
      }
      worth = std::move(known);
    }
    return back;
  }

  RowList table(const char* name) const {
    RowList rows;
    tables_.getTable(name, rows);
    return rows;
  }
  const Row& itemRow(int64_t entry) { return items_[entry]; }

 private:
  std::string text(const char* key) const {
    RowList rows;
    tables_.getRecords("variables", "key", key, rows);
    // at() throws for a missing key, so a renamed variable stops the test instead of counting as
    // 0.
    return rows.at(0).text("value");
  }
  double variable(const char* key) const { return std::stod(text(key)); }

  void add(std::string what, Thing of, double amount, Amounts brings) {
    all_.push_back({std::move(what), of, amount, std::move(brings)});
  }
  // The average haul: each row counts with its group's chance, so 4 pieces at 0.25 add 1. An
  // unknown drop brings nothing.
  Amounts dropped(int64_t drop) const {
    Amounts all;
    if (auto groups = groups_.find(drop); groups != groups_.end()) {
      for (auto& group : groups->second) {
        if (auto rows = drops_.find(group.integer("drop_group_id")); rows != drops_.end()) {
          for (auto& row : rows->second)
            all[{row.integer("drop_type"), row.integer("item_id")}] += group.number("chance") * row.number("amount");
        }
      }
    }
    return all;
  }

  void useItems() {
    SmeltScales scales{variable("ARTIFACT_SMELT_POINT_SCALE"), variable("ARTIFACT_SMELT_GOLD_SCALE"),
                       variable("ARTIFACT_SMELT_POTION_SCALE"), variable("ARTIFACT_EXP_GOLD_SCALE")};
    std::map<int64_t, Row> artifacts;
    for (auto& row : table("artifact_info")) artifacts[row.integer("entry")] = row;
    for (auto& [entry, row] : items_) {
      if (row.number("price") > 0) add("sell " + row.text("name"), item(entry), 1, {{kGold, row.number("price")}});
      if (row.integer("opens")) add("open " + row.text("name"), item(entry), 1, dropped(row.integer("opens")));
      if (row.integer("smelt_score") <= 0) continue;
      SmeltReturn back;
      back.add(row, artifacts.contains(entry) ? artifacts[entry] : Row(), 0, 1, scales);
      add("smelt " + row.text("name"), item(entry), 1,
          {{kSmelting, back.points}, {kGold, back.gold}, {kPotion, back.potions}});
    }
    for (auto& recipe : table("item_composite")) {
      Amounts brings{{item(recipe.integer("item_id")), 1}, {kGold, -recipe.number("cost")}};
      // The first part is what the trade is of; the others and the gold are paid on top.
      // Subtracting lets both columns name the same item.
      for (std::string i : {"1", "2"})
        if (recipe.integer("item" + i)) brings[item(recipe.integer("item" + i))] -= recipe.number("amount" + i);
      add("make " + items_[recipe.integer("item_id")].text("name"), item(recipe.integer("item0")),
          recipe.number("amount0"), std::move(brings));
    }
  }

  void shop() {
    // Goes to goodsPrice for ordinary stores; the legends merchant's prices are asked with 0 and
    // the coin offered, and no coin is traded there for itself.
    constexpr int kDiscount = 80;
    RowList coins = table("item_diamond_info");
    for (auto& goods : table("merchandise_info")) {
      int64_t entry = goods.integer("item");
      std::string what = "buy " + items_[entry].text("name") + " in store " + goods.text("store");
      Amounts brings{{item(entry), goods.number("amount")}};
      if (goods.integer("store") != STORE_TYPE_LEGENDS) {
        add(what, {goods.integer("price_type"), 0}, double(goodsPrice(goods, kDiscount)), brings);
      } else {  // the legends merchant takes soul stones
        for (auto& coin : coins) {
          if (coin.integer("entry") != entry)
            add(what, item(coin.integer("entry")), double(goodsPrice(goods, 0, &coin)), brings);
        }
      }
    }
    constexpr double kTopLevel = 80, kTwice = 1.1, kEnergyBought = 120, kEnergyPrice = 50;
    // The gold at level 80 with a factor of 1.1: a base of 1000 and 10 a level would give 1.1 *
    // (1000 + 800) = 1980.
    add("buy gold", kDiamonds, table("buy_gold_cost").at(0).number("cost"),
        {{kGold, kTwice * (variable("GOLD_BUY_BASE") + kTopLevel * variable("GOLD_BUY_LEVEL_BASE"))}});
    add("buy energy", kDiamonds, kEnergyPrice, {{kEnergy, kEnergyBought}});
    // Indexed by mode, so a mode above 2 needs its price added here.
    constexpr double kBanquetPrices[] = {0, 60, 200};
    for (auto& mode : table("guild_picnic_info")) {
      add("hold a banquet", kDiamonds, kBanquetPrices[mode.integer("mode")],
          {{kEnergy, mode.number("cooking_effect_host") + mode.number("gain_energy") * mode.number("cooking_count")},
           {item(mode.integer("treasure")), 1}});
    }
  }

  void draw() {
    constexpr int kVipPool = 3, kVipDraws = 6;
    std::map<int64_t, Amounts> pools;
    std::map<int64_t, double> weights;
    RowList rows = table("gacha_soul_drop");
    // The totals must be complete before the next loop divides by them: with weights 1 and 3, the
    // first row brings a quarter of its amount a draw.
    for (auto& row : rows) weights[row.integer("pool")] += row.number("weight");
    for (auto& row : rows) {
      pools[row.integer("pool")][{row.integer("drop_type"), row.integer("item_id")}] +=
          row.number("amount") * row.number("weight") / weights[row.integer("pool")];
    }
    auto draws = [&](int pool, int times) {
      Amounts all = pools[pool];
      for (auto& [thing, amount] : all) amount *= times;
      return all;
    };
    for (auto& row : table("gacha_info")) {
      int64_t entry = row.integer("entry"), currency = row.integer("cost_type");
      bool vip = entry == TavernDraw::Vip, ten = entry == TavernDraw::GoldTen || entry == TavernDraw::DiamondTen;
      Amounts brings = vip ? draws(kVipPool, kVipDraws) : draws(currency == COST_COIN_TYPE ? 1 : 2, ten ? 10 : 1);
      add("draw " + row.text("entry"), {currency, 0}, row.number("cost"), brings);
      // The same draw paid with an item is a trade of its own, and ten draws take ten of them.
      if (row.integer("item")) add("draw " + row.text("entry"), item(row.integer("item")), ten ? 10 : 1, brings);
    }
    add("ring the silver bell", item(1002), 1, draws(2, 1));
    add("ring the golden bell", item(1003), 1, draws(kVipPool, kVipDraws));

    std::map<int64_t, RowList> chests;
    for (auto& row : table("angeltrials_treasure_drop")) chests[row.integer("drop_group")].push_back(row);
    for (auto& [depth, chest] : chests) {
      Amounts brings;
      for (auto& row : chest) {
        // Each row of a chest is taken as equally likely, so one of four with 100 counts as 25.
        brings[{row.integer("drop_type"), row.integer("drop_entry")}] +=
            row.number("drop_amount") / double(chest.size());
      }
      add("open a chest at depth " + std::to_string(depth), kDiamonds,
          table("angeltrials_treasure_cost").at(0).number("cost"), std::move(brings));
    }
  }

  void fight() {
    constexpr double kEnergyOfALevel = 5;
    for (auto& stage : table("stage_info")) {
      Amounts brings = dropped(stage.integer("visible_drops"));
      constexpr int kElite = 100, kLastElite = 110;
      // Chapters 101 to 110. The sweep is added before the stage's gold, experience and scroll
      // join `brings`, so these count only for a fight.
      if (stage.integer("chapter") > kElite && stage.integer("chapter") <= kLastElite)
        add("sweep stage " + stage.text("entry"), kTicket, variable("CLEAN_ELITE_ITEM_NUM_EVERYTIME"), brings);
      if (stage.integer("energy") <= 0) continue;
      brings[kGold] += stage.number("gold");
      brings[kExperience] += stage.number("player_xp");
      brings[kScroll] += 1;
      add("fight in stage " + stage.text("entry"), kEnergy, stage.number("energy"), std::move(brings));
    }
    for (auto& level : table("xp_for_level")) {
      if (level.number("player_xp_for_next_level") > 0) {
        // Closes the circle of energy: fights bring experience, and a full level brings 5 energy
        // back.
        add("leave level " + level.text("lvl"), kExperience, level.number("player_xp_for_next_level"),
            {{kEnergy, kEnergyOfALevel}});
      }
    }
  }

  SqlManager tables_;
  std::map<int64_t, RowList> groups_, drops_;
  std::map<int64_t, Row> items_;
  std::vector<Trade> all_;
};

TEST(Economy, NothingComesBackAsMore) {
  Trades trades;
  // best() sees only circles through its start, so a currency or item whose circles matter has to
  // be listed here.
  std::vector<Thing> things{kGold, kDiamonds, kEnergy, kExperience, kTicket, kPotion, item(1001), item(1002)};
  for (int64_t currency : {COST_ARENA_COIN_TYPE, COST_ANGEL_TRY_COIN_TYPE, COST_KUA_ARENA_TYPE, COST_TOP_ARENA_TYPE,
                           COST_SOCIATYSHOP_TYPE, COST_ATRIFACT_TYPE})
    things.push_back({currency, 0});
  for (auto& coin : trades.table("item_diamond_info")) things.push_back(item(coin.integer("entry")));
  for (auto& thing : things) {
    auto [back, way] = trades.best(thing);
    EXPECT_LE(back, 1) << "of kind " << thing.first << " " << thing.second << ": " << way;
  }
}

// Selling what mines bring by themselves must not pay better than fighting.
TEST(Economy, AMineYieldsLessThanAGoldTrial) {
  constexpr size_t kOpensAt = 25;
  Trades trades;
  double trial = trades.table("gold_trails_gold_limit").at(kOpensAt - 1).number("gold");
  RowList ways = trades.table("sparda_efficiency"), yields = trades.table("sparda_efficiency_fix");
  ASSERT_EQ(ways.size(), yields.size());
  // The tables are matched by position, so they need the same order as well as the same size. 8
  // hours of 3 pieces at a price of 100 come to 2400, which must stay below the trial's gold.
  for (size_t i = 0; i < ways.size(); ++i) {
    double goods = yields[i].number("hours") * yields[i].number("amount");
    EXPECT_LT(goods * trades.itemRow(ways[i].integer("resource_refer")).number("price"), trial) << ways[i].text("name");
  }
}

}  // namespace
}  // namespace zaro::pack
