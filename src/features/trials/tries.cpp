#include "features/trials/tries.h"

#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

int trialDay() { return g_timeManager->getDay(-5 * 3600); }

Tries goldTries() {
  int total = int(g_dataManager->getVariableInt("GOLD_TRAILS_TIMES"));
  return {total - g_roleData->stats.gold_trails_times, total,
          g_roleData->player.gold_trails_cooldown + g_dataManager->getVariableInt("GOLD_TRAILS_COOLDOWN")};
}

Tries heroTries(int vocation) {
  auto& stats = g_roleData->stats;
  int total = stats.getHeroTryTotalTime();
  return {total - stats.getHeroTryTime(vocation), total, g_roleData->player.getHeroTryCool(vocation)};
}

static bool isWaiting(const Tries& tries) { return tries.readyAt > g_timeManager->getTime(); }

void TriesLine::ctor(const TriesTexts& texts, std::function<Tries()> read, std::function<void(bool)> changed) {
  texts_ = texts;
  read_ = std::move(read);
  changed_ = std::move(changed);
  line_ = createMMLabel("", 28);
  addChild(line_);
  refresh();
}

void TriesLine::refresh() {
  Tries tries = read_();
  line_->stopCountDown();
  line_->setColor(tries.left <= 0 ? C3_GREEN : isWaiting(tries) ? C3_RED : C3_WHITE);
  if (tries.left <= 0) {
    line_->setText(getTxt(texts_.usedUp));
  } else if (isWaiting(tries)) {
    auto text = [prefix = getTxt(texts_.waiting, "")](int64_t seconds) { return prefix + getTimeStr5(seconds); };
    line_->countDown(tries.readyAt, {.format = text, .finished = [this] { refresh(); }});
  } else {
    line_->setText(getTxt(texts_.left) + toText(int64_t(tries.left)) + "/" + toText(int64_t(tries.total)));
  }
  if (changed_) changed_(tries.left > 0 && !isWaiting(tries));
}

bool TriesLine::mayTry() const {
  Tries tries = read_();
  const char* refusal = tries.left <= 0 ? texts_.refusedUsedUp : isWaiting(tries) ? texts_.refusedWaiting : nullptr;
  if (refusal) g_alertManager->floatMsg(getTxt(refusal), C3_YELLOW);
  return !refusal;
}

}  // namespace zaro
