#include "battle/scene/result_request.h"

#include "engine/engine.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

void ResultRequest::sendNow() {
  offline_ = false;
  // A link that is being restored takes its time; the result waits for it.
  waited_ = 0;
  patience_ = engine().scheduler().every(1, [this] {
    waited_ = g_socketManager->isConnected() ? waited_ + 1 : 0;
    if (waited_ == kPatience) onNoReply({.lost = true});
  });
  send_();
}

void ResultRequest::onNoReply(const RequestFailure& failure) {
  if (failure.status) {  // its text has been shown
    report_.drop();
    return end(Unanswered::Refused);
  }
  patience_.cancel();
  // Without a link it isn't the server's silence, and the player may try as often as he likes.
  offline_ = !g_socketManager->isConnected();
  if (!offline_ && ++failTime_ > kRetries) {
    g_alertManager->popupMsg(getTxt("x01013"));
    return end(Unanswered::GivenUp);
  }
  auto again = [this] {
    question_ = nullptr;
    sendNow();
  };
  question_ = MMAlert::show(offline_ ? getTxt("result_offline") : getTxt("all10104", failTime_),
                            {.ok = again,
                             .isCancel = true,
                             .cancel =
                                 [this] {
                                   question_ = nullptr;
                                   end(Unanswered::GivenUp);
                                 },
                             .okBtnStr = getTxt("all10102"),
                             .cancelStr = getTxt("all10103"),
                             .target = nullptr});
}

// The link is back before the player has answered.
void ResultRequest::onRecord() {
  if (!offline_) return;
  if (auto question = std::exchange(question_, nullptr)) question->clear();
  sendNow();
}

void ResultRequest::end(Unanswered why) {
  auto tell = std::exchange(unanswered_, nullptr);
  stop();
  sendFightReports();  // over a line that stands, before anybody asks what came of the fight
  if (tell) tell(why);
}

void ResultRequest::stop() {
  releaseListeners();
  patience_.cancel();
  if (question_) question_->clear();
  question_ = nullptr;
  unanswered_ = nullptr;
  report_.release();
}

void ResultRequest::leave() {
  if (report_.release()) sendFightReports();
}

}  // namespace zaro
