#include "pack/table_rows.h"

#include <stdexcept>

namespace zaro::pack {

static const std::map<std::string, int, std::less<>> kRewardKinds = {
    {"gold", 1},   {"energy", 2},     {"diamond", 9}, {"exp", 11},    {"hero_exp", 12}, {"angel_exp", 13},
    {"item", 20},  {"hero", 30},      {"angel", 40},  {"arena", 51},  {"trial", 52},    {"ban", 53},
    {"cross", 54}, {"top_arena", 55}, {"guild", 59},  {"island", 60}, {"smelt", 61}};

std::string TableRows::variable(const std::string& key) const {
  for (auto& row : tables_.at("variables"))
    if (row.at(0).value == key) return row.at(1).value;
  throw std::runtime_error("no variable " + key);
}

int TableRows::reward(const std::string& words) {
  auto [at, fresh] = rewards_.try_emplace(words, lastDrop_ + 1);
  if (fresh) addReward(++lastDrop_, words);
  return at->second;
}

void TableRows::addReward(int drop, const std::string& words) {
  int certain = 0;  // what is certain shares one group
  for (auto& piece : split(words, ";")) {
    auto parts = split(trim(piece), " ");
    auto kind = kRewardKinds.find(parts[0]);
    std::string chance;
    if (parts.back()[0] == '?') {
      chance = parts.back().substr(1);
      parts.pop_back();
    }
    bool thing = kind != kRewardKinds.end() && (kind->second == 20 || kind->second == 30 || kind->second == 40);
    if (kind == kRewardKinds.end() || parts.size() < 2 || parts.size() > (thing ? 3u : 2u))
      throw std::runtime_error("not a reward: " + piece + " in " + words);
    int group = chance.empty() && certain ? certain : ++lastGroup_;
    if (group != certain)
      add("drop_group", {{"drop_id", drop}, {"drop_group_id", group}, {"chance", chance.empty() ? "1" : chance}});
    if (chance.empty()) certain = group;
    add("drop_base", {{"drop_group_id", group},
                      {"drop_type", kind->second},
                      {"item_id", thing ? parts[1] : "0"},
                      {"amount", thing ? (parts.size() > 2 ? parts[2] : "1") : parts[1]}});
  }
}

}  // namespace zaro::pack
