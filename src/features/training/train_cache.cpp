#include "features/training/train_cache.h"

#include <algorithm>

#include "engine/engine.h"
#include "model/line_up.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "services/data_manager.h"
#include "shell/function_type.h"

namespace zaro {

TrainCache* g_trainCache = nullptr;

static proto::TrainInfoReq question() {
  proto::TrainInfoReq question;
  question.set_op(1);
  return question;
}

TrainCache::TrainCache() : state(TRAIN_TOLD, question()) {
  state.changedBy<proto::TrainUpgradeRes, proto::TrainUseRes>();
  state.changedByOthers<proto::TrainItemRes>();  // quietly: scrolls are used in quick taps
  qx_eventManager->addEventListener(LINE_BEGIN_ENTER_FIGHT, this, &TrainCache::pause);
  qx_eventManager->addEventListener(LINE_END_ENTER_FIGHT, this, &TrainCache::resume);
  qx_eventManager->addEventListener(FIGHT_ENTER, this, &TrainCache::pause);
  qx_eventManager->addEventListener(FIGHT_END, this, &TrainCache::onFightEnd);
  auto period = float(std::max<int64_t>(1, g_dataManager->getVariableInt("TRAIN_MIN_DURATION")));
  poll_ = engine().scheduler().every(period, [this] {
    if (!isFighting_) requestTrainInfo();
  });
  requestTrainInfo();
}

void TrainCache::requestTrainInfo() {
  if (!g_functionType->checkIsOpend(FunctionType::TRAIN_TYPE, false)) return;
  state.ask({}, true);
}

void TrainCache::resume() {
  if (std::exchange(isFighting_, false)) requestTrainInfo();
}

}  // namespace zaro
