/*
 * Decides which of the player's tasks are shown, in what order and with which words, and what a
 * tap on an unfinished one opens. getTaskRows is the base for both the lists and the counts of
 * finished rows, so these agree on how tasks are grouped. The rest are small questions about a
 * single task, answered from its table row and the player's data.
 */
#include "features/tasks/task_rules.h"

#include <algorithm>
#include <set>

#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/level_open.h"
#include "shell/open/role_open.h"
#include "shell/stage_row.h"
#include "shell/system_event_manager.h"
#include "tables/nobility.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"

namespace zaro {

constexpr int kMonthCardTask = 10750;

static int64_t kindOf(const ClientEvent& task) { return task.vo.integer("kind"); }

// Tasks of the VIP kind stay off the list until the player has at least level 1.
static bool isListed(const ClientEvent& task) {
  return task.vo.integer("valid") == 1 && (kindOf(task) != TaskKind::VipLevel || g_roleData->player.vip >= 1);
}

// Filters, sorts, then folds each group into one row. The order matters: folding keeps the first
// of a group, and the sort decides which one that is.
std::vector<ClientEvent> getTaskRows(TaskCatalog catalog, const TaskFilter& filter) {
  std::vector<ClientEvent> rows;
  // Works on copies, which can be moved into the result without emptying the player's own list.
  for (ClientEvent task : g_roleData->events) {
    if (!task.vo || task.vo.integer("catalog") != catalog || (!filter.hidden && !isListed(task))) continue;
    task.checkShow();
    rows.push_back(std::move(task));
  }
  std::stable_sort(rows.begin(), rows.end(), [](auto& a, auto& b) {
    // false sorts before true, so !done puts finished tasks first; the entry settles ties.
    return std::tuple(!a.done, a.vo.integer("sort"), a.entry) < std::tuple(!b.done, b.vo.integer("sort"), b.entry);
  });
  const char* column = filter.group == TaskGroup::Sort ? "sort" : "kind";
  std::set<int64_t> seen;
  // insert reports false for a value seen before, and that row goes. If entries 100 and 101 share
  // a value and only 101 is finished, 101 stays.
  std::erase_if(rows, [&](auto& task) { return !seen.insert(task.vo.integer(column)).second; });
  return rows;
}

// Counts rows and not tasks: two finished tasks of one group count once. Hidden tasks are
// included.
int getReadyNum(TaskCatalog catalog, TaskGroup group) {
  auto rows = getTaskRows(catalog, {.group = group, .hidden = true});
  return int(std::count_if(rows.begin(), rows.end(), [](auto& task) { return task.done; }));
}

// An empty result means that no progress is drawn. By default an unfinished task reads like 3/10,
// with the goal taken from arg0.
std::string getTaskProgress(const ClientEvent& task) {
  switch (kindOf(task)) {
    case TaskKind::Timed: return getTxt(task.done ? "f00002" : "c00073");
    case TaskKind::VipLevel: return getTxt(task.done ? "c00074" : "c00075");
    case TaskKind::InGuild: return task.done ? "" : getTxt("l00002");
    case TaskKind::HeroQuality: return task.done ? getTxt("c00074") : "0/1";  // its numbers are those of the table
    default: return task.done ? getTxt("c00074") : toText(task.cur_progress) + "/" + task.vo.text("arg0");
  }
}

std::string getTaskDesc(const ClientEvent& task) {
  if (task.entry != kMonthCardTask || g_roleData->player.vvip1 == 0) return task.vo.text("desc");
  return getTxt("c00245") + toText(g_roleData->getMoonCardLeftDay()) + getTxt("c00246") + "）";
}

std::string getTaskBonus(const ClientEvent& task) {
  if (task.entry != kNoonMeal && task.entry != kEveningMeal) return "";
  auto& player = g_roleData->player;
  double more =
      nobleAmount(g_dataManager->getWholeTable("nobility_level_info"), kNobleMeals, player.nobility_level, player.vip);
  return more > 0 ? getTxt("task_nobility", toText(more)) : "";
}

// A finished task can be acted on whatever its other columns say. An unfinished one needs a place
// to lead to that is not barred.
bool hasTaskAction(const ClientEvent& task) {
  if (task.done) return true;
  int where = int(task.vo.integer("where"));
  return where != 0 && kindOf(task) != TaskKind::Timed && !g_roleData->isFunctionBlack(where);
}

// A stage that is barred gives its reason as a message instead of opening.
static void openStage(int stage) {
  if (auto bar = stageBar(g_dataManager->getRow("stage_info", stage, "entry"), false)) {
    g_alertManager->popupMsg(bar->reason, C3_YELLOW);
  } else {
    g_systemEventManager->openUI(UI_LEVEL_DES, LevelDesOpen{.dstLevel = stage});
  }
}

void followTask(const ClientEvent& task) {
  int64_t kind = kindOf(task);
  int where = int(task.vo.integer("where"));
  // Stage tasks keep their stage in arg1. Those for the tower are left out here and go through
  // openUIById at the end.
  if (kind == TaskKind::EliteWon || (kind == TaskKind::StageWon && where != FunctionType::NPC_TOWER)) {
    openStage(int(task.vo.integer("arg1")));
  } else if (where == FunctionType::HERO_TYPE) {
    g_systemEventManager->openUI(ROLE_LIST);
  } else {
    g_functionType->openUIById(where);
  }
}

}  // namespace zaro
