// The client side of the game-server protocol: connections, requests and their ends.
//
//   g_socketManager->request<BuyGoldRes>(req, this, [this](const BuyGoldRes& reply) { ... });
//
// A request ends exactly once for its owner: with its reply, a refusal or a lost link. What the asker needs to know
// then travels in the function's captures. When the owner lets its listeners go, its open requests are forgotten.
//
// A lost link is restored without the player: a new connection, a new login, and then the questions again that are safe
// to repeat. Whatever buys, draws or changes something is never sent twice; its asker hears that it was lost.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "base/wire.h"
#include "engine/scheduler.h"
#include "engine/socket.h"
#include "proto/messages.h"
#include "qx/event_manager.h"

namespace zaro {

// Where the way to the game server stands. Only MMNetManager::enter changes it.
enum class LinkState {
  Out,         // nobody is in the game, and nobody logs in
  Connecting,  // a line is being opened, some times with a pause between
  LoggingIn,   // it stands; only the login's own messages go out
  Playing,
  Lost,  // given up: the next request, or the player's yes, begins anew
};
enum class LoginEnd { In, Refused, Lost };

// An answer was given up, or refused what the player was offered: the server knows something that isn't known here.
inline constexpr Event<> RECORD_IN_DOUBT{"RECORD_IN_DOUBT"};

// A request that the player waited for has ended without its answer. The record that comes next knows what came of it.
inline constexpr Event<> ANSWER_LOST{"ANSWER_LOST"};

struct RequestFailure {
  int status = 0;     // the server's refusal, or 0 when no answer came
  bool lost = false;  // the link was down or broke, or nothing came in time
};

struct RequestOptions {
  bool noWait = false;        // in the background: no waiting layer, no alert
  bool ownErrors = false;     // the asker shows refusals itself; else the status's text floats
  bool safeToRepeat = false;  // changes nothing, or countsOnce: waits for the re-login and is asked again
  bool countsOnce = false;    // who asks again gets the same answer, and with it what the first one has brought
  bool isLogin = false;       // part of the login itself: goes out before the player is in
  int service = 0;            // of a message that travels on several: the one that is meant
};

// What the connection asks of the screens above it. Without one, nothing is shown and nobody is asked.
struct NetDisplay {
  std::function<void(const std::string& text)> showWait;  // a layer that takes every touch; "" without a text
  std::function<void()> hideWait;
  // A box with one button. What it returns takes the box away again.
  std::function<std::function<void()>(const std::string& text, std::function<void()> ok)> alert;
  std::function<void(const std::string& text)> floatText;
  std::function<void()> askReconnect;  // the re-login failed: the player may try again
};

class MMNetManager {
 public:
  static constexpr int SERVER_GAME = 1;
  static constexpr int SERVER_SER = 999;          // the directory, which knows where a game server runs
  static constexpr float SEND_TIP_DELAY = 2;      // from a request to the waiting text
  static constexpr float SEND_ALERT_DELAY = 5;    // from there to the alert
  static constexpr int MAX_TIMES_RECONNECT = 5;   // tries to reach the game server
  static constexpr float INTERVAL_RECONNECT = 2;  // between two of them

  MMNetManager();
  ~MMNetManager();

  std::string IP_GAME = "127.0.0.1";
  int PORT_GAME = 8088;
  TlsSettings tls;
  NetDisplay display;
  std::string requestLog;  // a file that gets a line for each request; "": none

  // The outcome comes to the dispatcher's connect handler; a failure only after the last try.
  void connectToServer(int index, const std::string& ip, int port);
  void removeConnect(int index);  // what was asked over it is lost; nobody logs in again
  bool isConnected(int index = SERVER_GAME) const;
  void setCurDistrict(uint32_t district) { district_ = district; }

  // Begins a login over a new line. Given from login to logout; without it a lost link stays lost.
  void setRelogin(std::function<void()> relogin);
  void autoConnect();             // the player waits for it
  void loginEnded(LoginEnd end);  // told by every login, the first one too
  LinkState state() const { return state_; }

  // `reply`: the type that the asker expects, if anybody does. False when it can't go out.
  bool send(const Message& message, const google::protobuf::Descriptor* reply, EventTarget* owner,
            std::function<void(const Message&)> done, std::function<void(const RequestFailure&)> failed,
            RequestOptions options);
  template <class Reply>
  void request(const Message& message, EventTarget* owner, std::function<void(const Reply&)> done,
               std::function<void(const RequestFailure&)> failed = {}, RequestOptions options = {}) {
    send(message, Reply::descriptor(), owner,
         done ? [done = std::move(done)](const Message& reply) { done(static_cast<const Reply&>(reply)); }
              : std::function<void(const Message&)>(),
         std::move(failed), options);
  }
  // For messages whose answer comes to listeners, or that have none.
  bool sendMsg(const Message& message, RequestOptions options = {});

  int openRequests() const;  // that are on their way, or that the server has

 private:
  struct Connection;
  struct Request;
  void transmit(Request& request);
  void open(int index);
  void onFailed(int index);
  void lose(int index);
  void enter(LinkState next);
  void logInAgain(int tries);
  void receive(const WireFrame& frame);
  void end(uint32_t number, const Message* reply, const RequestFailure& failure);
  bool endLost(const std::function<bool(const Request&)>& which);
  void forget(EventTarget* owner);
  void tick(float seconds);
  void onNoReply();
  void updateWait();

  std::map<int, std::unique_ptr<Connection>> connections_;
  std::map<uint32_t, Request> requests_;
  uint32_t lastNumber_ = 0;
  uint32_t district_ = 0;
  int64_t lastReceived_ = 0;  // milliseconds
  Timer tick_;

  std::function<void()> relogin_;
  LinkState state_ = LinkState::Out;
  int tries_ = 0;         // to get in again, since the player was in or said yes
  bool givenUp_ = false;  // the player has been asked: until he answers, a new try shows nothing
  Timer again_;
  int failCnt_ = 0;  // unanswered requests since the last login

  std::string waitText_;
  bool isWaiting_ = false;
  std::function<void()> closeAlert_;  // of the alert that no reply came
};

extern MMNetManager* g_socketManager;

}  // namespace zaro
