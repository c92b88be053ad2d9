/*
 * Registers the two hero screens under their ids and routes two function types to the hero screen.
 */
#include "features/heroes/role_list_ui.h"
#include "features/heroes/role_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/role_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

void registerHeroes(FeatureRegistry& it) {
  it.screen<RoleUI>(UI_ROLE);
  it.screen<RoleListUI>(ROLE_LIST);
  it.route(FunctionType::HERO_TYPE, UI_ROLE);
  it.route(HERO_SKILL_TYPE, [](const OpenArgs& data) {
    auto open = data.getOr<RoleOpen>();
    // The caller's RoleOpen is kept, only its tab is replaced.
    open.tab = 2;
    g_systemEventManager->openUI(UI_ROLE, open);
  });
}

}  // namespace zaro
