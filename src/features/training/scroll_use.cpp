#include "features/training/scroll_use.h"

#include <algorithm>

#include "engine/engine.h"
#include "net/net_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/alert_manager.h"

namespace zaro {

constexpr float kRest = 1.5f;  // seconds until a finger rests

void ScrollUse::choose(TrainBlock* scroll, bool common) {
  end();
  scroll_ = Ref<TrainBlock>(scroll);
  common_ = common;
}

int64_t ScrollUse::expOf(int64_t amount) const {
  return int64_t(double(amount * scroll_->exp()) * slot_->quality().number("effect"));
}

// --- the finger

// A tap gives one scroll; a finger that rests gives more and more of them.
void ScrollUse::touch(TrainCell& slot, TouchPhase phase) {
  if (phase == TouchPhase::Began) return begin(slot);
  if (phase == TouchPhase::Moved || slot_.get() != &slot) return;
  if (phase == TouchPhase::Ended && !counter_) {
    slot.preview(expOf(1), 1);
    give(1);
  }
  end();
}

void ScrollUse::begin(TrainCell& slot) {
  if (slot_ || !scroll_ || slot.type() != TrainCell::Training) return;
  if (!slot.mayLearn()) return g_alertManager->floatMsg(getTxt("m00316"));
  int64_t left = scroll_->count() - items(scroll_->item());
  if (left <= 0) {
    g_alertManager->floatMsg(getTxt("m00304"));
    g_mediaManager->playEffect("train_no_prop");
    return;
  }
  slot_ = Ref<TrainCell>(&slot);
  rests_ = engine().scheduler().after(kRest, [this, left] {
    isFull_ = false;
    counter_.emplace(left, common_);
    handlers_.rest(true);
  });
}

void ScrollUse::passFrame() {
  if (!counter_ || counter_->isEmpty() || isFull_) return;
  if (!slot_->mayLearn()) {
    isFull_ = true;
    return void(g_alertManager->popupMsg(getTxt("m00316")));
  }
  int64_t more = counter_->step();
  if (!more) return;
  slot_->preview(expOf(more), counter_->used());
  handlers_.changed();
  if (counter_->isEmpty()) g_alertManager->popupMsg(getTxt("m00304"));
}

void ScrollUse::end() {
  rests_.cancel();
  if (!slot_) return;
  int64_t used = counter_ ? counter_->used() : 0;
  bool rested = counter_.has_value();
  counter_.reset();
  slot_->endPreview();
  if (used && slot_->type() == TrainCell::Training) give(used);
  slot_ = nullptr;
  if (rested) handlers_.rest(false);
}

// --- the server

void ScrollUse::give(int64_t amount) {
  Gift& gift = gifts_.emplace_back(Gift{++last_, slot_->entry(), scroll_->item(), amount, expOf(amount)});
  proto::TrainItemReq request;
  request.set_item(gift.item);
  request.set_train(gift.slot);
  request.set_amount(int(amount));
  auto at = [this, number = last_] { return std::ranges::find(gifts_, number, &Gift::number); };
  // Quietly: the next tap may follow at once.
  g_socketManager->request<proto::TrainItemRes>(
      request, this, [at](const proto::TrainItemRes&) { at()->answered = true; },
      [this, at](const RequestFailure&) {
        gifts_.erase(at());
        handlers_.changed();
      },
      {.noWait = true});
  handlers_.changed();
}

int64_t ScrollUse::items(int item) const {
  int64_t sum = counter_ && scroll_->item() == item ? counter_->used() : 0;
  for (auto& gift : gifts_)
    if (gift.item == item && !gift.answered) sum += gift.amount;
  return sum;
}

int64_t ScrollUse::exp(int slot) const {
  int64_t sum = counter_ && slot_->entry() == slot ? expOf(counter_->used()) : 0;
  for (auto& gift : gifts_)
    if (gift.slot == slot) sum += gift.exp;
  return sum;
}

void ScrollUse::told() { std::erase_if(gifts_, &Gift::answered); }

}  // namespace zaro
