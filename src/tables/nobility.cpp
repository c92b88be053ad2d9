#include "tables/nobility.h"

namespace zaro {

double nobleGoldRate(const Row& privilege, int64_t nobility, int64_t vip) {
  if (!privilege || nobility < kNobleGoldLevel) return 0;
  for (std::string step : {"3", "2", "1"})
    if (int64_t needed = privilege.integer("vip" + step); needed > 0 && needed <= vip) return privilege.number("arg" + step);
  return privilege.number("arg0");
}

}  // namespace zaro
