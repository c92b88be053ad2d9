/*
 * Filters the player's events down to the valid tasks that are done, afresh at each call, and
 * answers from that list which tab to open, how many bring experience and whether a row leads to
 * one that does.
 */
#include "shell/ready_tasks.h"

#include <algorithm>

#include "model/role_data.h"
#include "proto/asset_type.h"
#include "shell/function_type.h"
#include "tables/row_kinds.h"
#include "widgets/drop.h"

namespace zaro {

static std::vector<ClientEvent> readyTasks() {
  // While daily tasks are closed, only achievements pass.
  bool daily = g_functionType->checkIsOpend(FunctionType::USUAL_TASK_TYPE, false);
  std::vector<ClientEvent> ready;
  for (ClientEvent task : g_roleData->events) {
    task.checkShow();
    if (task.done && task.vo.integer("valid") == 1 && (daily || task.vo.integer("catalog") == TaskCatalog::Achievement))
      ready.push_back(task);
  }
  return ready;
}

static bool bringsExperience(const ClientEvent& task) {
  return std::ranges::count(DropList(int(task.vo.integer("drops"))), int(PLAYER_EXP_TYPE), &DropRecord::drop_type);
}

TaskTab readyTaskTab() {
  auto ready = readyTasks();
  auto best = std::ranges::find_if(ready, bringsExperience);
  // Without experience the first ready task decides. In an empty list begin() is end(), which the
  // next line catches.
  if (best == ready.end()) best = ready.begin();
  if (best == ready.end()) return TaskTab::None;
  return best->vo.integer("catalog") == TaskCatalog::Achievement ? TaskTab::Achievements : TaskTab::Daily;
}

int readyTasksWithExperience() { return int(std::ranges::count_if(readyTasks(), bringsExperience)); }

// Compares catalog and sort, so another ready task of the same sort counts too, not just firstRow
// itself.
bool leadsToExperience(const ClientEvent& firstRow) {
  return std::ranges::any_of(readyTasks(), [&](auto& task) {
    auto same = [&](const char* column) { return task.vo.integer(column) == firstRow.vo.integer(column); };
    return same("catalog") && same("sort") && bringsExperience(task);
  });
}

}  // namespace zaro
