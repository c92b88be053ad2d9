/*
 * Finds rows in lists, reads rank rules and packed flags, and supplies random numbers and orders.
 * Both random helpers draw from one shared generator, so each call moves on the sequence for the
 * other.
 */
#include "services/lists.h"

#include <algorithm>
#include <numeric>

#include "base/text.h"

namespace zaro {

std::unordered_map<std::string, Row> getEntryTable(const RowList& rows, std::string_view column) {
  std::unordered_map<std::string, Row> byEntry;
  for (auto& row : rows) byEntry[row.text(column)] = row;
  return byEntry;
}

Row getTableByConOne(const RowList& rows, std::string_view column, std::string_view value) {
  auto found = std::find_if(rows.begin(), rows.end(), [&](const Row& row) { return row.text(column) == value; });
  return found == rows.end() ? Row() : *found;
}

// Segments must ascend, as each covers the ranks after the one before it. With "1:1|2,10:1,100:2"
// rank 5 fails the first, lies above 1 and up to 10 in the second, and gets "1"; rank 101 gets
// nothing.
std::vector<std::string> getHideNum(std::string_view rule, int64_t rank) {
  if (rank < 1) return {};
  // Negative means that no segment has been passed yet.
  int64_t before = -1;
  for (auto& segment : split(rule, ",")) {
    auto parts = split(segment, ":");
    int64_t upTo = toInt(parts[0]);
    // The first segment is for its rank alone.
    if (before < 0 ? rank == upTo : rank > before && rank <= upTo)
      return parts.size() > 1 ? split(parts[1], "|") : std::vector<std::string>();
    before = upTo;
  }
  return {};
}

std::minstd_rand& decorativeRandom() {
  // Seeded once, at the first call.
  static std::minstd_rand random(std::random_device{}());
  return random;
}

// Both ends can come up; `least` must not exceed `most`.
int randomBetween(int least, int most) { return std::uniform_int_distribution(least, most)(decorativeRandom()); }

std::vector<int> randomTable(int count) {
  // A negative count would turn into a huge size, so it becomes 0 and gives an empty list.
  std::vector<int> order(size_t(std::max(count, 0)));
  std::iota(order.begin(), order.end(), 0);
  std::shuffle(order.begin(), order.end(), decorativeRandom());
  return order;
}

std::vector<bool> strToFlags(std::string_view bytes, size_t count) {
  std::vector<bool> flags(count);
  // A first byte of 5 sets flags 0 and 2. Flags beyond the end of the bytes stay false.
  for (size_t i = 0; i < count && i / 8 < bytes.size(); ++i) flags[i] = bytes[i / 8] >> (i % 8) & 1;
  return flags;
}

}  // namespace zaro
