#include "battle/scene/result_request.h"

#include "engine/engine.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

void ResultRequest::sendNow() {
  // A link that is being restored takes its time; the result waits for it.
  waited_ = 0;
  patience_ = engine().scheduler().every(1, [this] {
    waited_ = g_socketManager->isConnected() ? waited_ + 1 : 0;
    if (waited_ == kPatience) onNoReply({.lost = true});
  });
  send_();
}

void ResultRequest::onNoReply(const RequestFailure& failure) {
  if (failure.status) return giveUp();  // the refusal's text has been shown
  patience_.cancel();
  // Without a link it isn't the server's silence, and the player may try as often as he likes.
  bool offline = !g_socketManager->isConnected();
  if (!offline && ++failTime_ > kRetries) return askForRecord();
  auto again = [this] {
    question_ = nullptr;
    sendNow();
  };
  question_ = MMAlert::show(offline ? getTxt("result_offline") : getTxt("all10104", failTime_),
                            {.ok = again,
                             .isCancel = true,
                             .cancel = [this] { askForRecord(); },
                             .okBtnStr = getTxt("all10102"),
                             .cancelStr = getTxt("all10103")});
}

// The server may have counted it all the same. Its record tells, and comes behind every answer that is still on its
// way, so that the result can be shown after all.
void ResultRequest::askForRecord() {
  question_ = nullptr;
  if (!g_socketManager->isConnected()) return giveUp();  // the next login brings the record
  waiting_ = MMAloneLayer::create();
  waiting_->show(getTxt("c00159"));
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &ResultRequest::giveUp);
  patience_ = engine().scheduler().after(kPatience, [this] { giveUp(); });
  qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
}

void ResultRequest::giveUp() {
  stop();
  sendFightReports();  // over a line that stands, before the city asks what came of it
  if (auto call = std::exchange(givenUp_, nullptr)) call();
  if (failTime_ > kRetries) g_alertManager->popupMsg(getTxt("x01013"));
}

void ResultRequest::stop() {
  releaseListeners();
  patience_.cancel();
  if (question_) question_->clear();
  question_ = nullptr;
  if (auto layer = std::exchange(waiting_, nullptr)) layer->dispose();
}

}  // namespace zaro
