/*
 * Works out attacks left, prices and waiting time from the counts in the struct and from constants
 * looked up under the arena's name. Nothing is stored, so each call reflects the current constants
 * and clock.
 */
#include "model/attack_limits.h"

#include <algorithm>

#include "services/data_manager.h"
#include "services/server_time.h"
#include "tables/price_list.h"

namespace zaro {

std::string AttackLimits::constant(const char* name) const { return g_dataManager->getVariables(arena + "_" + name); }

int64_t AttackLimits::usual() const { return toInt(constant("ATTACK_COUNT")) + bonus; }
// With 5 usual attacks, 2 purchases of 3 each and 9 done, 5 + 6 - 9 = 2 are left.
int64_t AttackLimits::left() const {
  return std::max<int64_t>(0, usual() + bought * perPurchase() - done);  // free ones may end during the day
}
bool AttackLimits::isCooling() const { return ready > g_timeManager->getTime(); }
bool AttackLimits::mayBuy() const { return bought < toInt(constant("MAX_ATTACK_COUNT")); }
int64_t AttackLimits::perPurchase() const { return toInt(constant("BUY_ATTACK_COUNT")); }
int64_t AttackLimits::attackPrice() const { return getCostNum(constant("ATTACK_COST"), bought); }
int64_t AttackLimits::refreshPrice() const { return getCostNum(constant("REFRESH_ENEMY_COST"), refreshed); }
int64_t AttackLimits::clearPrice() const { return toInt(constant("ATTACK_CD_COST")); }

}  // namespace zaro
