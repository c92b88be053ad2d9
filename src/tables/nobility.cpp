#include "tables/nobility.h"

namespace zaro {

double nobleGoldRate(const Row& privilege, int64_t nobility, int64_t vip) {
  if (!privilege || nobility < kNobleGoldLevel) return 0;
  for (std::string step : {"3", "2", "1"})
    if (int64_t needed = privilege.integer("vip" + step); needed > 0 && needed <= vip) return privilege.number("arg" + step);
  return privilege.number("arg0");
}

NoblePrivilege noblePrivilege(const RowList& titles, int effect, int64_t title, int64_t vip) {
  for (auto& row : titles) {
    if (row.integer("effect_type") != effect) continue;
    if (row.integer("level") > title) return {};
    int64_t times = 0;
    for (std::string step : {"0", "1", "2"})
      if (vip >= row.integer("vip" + step)) times = row.integer("arg" + step);
    return {times, row.number("effect_value")};
  }
  return {};
}

}  // namespace zaro
