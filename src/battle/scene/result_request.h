// Tells the server how a fight ended and brings its answer, however late it comes. Without one the player may have the
// result sent again, which counts once, or leave it to the next login.
#pragma once
#include <functional>

#include "engine/scheduler.h"
#include "model/fight_reports.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

class ResultRequest : public EventTarget {
 public:
  // Exactly one of the two is called, unless it is stopped before.
  template <class Reply, class Request>
  void send(const Request& request, std::function<void(const Reply&)> answered, std::function<void()> givenUp) {
    givenUp_ = std::move(givenUp);
    keepFightReport(request);
    g_socketListener->addEventListener(Reply::descriptor(), this, [=, this](const Message& message, int status) {
      dropFightReport(request);
      if (status) return;  // whoever asked hears of it
      auto tell = answered;
      stop();  // the answer to the same result, sent again, says nothing new
      tell(static_cast<const Reply&>(message));
    });
    send_ = [this, request] {
      g_socketManager->request<Reply>(request, this, {},
                                      [this, sending = failTime_](const RequestFailure& failure) {
                                        if (failure.status || sending == failTime_)
                                          onNoReply(failure);  // of an earlier one the player knows
                                      },
                                      {.safeToRepeat = true});
    };
    sendNow();
  }
  void stop();

 private:
  static constexpr int kRetries = 2;
  static constexpr int kPatience = 6;  // seconds for an answer

  void sendNow();
  void onNoReply(const RequestFailure& failure);
  void askForRecord();
  void giveUp();

  std::function<void()> send_, givenUp_;
  Timer patience_;
  int waited_ = 0;             // seconds over a line that stands
  int failTime_ = 0;           // how often the server didn't answer
  Weak<MMAlert> question_;     // whether to send the result again
  Ref<MMAloneLayer> waiting_;  // for the record of a result that was given up
};

}  // namespace zaro
