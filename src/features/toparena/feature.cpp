/*
 * Registers the top arena's session data, its two screens and the ways into it. The menu route and
 * the return from a fight both go through openTopArena(), which opens the screen only once the
 * arena data has been asked for.
 */
#include "features/toparena/high_arena_line.h"
#include "features/toparena/high_arena_ui.h"
#include "features/toparena/top_arena.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/toparena_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

TopArena* g_topArena = nullptr;
TopArenaPrize* g_topArenaPrize = nullptr;

// After a watched fight the extra travels along, so the screen can return to that result; from the
// menu it is empty.
static void openTopArena(std::shared_ptr<FightExtra> watched = {}) {
  g_topArena->ask([watched] { g_systemEventManager->openUI(UI_HIGH_ARENA_UI, TopArenaOpen{.watched = watched}); });
}

void registerToparena(FeatureRegistry& it) {
  it.session(g_topArena);
  it.session(g_topArenaPrize);
  it.screen<HighArenaUI>(UI_HIGH_ARENA_UI);
  it.screen<HighArenaLine>(UI_TOP_ARENA_LINE);
  it.route(FunctionType::TOP_ARENA_TYPE, [](const OpenArgs&) { openTopArena(); });
  it.afterFight(FightType::TOP_ARENA_TYPE, [](const FightEnd& end) { openTopArena(end.fight->extra); });
}

}  // namespace zaro
