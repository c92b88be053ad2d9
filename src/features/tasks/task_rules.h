// What the task screens show of the player's tasks, and where a task leads.
#pragma once
#include <string>
#include <vector>

#include "model/records.h"
#include "tables/row_kinds.h"

namespace zaro {

// Tasks with the same value in this column take one row, which shows the first of them: what can be handed in leads,
// then what comes first.
enum class TaskGroup { Sort, Kind };

struct TaskFilter {
  TaskGroup group = TaskGroup::Sort;
  bool hidden = false;  // also tasks that the list leaves out
};
std::vector<ClientEvent> getTaskRows(TaskCatalog catalog, const TaskFilter& filter = {});
int getReadyNum(TaskCatalog catalog, TaskGroup group = TaskGroup::Sort);  // rows that can be handed in

std::string getTaskProgress(const ClientEvent& task);
std::string getTaskDesc(const ClientEvent& task);
std::string getTaskBonus(const ClientEvent& task);  // "+10(爵位加成)": what nobility adds to the reward
bool hasTaskAction(const ClientEvent& task);

// Opens what brings an unfinished task forward.
void followTask(const ClientEvent& task);

}  // namespace zaro
