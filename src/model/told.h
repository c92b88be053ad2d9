// What the server last told about one thing of the player's: the answer to a question that changes nothing. It lives
// from login to logout beside its feature (FeatureRegistry::session), and screens look and listen:
//
//   struct Tavern : Told<proto::GachaInfoReq, proto::GachaInfoRes> {
//     Tavern() : Told(TAVERN_TOLD) { changedBy<proto::GachaRes>(); }
//   };
//   g_tavern->ask([] { g_systemEventManager->openUI(UI_TAVERN_UI); });   // opens with what is known by then
//   addEventListener(TAVERN_TOLD, this, &TavernUI::onTold);              // shows **g_tavern anew
//
// Nobody else writes it or counts beside it. It is asked for again after every answer that may have changed it, whoever
// asked and whether or not he is still there, and whenever the player's record came anew: after a lost answer, a new
// login, at the beginning of a day. The player waits meanwhile, so that he taps nothing by an old price.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "model/role_data.h"
#include "proto/messages.h"

namespace zaro {

class ToldAnswer : public EventTarget {
 public:
  // Whether an answer is known that may still be shown.
  explicit operator bool() const { return known_; }

  // `then` runs when the answer is here, `failed` when none comes. Quietly: the player doesn't wait for it.
  void ask(std::function<void()> then = {}, bool quietly = false, std::function<void()> failed = {});
  // Something has changed. What nobody looks at is asked for when somebody does.
  void renew(bool quietly = false);
  void forget();  // an answer that is still to come is ignored, too

  static const std::vector<ToldAnswer*>& all();  // that live now
  bool isWatched() const;
  const Message& questionMessage() const { return question_; }
  const Message& answerMessage() const { return answer_; }
  int service() const { return service_; }

 protected:
  // `told` is raised whenever something new is known. Of a message that travels on several services, one is meant.
  ToldAnswer(Event<> told, const Message& question, Message& answer, int service);
  ~ToldAnswer();
  void keep(const Message& answer);
  using Fields = std::vector<std::string>;
  void changedBy(const google::protobuf::Descriptor* answer, bool quietly, Fields numbers = {});

 private:
  void onRecord() { renew(); }

  Event<> told_;
  const Message& question_;
  Message& answer_;
  int service_;
  std::function<void()> then_, failed_;
  int number_ = 0;  // of the question
  bool known_ = false, asks_ = false;
  bool missed_ = false;  // the last question has had no answer
};

template <class Question, class State>
class Told : public ToldAnswer {
 public:
  explicit Told(Event<> told, Question question = {}, int service = 0)
      : ToldAnswer(told, asked_, state_, service), asked_(std::move(question)) {}

  const Question& question() const { return asked_; }
  const State& operator*() const { return state_; }
  const State* operator->() const { return &state_; }

  // Asks another question from now on; the answer to the former one is forgotten.
  void askFor(Question question, std::function<void()> then = {}, std::function<void()> failed = {}) {
    forget();
    asked_ = std::move(question);
    ask(std::move(then), false, std::move(failed));
  }
  template <class... Answers>
  void changedBy() {
    (ToldAnswer::changedBy(Answers::descriptor(), false), ...);
  }
  // An answer that tells some numbers of the state itself, by the same names: they are shown at once.
  template <class Answer>
  void changedBy(Fields numbers) {
    ToldAnswer::changedBy(Answer::descriptor(), false, std::move(numbers));
  }
  // What others do changes it too, behind the player's back.
  template <class... Notices>
  void changedByOthers() {
    (ToldAnswer::changedBy(Notices::descriptor(), true), ...);
  }

 private:
  Question asked_;
  State state_;
};

}  // namespace zaro
