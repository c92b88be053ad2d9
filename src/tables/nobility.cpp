/*
 * Picks a title's row by effect type and level, then one of its amounts by VIP level. Both public
 * functions take these two steps, and give zeros when no row fits.
 */
#include "tables/nobility.h"

namespace zaro {

// The title that brings the privilege, or an empty row when the player's is lower.
static Row titleWith(const RowList& titles, int effect, int64_t title) {
  for (auto& row : titles)
    if (row.integer("effect_type") == effect && row.integer("level") <= title) return row;
  return {};
}

static double amountOf(const Row& title, int64_t vip) {
  // The highest step that is reached wins, and a threshold of 0 is skipped: with vip1 2, vip2 5
  // and vip3 0, VIP 4 gets arg1.
  for (std::string step : {"3", "2", "1"})
    if (int64_t needed = title.integer("vip" + step); needed > 0 && needed <= vip) return title.number("arg" + step);
  return title.number("arg0");
}

double nobleAmount(const RowList& titles, int effect, int64_t title, int64_t vip) {
  Row row = titleWith(titles, effect, title);
  return row ? amountOf(row, vip) : 0;
}

NoblePrivilege noblePrivilege(const RowList& titles, int effect, int64_t title, int64_t vip) {
  Row row = titleWith(titles, effect, title);
  if (!row) return {};
  return {int64_t(amountOf(row, vip)), row.number("effect_value")};
}

}  // namespace zaro
