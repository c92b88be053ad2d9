#include "features/angeltrial/angel_try_line.h"
#include "features/angeltrial/angel_try_ui.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"

namespace zaro {

// The state is asked for once; a trial that hasn't begun today begins.
static void openTrial(const OpenArgs& data) {
  if (g_angelTrain->known) return g_systemEventManager->openUI(UI_ANGEL_TRY, data);
  auto open = [data](const proto::QueryAngeltrialsDataRes& state) {
    g_angelTrain->begin(state);
    g_systemEventManager->openUI(UI_ANGEL_TRY, data);
  };
  auto begun = [open](const proto::StartAngeltrialsRes& started) {
    proto::QueryAngeltrialsDataRes fresh;
    fresh.set_crashlevel(started.crashlevel());
    open(fresh);
  };
  auto known = [open, begun](const proto::QueryAngeltrialsDataRes& state) {
    if (state.opened()) return open(state);
    FeatureRegistry::ask<proto::StartAngeltrialsRes>(proto::StartAngeltrialsReq(), begun);
  };
  FeatureRegistry::ask<proto::QueryAngeltrialsDataRes>(proto::QueryAngeltrialsDataReq(), known);
}

void registerAngeltrial(FeatureRegistry& it) {
  it.session(g_angelTrain);
  it.screen<AngelTryUI>(UI_ANGEL_TRY);
  it.screen<AngelTryLine>(UI_ANGEL_TRY_LINE);
  it.route(FunctionType::ANGEL_TRAIN_TYPE_1, openTrial);
  it.afterFight(FightType::ANGEL_TRY, [](const FightEnd& end) {
    if (!end.result && !end.isCancel) g_angelTrain->known = false;  // nobody knows how the server has it
    if (g_features->routeOf(FunctionType::TRY_PROTISE_TYPE))
      g_functionType->openUIByIdNotCheck(FunctionType::TRY_PROTISE_TYPE);
    openTrial(AngelTryOpen{.fight = end});
  });
}

}  // namespace zaro
