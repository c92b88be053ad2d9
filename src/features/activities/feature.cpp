/*
 * Ties the activities window to the shell: its screen, its session data and a route that opens the
 * window only from the callback handed to ask.
 */
#include "features/activities/wonderful_activity_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/activities_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

Activities* g_activities = nullptr;

void registerActivities(FeatureRegistry& it) {
  it.screen<WonderfulActivityUI2>(UI_WONDER_ACT);
  it.session(g_activities);
  it.route(FunctionType::WONDERFUL_ACTIVITY,
           [](const OpenArgs&) { g_activities->ask([] { g_systemEventManager->openUI(UI_WONDER_ACT); }); });
}

}  // namespace zaro
