/*
 * Registers the two task screens by name and routes the task function to the first.
 */
#include "features/tasks/task_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/tasks_open.h"

namespace zaro {

void registerTasks(FeatureRegistry& it) {
  it.screen<TaskUI>(UI_TASK);
  it.screen<TaskUI2>("TaskUI2");
  it.route(FunctionType::TASK_TYPE, UI_TASK);
}

}  // namespace zaro
