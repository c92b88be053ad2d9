#include "features/training/train_cache.h"

#include <algorithm>

#include "engine/engine.h"
#include "model/line_up.h"
#include "net/net_manager.h"
#include "services/data_manager.h"
#include "shell/function_type.h"

namespace zaro {

TrainCache* g_trainCache = nullptr;

TrainCache::TrainCache() {
  qx_eventManager->addEventListener(LINE_BEGIN_ENTER_FIGHT, this, &TrainCache::pause);
  qx_eventManager->addEventListener(LINE_END_ENTER_FIGHT, this, &TrainCache::resume);
  qx_eventManager->addEventListener(FIGHT_ENTER, this, &TrainCache::pause);
  qx_eventManager->addEventListener(FIGHT_END, this, &TrainCache::onFightEnd);
  auto period = float(std::max<int64_t>(1, g_dataManager->getVariableInt("TRAIN_MIN_DURATION")));
  poll_ = engine().scheduler().every(period, [this] {
    if (!isFighting_) requestTrainInfo();
  });
}

void TrainCache::requestTrainInfo() {
  if (!g_functionType->checkIsOpend(FunctionType::TRAIN_TYPE, false)) return;
  proto::TrainInfoReq request;
  request.set_op(1);
  g_socketManager->request<proto::TrainInfoRes>(request, this,
                                                [this](const proto::TrainInfoRes& reply) { data_ = reply; }, {},
                                                {.noWait = true, .safeToRepeat = true});
}

void TrainCache::resume() {
  if (std::exchange(isFighting_, false)) requestTrainInfo();
}

void TrainCache::open(EventTarget* screen, std::function<void(const proto::TrainInfoRes&)> done) {
  proto::TrainInfoReq request;
  request.set_op(2);
  auto keepAll = [this, done = std::move(done)](const proto::TrainInfoRes& reply) {
    data_ = reply;
    done(reply);
  };
  g_socketManager->request<proto::TrainInfoRes>(request, screen, keepAll);
}

void TrainCache::keep(const proto::TrainSlot& slot) {
  if (!data_) return;
  auto& slots = *data_->mutable_trains();
  auto known = std::find_if(slots.begin(), slots.end(), [&](auto& other) { return other.train() == slot.train(); });
  if (known == slots.end()) *slots.Add() = slot;
  else *known = slot;
}

}  // namespace zaro
