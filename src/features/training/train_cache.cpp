/*
 * Keeps the training state fresh and lights the city's button from it. It asks once when built,
 * then at a fixed period, when a unit in training changes and when a fight ends; pause() and
 * resume() hold this back through isFighting_. TRAIN_TOLD, the event handed to the state, leads to
 * light().
 */
#include "features/training/train_cache.h"

#include <algorithm>

#include "engine/engine.h"
#include "model/level_help.h"
#include "model/line_up.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "services/data_manager.h"
#include "shell/function_type.h"

namespace zaro {

TrainCache* g_trainCache = nullptr;

static proto::TrainInfoReq question() {
  proto::TrainInfoReq question;
  question.set_op(proto::TrainInfoReq::IN_BACKGROUND);
  return question;
}

TrainCache::TrainCache() : state(TRAIN_TOLD, question()) {
  state.changedBy<proto::TrainUpgradeRes, proto::TrainUseRes>();
  state.changedByOthers<proto::TrainItemRes>();  // quietly: scrolls are used in quick taps
  qx_eventManager->addEventListener(LINE_BEGIN_ENTER_FIGHT, this, &TrainCache::pause);
  qx_eventManager->addEventListener(LINE_END_ENTER_FIGHT, this, &TrainCache::resume);
  qx_eventManager->addEventListener(FIGHT_ENTER, this, &TrainCache::pause);
  qx_eventManager->addEventListener(FIGHT_END, this, &TrainCache::onFightEnd);
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_HERO, this, &TrainCache::onHero);
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_ANGEL, this, &TrainCache::onAngel);
  qx_eventManager->addEventListener(TRAIN_TOLD, this, &TrainCache::light);
  // At least 1, whatever the table holds.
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

// A comrade's help comes without being asked for.
void TrainCache::onUnit(UnitKind kind, int entry) {
  // Nothing is remembered for later: resume() asks for the whole state anyway.
  if (isFighting_) return;
  for (auto& slot : state->trains())
    if (slot.refer_type() == kind && slot.refer_id() == entry) return state.renew(true);
}

// The button lights when three things meet: a slot that is empty or whose unit is full, a hero who
// is neither full nor in training, and a scroll in the bag. Angels who could learn don't light it.
void TrainCache::light() {
  auto waits = [](const proto::TrainSlot& slot) {
    return !slot.refer_id() ||
           LevelHelp(UnitKind(slot.refer_type()), slot.refer_id()).isFull({slot.level(), slot.exp()});
  };
  auto couldLearn = [this](const Ref<ClientHero>& hero) {
    return !LevelHelp(UnitKind::Hero, hero->entry).isFull({hero->level, hero->xp}) &&
           std::ranges::none_of(state->trains(), [&](auto& slot) {
             // Both are compared, as a slot may hold an angel instead.
             return slot.refer_type() == UnitKind::Hero && slot.refer_id() == hero->entry;
           });
  };
  bool shown = std::ranges::any_of(state->trains(), waits) && std::ranges::any_of(g_roleData->heroes, couldLearn) &&
               std::ranges::any_of(state->items(), [](int scroll) { return g_roleData->getItemNum(scroll) > 0; });
  g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::Training, shown);
}

void TrainCache::resume() {
  // Several events lead here; the exchange lets just the first one after a pause ask.
  if (std::exchange(isFighting_, false)) requestTrainInfo();
}

}  // namespace zaro
