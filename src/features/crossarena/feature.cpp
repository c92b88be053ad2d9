/*
 * Registers the cross-server arena's session data, screens, route and return from a fight; both
 * ways in ask for the arena's data first and open the screen from the answer.
 */
#include "features/crossarena/kf_arena_ui.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/crossarena_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

KFArenaData* g_crossArena = nullptr;
HeroMarket* g_heroMarket = nullptr;

static void openCrossArena(std::shared_ptr<FightExtra> before = {}) {
  g_crossArena->ask([before] { g_systemEventManager->openUI(UI_KFArena, KFArenaOpen{.before = before}); });
}

void registerCrossarena(FeatureRegistry& it) {
  it.session(g_crossArena);
  it.session(g_heroMarket);
  it.screen<KFArenaUI>(UI_KFArena);
  it.screen<KFLine>(UI_KF_LINE);
  it.route(FunctionType::KUA_SERVER_ARENA, [](const OpenArgs&) { openCrossArena(); });
  it.afterFight(FightType::KF_ARENA, [](const FightEnd& end) {
    // Only then is the earlier medal passed on; otherwise the screen opens with a null `before`.
    bool won = end.win && !end.isCancel && !end.fight->isReporter;
    openCrossArena(won ? end.fight->extra : nullptr);
  });
}

}  // namespace zaro
