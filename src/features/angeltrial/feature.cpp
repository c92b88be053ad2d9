#include "features/angeltrial/angel_try_line.h"
#include "features/angeltrial/angel_try_ui.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/angeltrial_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

// A trial that hasn't begun today begins.
static void openTrial(const OpenArgs& data) {
  auto& trial = g_angelTrain->state;
  auto open = [data] { g_systemEventManager->openUI(UI_ANGEL_TRY, data); };
  auto enter = [&trial, open] {
    if (trial->opened()) return open();
    FeatureRegistry::ask<proto::StartAngeltrialsRes>(
        proto::StartAngeltrialsReq(), [&trial, open](const proto::StartAngeltrialsRes&) { trial.ask(open); });
  };
  if (trial) enter();
  else trial.ask(enter);
}

void registerAngeltrial(FeatureRegistry& it) {
  it.session(g_angelTrain);
  it.screen<AngelTryUI>(UI_ANGEL_TRY);
  it.screen<AngelTryLine>(UI_ANGEL_TRY_LINE);
  it.route(FunctionType::ANGEL_TRAIN_TYPE_1, openTrial);
  it.afterFight(FightType::ANGEL_TRY, [](const FightEnd& end) {
    if (g_features->routeOf(FunctionType::TRY_PROTISE_TYPE))
      g_functionType->openUIByIdNotCheck(FunctionType::TRY_PROTISE_TYPE);
    openTrial(AngelTryOpen{.fight = end});
  });
}

}  // namespace zaro
