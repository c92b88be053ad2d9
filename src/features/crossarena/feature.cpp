#include "features/crossarena/kf_arena_ui.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"

namespace zaro {

static void openCrossArena(std::shared_ptr<FightExtra> before = {}) {
  FeatureRegistry::ask<proto::BattlefieldQueryRes>(
      proto::BattlefieldQueryReq(), [before](const proto::BattlefieldQueryRes& reply) {
        g_systemEventManager->openUI(UI_KFArena, KFArenaOpen{.state = reply, .before = before});
      });
}

void registerCrossarena(FeatureRegistry& it) {
  it.screen<KFArenaUI>(UI_KFArena);
  it.screen<KFLine>(UI_KF_LINE);
  it.route(FunctionType::KUA_SERVER_ARENA, [](const OpenArgs&) { openCrossArena(); });
  it.afterFight(FightType::KF_ARENA, [](const FightEnd& end) {
    bool won = end.win && !end.isCancel && !end.fight->isReporter;
    openCrossArena(won ? end.fight->extra : nullptr);
  });
}

}  // namespace zaro
