/*
 * Keeps the marks of each feature and tells the buttons when one changes. Alerts and the day on
 * which double rewards were seen lie in marks_, while the badges for new features lie in the
 * role's own set. The checks take several functions, so one button can stand for a group and shows
 * a mark if any of them has it.
 */
#include "features/city/button_marks.h"

#include <algorithm>

#include "model/role_data.h"
#include "proto/record.pb.h"
#include "services/data_manager.h"
#include "services/function_ids.h"
#include "services/server_time.h"

namespace zaro {

bool hasDoubleDrops(int function) {
  const RoleData& role = *g_roleData;
  switch (function) {
    case FunctionIds::COPY_TYPE:
      return inPeriod(role.record().common_double_switch()) || inPeriod(role.record().elite_double_switch());
    case FunctionIds::ANGEL_TRAIN_TYPE_1: return inPeriod(role.record().angel_double_switch());
    case FunctionIds::HERO_TRY: return inPeriod(role.record().hero_double_switch());
    default: return false;
  }
}

// The event goes out only when the value really changes, so callers may repeat themselves freely.
void GameUIData::setBtnAlertHdr(int function, bool alert) {
  if (std::exchange(marks_[function].alert, alert) != alert)
    qx_eventManager->dispatchEvent(BUTTON_MARK_CHANGED, function);
}

void GameUIData::setBtnNewHdr(int function, bool isNew) {
  auto& fresh = g_roleData->btnDataManager.newPlayAry;
  if (isNew ? fresh.insert(function).second : fresh.erase(function) > 0)
    qx_eventManager->dispatchEvent(BUTTON_MARK_CHANGED, function);
}

void GameUIData::setDoubleSeen(int function) {
  // The day's number is stored instead of a flag, so the mark lapses by itself: seen on day 100,
  // it no longer counts on day 101.
  marks_[function].doubleSeen = g_timeManager->today().number();
  qx_eventManager->dispatchEvent(BUTTON_MARK_CHANGED, function);
}

bool GameUIData::isDoubleSeen(int function) const {
  auto found = marks_.find(function);
  return found != marks_.end() && found->second.doubleSeen == g_timeManager->today().number();
}

bool GameUIData::checkIsShowAlert(std::span<const int> functions) const {
  return std::any_of(functions.begin(), functions.end(), [&](int function) {
    auto found = marks_.find(function);
    return found != marks_.end() && found->second.alert;
  });
}

bool GameUIData::checkIsShowNew(std::span<const int> functions) const {
  return std::any_of(functions.begin(), functions.end(),
                     [](int function) { return g_roleData->btnDataManager.newPlayAry.contains(function); });
}

void GameUIData::checkAndSetIsOpenNew(int level) {
  // What is open from level 1 gets no badge.
  if (level <= 1) return;
  for (auto& row : g_dataManager->getTableData("functions", level, "unlock_level"))
    setBtnNewHdr(int(row.integer("entry")), true);
}

}  // namespace zaro
