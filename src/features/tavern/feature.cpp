/*
 * Registers the tavern's screen, session state and route; the route asks the server first and
 * opens the screen only in the answer's callback.
 */
#include "features/tavern/tavern_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/tavern_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

void registerTavern(FeatureRegistry& it) {
  it.screen<TavernUI>(UI_TAVERN_UI);
  it.session(g_tavern);
  it.route(FunctionType::GET_HERO_CARD_TYPE,
           [](const OpenArgs&) { g_tavern->ask([] { g_systemEventManager->openUI(UI_TAVERN_UI); }); });
}

}  // namespace zaro
