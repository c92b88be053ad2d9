/*
 * Answers questions about the rows of the tables and turns short reward texts into rows. reward
 * gives each different text a drop number and lets addReward write it once, as groups with a
 * chance in drop_group and their contents in drop_base. variable looks up a value by its key in
 * the rows already there.
 */
#include "pack/table_rows.h"

#include <stdexcept>

#include "proto/asset_type.h"

namespace zaro::pack {

// The words that a reward may begin with. Items, heroes and angels also need an id; the others are
// plain amounts.
static const std::map<std::string, int, std::less<>> kRewardKinds = {{"gold", COST_COIN_TYPE},
                                                                     {"energy", COST_SPRITE_TYPE},
                                                                     {"diamond", COST_CASH_TYPE},
                                                                     {"exp", PLAYER_EXP_TYPE},
                                                                     {"hero_exp", HERO_EXP_TYPE},
                                                                     {"angel_exp", ANGEL_EXP_TYPE},
                                                                     {"item", ITEM_TYPE},
                                                                     {"hero", HERO_TYPE},
                                                                     {"angel", ANGEL_TYPE},
                                                                     {"arena", COST_ARENA_COIN_TYPE},
                                                                     {"trial", COST_ANGEL_TRY_COIN_TYPE},
                                                                     {"ban", COST_BAN_PICK_TYPE},
                                                                     {"cross", COST_KUA_ARENA_TYPE},
                                                                     {"top_arena", COST_TOP_ARENA_TYPE},
                                                                     {"guild", COST_SOCIATYSHOP_TYPE},
                                                                     {"island", GUILD_XZ_TYPE},
                                                                     {"smelt", COST_ATRIFACT_TYPE}};

std::string TableRows::variable(const std::string& key) const {
  // The first column holds the key and the second the value; the first match wins.
  for (auto& row : tables_.at("variables"))
    if (row.at(0).value == key) return row.at(1).value;
  throw std::runtime_error("no variable " + key);
}

int TableRows::reward(const std::string& words) {
  // The next number is only proposed here and used up only if the text is new. Texts are compared
  // letter by letter, so the same reward with another spacing gets a second drop.
  auto [at, fresh] = rewards_.try_emplace(words, lastDrop_ + 1);
  if (fresh) addReward(++lastDrop_, words);
  return at->second;
}

void TableRows::addReward(int drop, const std::string& words) {
  // "gold 100; item 7 2; hero 3 ?0.5" makes two groups: one with chance 1 for the gold and two of
  // item 7, and one with chance 0.5 for a single hero 3. 0 means that there is no certain group
  // yet.
  int certain = 0;  // what is certain shares one group
  for (auto& piece : split(words, ";")) {
    auto parts = split(trim(piece), " ");
    auto kind = kRewardKinds.find(parts[0]);
    std::string chance;
    // The chance is taken off the end first, so that the count of words below is the same with and
    // without it.
    if (parts.back()[0] == '?') {
      chance = parts.back().substr(1);
      parts.pop_back();
    }
    bool thing = kind != kRewardKinds.end() &&
                 (kind->second == ITEM_TYPE || kind->second == HERO_TYPE || kind->second == ANGEL_TYPE);
    // A thing takes an id and perhaps an amount, the rest exactly one amount: "gold" alone and
    // "gold 5 6" both throw.
    if (kind == kRewardKinds.end() || parts.size() < 2 || parts.size() > (thing ? 3u : 2u))
      throw std::runtime_error("not a reward: " + piece + " in " + words);
    // Each piece with a chance gets a group of its own, so it is drawn apart from the others.
    int group = chance.empty() && certain ? certain : ++lastGroup_;
    // The row of the certain group is written only with its first piece; later ones just join it.
    if (group != certain)
      add("drop_group", {{"drop_id", drop}, {"drop_group_id", group}, {"chance", chance.empty() ? "1" : chance}});
    if (chance.empty()) certain = group;
    // A thing without an amount counts once; what is no thing has the item id 0 and its amount as
    // the second word.
    add("drop_base", {{"drop_group_id", group},
                      {"drop_type", kind->second},
                      {"item_id", thing ? parts[1] : "0"},
                      {"amount", thing ? (parts.size() > 2 ? parts[2] : "1") : parts[1]}});
  }
}

}  // namespace zaro::pack
