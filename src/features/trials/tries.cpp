/*
 * Turns the server's counts and cooldowns into a Tries value and shows it as a line of text with a
 * countdown. GoldTrial writes replies into the player's record, goldTries and heroTries work out
 * what is left from there or from g_heroTrials, and TriesLine reads that anew through its `read`
 * function at each refresh and each mayTry. Nothing is cached in the line, so a refresh is enough
 * after any change.
 */
#include "features/trials/tries.h"

#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

HeroTrials* g_heroTrials = nullptr;
GoldTrial* g_goldTrial = nullptr;

GoldTrial::GoldTrial() {
  g_socketListener->addEventListener(this, &GoldTrial::onFought);
  g_socketListener->addEventListener(this, &GoldTrial::onPrize);
}

void GoldTrial::onFought(const proto::GoldTrailsOutRes& reply) {
  // The reply brings the count used so far, which replaces the old one instead of being added to
  // it.
  g_roleData->stats.gold_trails_times = reply.used();
  g_roleData->goldTryAward.damage = reply.all_damage();
}

void GoldTrial::onPrize(const proto::GoldTrailsPrizeRes& reply) {
  // Stored before the event goes out, so that listeners already see the new flags.
  g_roleData->goldTryAward.flags = reply.prize();
  qx_eventManager->dispatchEvent(goldTryAwardGetted, reply.index());
}

int trialDay() { return g_timeManager->today().weekday(); }

Tries goldTries() {
  int total = int(g_dataManager->getVariableInt("GOLD_TRAILS_TIMES"));
  // The record holds the moment from which the cooldown counts, the variable its length: 1000 and
  // 300 give readyAt 1300.
  return {total - g_roleData->stats.gold_trails_times, total,
          g_roleData->player.gold_trails_cooldown + g_dataManager->getVariableInt("GOLD_TRAILS_COOLDOWN")};
}

Tries heroTries(int vocation) {
  auto& told = **g_heroTrials;
  // Until the server has told its own maximum, the total comes from the same variable that
  // goldTries uses.
  int total = *g_heroTrials ? told.maxtrialtimes() : int(g_dataManager->getVariableInt("GOLD_TRAILS_TIMES"));
  switch (vocation) {
    case VOCATION_ZS: return {total - told.zs_trialtimes(), total, told.zs_cd()};
    case VOCATION_FS: return {total - told.fs_trialtimes(), total, told.fs_cd()};
    default: return {total - told.ss_trialtimes(), total, told.ss_cd()};
  }
}

// At readyAt itself the wait is over, since the comparison is strict.
static bool isWaiting(const Tries& tries) { return tries.readyAt > g_timeManager->getTime(); }

void TriesLine::ctor(const TriesTexts& texts, std::function<Tries()> read, std::function<void(bool)> changed,
                     WaitPlace place) {
  texts_ = texts;
  place_ = place;
  read_ = std::move(read);
  changed_ = std::move(changed);
  line_ = createMMLabel("", 28);
  addChild(line_);
  wait_ = createMMLabel("", 28, {}, {.color = C3_RED});
  addChild(wait_);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &TriesLine::refresh);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &TriesLine::onPlayerChange);
  addEventListener(HERO_TRIALS_TOLD, this, &TriesLine::refresh);
  // Comes last because it needs both labels and `read_`; it also gives `changed_` its first call.
  refresh();
}

void TriesLine::onPlayerChange(const FieldChanges& changes) {
  if (changes.has("gold_trails_cooldown")) refresh();
}

void TriesLine::refresh() {
  Tries tries = read_();
  // A wait counts only while tries are left. With none left, Before still shows figures such as
  // 0/5 in red, the other places show the used-up text in green.
  bool waits = tries.left > 0 && isWaiting(tries), inFigures = tries.left > 0 || place_ == WaitPlace::Before;
  line_->setText(inFigures ? getTxt(texts_.left) + toText(tries.left) + "/" + toText(tries.total)
                           : getTxt(texts_.usedUp));
  line_->setColor(tries.left > 0 ? C3_WHITE : inFigures ? C3_RED : C3_GREEN);
  line_->setVisible(!waits || place_ != WaitPlace::InItsPlace);
  // A refresh can come in the middle of a countdown, so the old one is stopped before another may
  // start.
  wait_->stopCountDown();
  wait_->setVisible(waits);
  if (waits) {
    auto text = [prefix = getTxt(texts_.waiting, "")](int64_t seconds) { return prefix + getTimeStr5(seconds); };
    // At its end the countdown calls refresh again, which hides the time and tells `changed_` that
    // the player may try.
    wait_->countDown(tries.readyAt, {.format = text, .finished = [this] { refresh(); }});
  }
  constexpr float apart = 18, gap = 30;
  bool below = waits && place_ == WaitPlace::Below, before = waits && place_ == WaitPlace::Before;
  line_->setPosition(before ? (wait_->width() + gap) / 2 : 0, below ? apart : 0);
  wait_->setPosition(before ? -(line_->width() + gap) / 2 : 0, below ? -apart : 0);
  if (changed_) changed_(tries.left > 0 && !isWaiting(tries));
}

bool TriesLine::mayTry() const {
  Tries tries = read_();
  // Used up goes before waiting, so a player without tries isn't told to wait.
  const char* refusal = tries.left <= 0 ? texts_.refusedUsedUp : isWaiting(tries) ? texts_.refusedWaiting : nullptr;
  if (refusal) g_alertManager->floatMsg(getTxt(refusal), C3_YELLOW);
  return !refusal;
}

}  // namespace zaro
