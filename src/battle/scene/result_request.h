// Tells the server how a fight ended and brings its answer, however late it comes. Without one the player may have the
// result sent again, which counts once, or go back to the city and leave it to the next login.
#pragma once
#include <functional>

#include "engine/scheduler.h"
#include "model/fight_reports.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

class ResultRequest : public EventTarget {
 public:
  enum class Unanswered { Refused, GivenUp };
  ~ResultRequest() { stop(); }

  // Exactly one of the two is called, unless it is stopped before.
  template <class Reply, class Request>
  void send(const Request& request, std::function<void(const Reply&)> answered,
            std::function<void(Unanswered)> unanswered) {
    unanswered_ = std::move(unanswered);
    report_.keep(request);
    g_socketListener->addEventListener(Reply::descriptor(), this, [=, this](const Message& message, int status) {
      if (status) return;  // the request's own handler hears of a refusal
      report_.drop();
      auto tell = answered;
      stop();  // the answer to the same result, sent again, says nothing new
      tell(static_cast<const Reply&>(message));
    });
    qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &ResultRequest::onRecord);
    send_ = [this, request] {
      g_socketManager->request<Reply>(request, this, {},
                                      [this, sending = failTime_](const RequestFailure& failure) {
                                        // The player knows already that an earlier try has failed.
                                        if (failure.status || sending == failTime_) onNoReply(failure);
                                      },
                                      {.safeToRepeat = true});
    };
    sendNow();
  }
  bool isOpen() const { return bool(unanswered_); }
  void stop();

  // What the server is told should nothing come of the fight: the program ends, or the player leaves.
  void keep(const Message& ifLeft) { report_.keep(ifLeft); }
  void leave();

 private:
  static constexpr int kRetries = 2;
  static constexpr int kPatience = 6;  // seconds for an answer

  void sendNow();
  void onNoReply(const RequestFailure& failure);
  void onRecord();
  void end(Unanswered why);

  std::function<void()> send_;
  std::function<void(Unanswered)> unanswered_;
  FightReport report_;
  Timer patience_;
  int waited_ = 0;          // seconds over a line that stands
  int failTime_ = 0;        // how often the server didn't answer
  bool offline_ = false;    // the question is about the link
  Weak<MMAlert> question_;  // whether to send the result again
};

}  // namespace zaro
