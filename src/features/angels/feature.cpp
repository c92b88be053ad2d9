/*
 * Registers the gallery and the angel's own screen, and the two functions that lead to them.
 */
#include "features/angels/angel_main_ui.h"
#include "features/angels/angel_ui.h"
#include "model/role_data.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/angels_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

void registerAngels(FeatureRegistry& it) {
  it.screen<AngelUI>(UI_ANGEL);
  it.screen<AngelMainUI>(UI_Angel_Main);
  it.route(FunctionType::ANGEL_TYPE, UI_ANGEL);
  // Decided at each opening, not at registration, so the first summoning changes where this leads.
  it.route(ANGEL_GLORY_TYPE, [](const OpenArgs&) {
    bool any = g_roleData->angelManager.getFirstCalledAngel() != 0;  // else there is one to summon first
    g_systemEventManager->openUI(any ? UI_Angel_Main : UI_ANGEL);
  });
}

}  // namespace zaro
