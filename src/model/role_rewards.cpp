// What waits for the player: tasks, login days, purchases, rewards for damage.
#include <algorithm>
#include <tuple>

#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/function_ids.h"
#include "services/server_time.h"
#include "tables/nobility.h"
#include "tables/row_kinds.h"

namespace zaro {

// --- tasks

ClientEvent* RoleData::getTaskData(int entry) {
  for (auto& event : events)
    if (event.entry == entry) return &event;
  return nullptr;
}

void RoleData::sortEventHdr() {
  // Negating done puts the higher value first: a task with done 1 and sort 9 compares as -1 and
  // stands before one with done 0 and sort 2. Equal done falls back to sort, then to entry.
  std::stable_sort(events.begin(), events.end(), [](auto& a, auto& b) {
    return std::tuple(-a.done, a.sort, a.entry) < std::tuple(-b.done, b.sort, b.entry);
  });
}

bool RoleData::isHasTaskOK() const {
  bool daily = player.level >= FunctionIds::getOpenLevel(FunctionIds::USUAL_TASK_TYPE);
  // Each event is taken by value, so whatever checkShow() changes stays in the copy. Below the
  // open level of the usual tasks only achievements count.
  return std::any_of(events.begin(), events.end(), [&](ClientEvent event) {
    event.checkShow();  // a meal waits at its hours only
    return event.done == 1 && (daily || (event.vo && event.vo.integer("catalog") == TaskCatalog::Achievement));
  });
}

// --- seven days

bool RoleData::isShowSeven() const {
  for (int day = 1; day <= 7; ++day)
    if (!isSevenTaken(day)) return true;
  return false;
}

bool RoleData::hasSevenAward() const {
  for (int day = 1; day <= 7; ++day)
    if (isSevenReached(day) && !isSevenTaken(day)) return true;
  return false;
}

int RoleData::getToday() const {
  int today = 1;
  // Later days overwrite earlier ones, so the highest reached day wins; with none reached it stays
  // 1.
  for (int day = 1; day <= 7; ++day)
    if (isSevenReached(day)) today = day;
  return today;
}

int RoleData::getFirstGettable() const {
  constexpr int kLastShown = 5;  // the screen shows three days from here on
  // The result is where the screen starts, not always the day itself: if day 7 is the first to
  // take, 5 is returned.
  for (int day = 1; day <= 7; ++day)
    if (isSevenReached(day) && !isSevenTaken(day)) return std::min(day, kLastShown);
  // Nothing is left to take here. With login_award set the day after today is shown: days 1 to 3
  // reached and taken give 4. Otherwise the result is 0.
  return player.login_award ? std::min(getToday() + 1, kLastShown) : 0;
}

std::vector<std::string> RoleData::getSevenDropTable() {
  return split(g_dataManager->getVariables("LOGIN_AWARD"), "|");
}

// --- purchases and privileges

int RoleData::getProductBuyTimes(int product) const {
  constexpr int counted[] = {100000, 101000, 101100, 101200, 101300, 101400, 101500};
  // A product outside this list gives 0, even if records_ holds it.
  if (std::find(std::begin(counted), std::end(counted), product) == std::end(counted)) return 0;
  return int(std::count(records_.begin(), records_.end(), product));
}

RoleData::FirstReward RoleData::getFirstRewardStatus() const {
  if (!player.paid_user) return FirstReward::NeverPaid;
  return first_reward_got ? FirstReward::Got : FirstReward::Waiting;
}

int RoleData::getMoonCardLeftDay() const {
  constexpr int64_t day = 86400, apart = 60;  // so far the two clocks may differ: a new card has 30 days, not 31
  int64_t left = player.vvip1 - g_timeManager->getTime();
  // Part of a day counts as a whole one. A card with 30 days and 30 seconds left has 2592030 - 60
  // = 2591970 seconds, which rounds up to 30. With 10 seconds left the lower bound of 1 still
  // gives one day.
  return left > 0 ? int((std::max<int64_t>(left - apart, 1) + day - 1) / day) : 0;
}

double RoleData::getNiubilityCoinAddRate() const {
  return nobleAmount(g_dataManager->getWholeTable("nobility_level_info"), kNobleTrialGold, player.nobility_level,
                     player.vip);
}

int64_t RoleData::getBanneretCurDifferExp(int level) const {
  int64_t exp = 0;
  // The current level's own row counts and the target's doesn't: from 3 to 5 the rows 3 and 4 are
  // added. A target at or below the current level gives 0.
  for (auto& row : g_dataManager->getWholeTable("nobility_level_info"))
    if (int64_t at = row.integer("level"); at >= player.nobility_level && at < level) exp += row.integer("exp");
  return exp;
}

bool RoleData::isAllowApplySociaty() const { return player.guild_level_time <= g_timeManager->getTime(); }

std::string RoleData::getPrincessAvt() const { return byFestival(festivalId, "101111", "101112", "10111"); }

// --- rewards for damage

RoleData::Gettable RoleData::gettable(const DamageAward& state, const char* table) {
  RowList rows = g_dataManager->getWholeTable(table);
  std::stable_sort(rows.begin(), rows.end(),
                   [](auto& a, auto& b) { return a.integer("damage") < b.integer("damage"); });
  Gettable result;
  for (int i = 0; i < int(rows.size()); ++i) {
    // The index is the place after sorting by damage, and isGot() is asked by that same index, so
    // the order must not change between the two.
    if (state.damage < rows[size_t(i)].integer("damage") || state.isGot(i)) continue;
    if (result.count++ == 0) result.first = i;
  }
  return result;
}

}  // namespace zaro
