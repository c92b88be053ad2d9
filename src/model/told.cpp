/*
 * Keeps the last answer to one repeatable question and raises an event whenever it changes. ask()
 * sends the question and keep() stores the reply, tells the listeners and then runs the asker's
 * callback. renew() asks again after a change, but only while somebody listens; otherwise the
 * answer just stops counting as known. A running number separates answers to the present question
 * from those that forget() has given up.
 */
#include "model/told.h"

#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "services/game_manager.h"

namespace zaro {

static std::vector<ToldAnswer*>& living() {
  static std::vector<ToldAnswer*> all;
  return all;
}

const std::vector<ToldAnswer*>& ToldAnswer::all() { return living(); }

ToldAnswer::ToldAnswer(Event<> told, const Message& question, Message& answer, int service)
    : told_(told), question_(question), answer_(answer), service_(service) {
  living().push_back(this);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &ToldAnswer::onRecord);
}

ToldAnswer::~ToldAnswer() { std::erase(living(), this); }

void ToldAnswer::ask(std::function<void()> then, bool quietly, std::function<void()> failed) {
  // A new callback replaces one still waiting, while an empty one leaves it in place, so a renewal
  // doesn't silence an earlier asker.
  if (then) then_ = std::move(then);
  if (failed) failed_ = std::move(failed);
  // Answers keep the order of their questions: one under way knows of everything that was answered before it.
  if (std::exchange(asks_, true)) return;
  // The number is that of the moment of asking. After forget() it no longer matches, and a late
  // answer touches neither the state nor asks_, which may by then belong to a newer question.
  auto answered = [this, number = number_](const Message& answer) {
    if (number != number_) return;
    asks_ = false;
    keep(answer);
  };
  auto unanswered = [this, number = number_](const RequestFailure& failure) {
    if (number != number_) return;
    asks_ = false;
    missed_ = failure.lost;
    then_ = {};
    if (auto failed = std::exchange(failed_, {})) failed();
  };
  g_socketManager->send(question_, answer_.GetDescriptor(), this, answered, unanswered,
                        {.noWait = quietly || g_gameManager->isBattleScene, .safeToRepeat = true, .service = service_});
}

void ToldAnswer::keep(const Message& answer) {
  answer_.CopyFrom(answer);
  known_ = true;
  missed_ = false;
  failed_ = {};
  // Taken out before the event, since a listener may ask again and set a callback meant for the
  // next answer.
  auto then = std::exchange(then_, {});
  qx_eventManager->dispatchEvent(told_);
  if (then) then();
}

void ToldAnswer::forget() {
  ++number_;
  known_ = asks_ = missed_ = false;
  then_ = failed_ = {};
}

bool ToldAnswer::isWatched() const { return qx_eventManager->isHeard(told_); }

void ToldAnswer::renew(bool quietly) {
  // A question that failed before anything was known is tried again too, but missed_ is used up by
  // that, even when nobody is watching.
  bool wanted = (known_ || std::exchange(missed_, false)) && isWatched();
  known_ = known_ && wanted;
  if (wanted) ask({}, quietly);
}

void ToldAnswer::changedBy(const google::protobuf::Descriptor* answer, bool quietly, Fields numbers) {
  g_socketListener->addEventListener(answer, this, [this, quietly, numbers](const Message& answer, int status) {
    bool tells = status == 0 && !numbers.empty();  // a refusal holds no numbers
    for (auto& name : tells ? numbers : Fields()) {
      auto *from = answer.GetDescriptor()->FindFieldByName(name), *to = answer_.GetDescriptor()->FindFieldByName(name);
      answer_.GetReflection()->SetInt32(&answer_, to, answer.GetReflection()->GetInt32(answer, from));
    }
    if (known_ && tells) qx_eventManager->dispatchEvent(told_);
    renew(quietly);
  });
}

}  // namespace zaro
