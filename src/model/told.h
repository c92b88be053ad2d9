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
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "services/game_manager.h"

namespace zaro {

template <class Question, class State>
class Told : public EventTarget {
 public:
  // `told` is raised whenever something new is known.
  explicit Told(Event<> told, Question question = {}) : told_(told), question_(std::move(question)) {
    qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &Told::onRecord);
  }

  explicit operator bool() const { return known_; }  // the server has told, and nothing speaks against it
  const State& operator*() const { return state_; }
  const State* operator->() const { return &state_; }

  // `then` runs when the answer is here; never, when none comes. Quietly: the player doesn't wait for it.
  void ask(std::function<void()> then = {}, bool quietly = false) {
    if (then) then_ = std::move(then);
    // Answers keep the order of their questions: one under way knows of everything that was answered before it.
    if (std::exchange(asks_, true)) return;
    g_socketManager->request<State>(
        question_, this, [this](const State& state) { keep(state); },
        [this](const RequestFailure&) { asks_ = false, then_ = {}; },
        {.noWait = quietly || g_gameManager->isBattleScene, .safeToRepeat = true});
  }
  template <class... Answers>
  void changedBy() {
    (g_socketListener->addEventListener<Answers>(this, &Told::template onAnswer<Answers>), ...);
  }

 private:
  void keep(const State& state) {
    state_ = state;
    known_ = true;
    asks_ = false;
    auto then = std::exchange(then_, {});
    qx_eventManager->dispatchEvent(told_);
    if (then) then();
  }
  template <class Answer>
  void onAnswer(const Answer&, int /*status*/) {
    onRecord();
  }
  // What nobody looks at is asked for when somebody does.
  void onRecord() {
    if (!known_) return;
    known_ = qx_eventManager->isHeard(told_);
    if (known_) ask();
  }

  Event<> told_;
  Question question_;
  State state_;
  std::function<void()> then_;
  bool known_ = false, asks_ = false;
};

}  // namespace zaro
