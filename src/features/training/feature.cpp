/*
 * Registers training with the shell: its session cache, its screen, and the route from TRAIN_TYPE
 * to that screen.
 */
#include "features/training/train_cache.h"
#include "features/training/train_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/training_open.h"

namespace zaro {

void registerTraining(FeatureRegistry& it) {
  it.session(g_trainCache);
  it.screen<TrainUI>(UI_Train);
  it.route(FunctionType::TRAIN_TYPE, UI_Train);
}

}  // namespace zaro
