// The rows of all tables while the pack makes them, and the rewards that they name.
#pragma once
#include <concepts>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/text.h"

namespace zaro::pack {

struct Cell {
  std::string column, value;
  Cell(std::string column, std::string value) : column(std::move(column)), value(std::move(value)) {}
  Cell(std::string column, const char* value) : column(std::move(column)), value(value) {}
  Cell(std::string column, std::integral auto value) : column(std::move(column)), value(std::to_string(value)) {}
  Cell(std::string column, double value) : column(std::move(column)), value(format("%.6g", value)) {}
};
using Cells = std::vector<Cell>;

class TableRows {
 public:
  void add(const std::string& table, Cells row) { tables_[table].push_back(std::move(row)); }
  const std::vector<Cells>& of(const std::string& table) { return tables_[table]; }

  // A number or text of variables.csv.
  std::string variable(const std::string& key) const;

  // Whether this entry of a table is asked for the first time; the number, from 0, of a key among those asked in its
  // group.
  bool isNew(const std::string& table, int64_t entry) { return known_[table].insert(entry).second; }
  int numberOf(const std::string& group, const std::string& key) {
    auto& keys = numbers_[group];
    return keys.try_emplace(key, int(keys.size())).first->second;
  }

  // The drop id that gives these rewards, for example "gold 1000; item 1300 5; hero 100000". A reward may end in its
  // chance, "item 30000 2 ?0.3"; without one it is certain. The same words always give the same id.
  int reward(const std::string& words);
  // Such rewards under an id of the caller's choice.
  void addReward(int drop, const std::string& words);

 private:
  std::map<std::string, std::vector<Cells>> tables_;
  std::map<std::string, std::set<int64_t>> known_;
  std::map<std::string, std::map<std::string, int>> numbers_;
  std::map<std::string, int> rewards_;
  int lastDrop_ = 500000, lastGroup_ = 500000;
};

}  // namespace zaro::pack
