// Small things that screens do with lists: find rows, read packed lists of the tables, shuffle, go round in circles.
#pragma once
#include <cstdint>
#include <random>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "tables/price_list.h"
#include "tables/row.h"

namespace zaro {

// Rows by the text of a column; of equal ones the last counts.
std::unordered_map<std::string, Row> getEntryTable(const RowList& rows, std::string_view column = "entry");
// The first row whose column holds the value, or an empty row.
Row getTableByConOne(const RowList& rows, std::string_view column, std::string_view value);

// The values that a rule text gives a rank: "1:1|2,10:1,100:2" gives "1", "2" for the first, "1" up to the tenth place.
std::vector<std::string> getHideNum(std::string_view rule, int64_t rank);

// For everything decorative. Battles have a generator of their own.
std::minstd_rand& decorativeRandom();
int randomBetween(int least, int most);
std::vector<int> randomTable(int count);  // 0 to count - 1 in any order

// The index so many steps on in a circle of `size`, counted from 0.
constexpr int wrapIndex(int index, int steps, int size) { return ((index + steps) % size + size) % size; }

// Flags packed into bytes, the lowest bit first.
std::vector<bool> strToFlags(std::string_view bytes, size_t count = 32);

}  // namespace zaro
