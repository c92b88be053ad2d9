/*
 * Turns touches on a slot into gifts of the chosen scroll. begin() takes hold of the slot, rest()
 * starts a counter that passFrame() drives, and end() sends what was counted as one request, while
 * a tap sends a single scroll. Each sent gift waits in a list, from which items() and exp() work
 * out what is under way.
 */
#include "features/training/scroll_use.h"

#include <algorithm>

#include "net/net_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/alert_manager.h"

namespace zaro {

void ScrollUse::choose(TrainBlock* scroll, bool common) {
  // Ends the touch first: end() still has to give what was counted from the old scroll.
  end();
  scroll_ = Ref<TrainBlock>(scroll);
  common_ = common;
}

int64_t ScrollUse::expOf(int64_t amount) const {
  return int64_t(double(amount * scroll_->exp()) * slot_->quality().number("effect"));
}

// --- the finger

void ScrollUse::begin(TrainCell& slot) {
  if (slot_ || !scroll_ || slot.type() != TrainCell::Training) return;
  if (!slot.mayLearn()) return g_alertManager->floatMsg(getTxt("m00316"));
  if (left() <= 0) {
    g_alertManager->floatMsg(getTxt("m00304"));
    g_mediaManager->playEffect("train_no_prop");
    return;
  }
  slot_ = Ref<TrainCell>(&slot);
}

void ScrollUse::rest(TrainCell& slot) {
  if (slot_.get() != &slot) return;
  isFull_ = false;
  counter_.emplace(left(), common_);
}

void ScrollUse::end(TrainCell& slot, bool tapped) {
  if (slot_.get() != &slot) return;
  if (tapped) {
    slot.preview(expOf(1), 1);
    give(1);
    if (!slot.mayLearn()) g_alertManager->popupMsg(getTxt("m00316"));
  }
  end();
}

void ScrollUse::passFrame() {
  if (!counter_ || counter_->isEmpty() || isFull_) return;
  // mayLearn() goes by the previewed goal, so counting stops at the unit's limit before the server
  // has heard of it.
  if (!slot_->mayLearn()) {
    isFull_ = true;
    g_alertManager->popupMsg(getTxt("m00316"));
    return;
  }
  int64_t more = counter_->step();
  if (!more) return;
  slot_->preview(expOf(more), counter_->used());
  changed_();
  if (counter_->isEmpty()) g_alertManager->popupMsg(getTxt("m00304"));
}

void ScrollUse::end() {
  if (!slot_) return;
  int64_t used = counter_ ? counter_->used() : 0;
  // Cleared before give(), which calls changed_(): items() would otherwise count the same scrolls
  // in the counter and in the gift.
  counter_.reset();
  slot_->endPreview();
  if (used && slot_->type() == TrainCell::Training) give(used);
  slot_ = nullptr;
}

void ScrollUse::giveUp() {
  if (!slot_) return;
  counter_.reset();
  slot_->endPreview();
  slot_ = nullptr;
  changed_();
}

// --- the server

void ScrollUse::give(int64_t amount) {
  Gift& gift = gifts_.emplace_back(Gift{++last_, slot_->entry(), scroll_->item(), amount, expOf(amount)});
  proto::TrainItemReq request;
  request.set_item(gift.item);
  request.set_train(gift.slot);
  request.set_amount(int(amount));
  // Looked up by number, as the vector may have moved its gifts or dropped others by the time the
  // answer comes.
  auto at = [this, number = last_] { return std::ranges::find(gifts_, number, &Gift::number); };
  // Quietly: the next tap may follow at once.
  g_socketManager->request<proto::TrainItemRes>(
      request, this, [at](const proto::TrainItemRes&) { at()->answered = true; },
      [this, at](const RequestFailure&) {
        gifts_.erase(at());
        changed_();
      },
      {.noWait = true});
  changed_();
}

int64_t ScrollUse::left() const { return scroll_->count() - items(scroll_->item()); }

// An answered gift stops counting here at once, while exp() counts it until told(). With 10 in the
// bag, 2 unanswered and 3 counted, left() is 5.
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
