// The client side of the game-server protocol: connections, requests and their ends.
//
//   g_socketManager->request<BuyGoldRes>(req, this, [this](const BuyGoldRes& reply) { ... });
//
// A request ends exactly once for its owner: with its reply, a refusal or a lost link. What the asker needs to know
// then travels in the function's captures. When the owner lets its listeners go, its open requests are forgotten.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "base/wire.h"
#include "engine/scheduler.h"
#include "engine/socket.h"
#include "proto/messages.h"
#include "qx/event_target.h"

namespace zaro {

struct RequestFailure {
  int status = 0;    // the server's refusal, or 0 when no answer came
  bool lost = false; // the link was down or broke, or nothing came in time
};

struct RequestOptions {
  bool noWait = false;        // in the background: no waiting layer, no alert
  bool ownErrors = false;     // the asker shows refusals itself; else the status's text floats
  bool safeToRepeat = false;  // a question that changes nothing: asked again after a re-login
};

// What the connection asks of the screens above it. The shell fills it in; without one, nothing is shown.
struct NetDisplay {
  std::function<void(const std::string& text)> showWait;  // a layer that takes every touch; "" without a text
  std::function<void()> hideWait;
  std::function<void(const std::string& text, std::function<void()> ok)> alert;
  std::function<void(const std::string& text)> floatText;
};

class MMNetManager {
 public:
  static constexpr int SERVER_GAME = 1;
  static constexpr int SERVER_SER = 999;

  MMNetManager();
  ~MMNetManager();

  std::string IP_GAME = "127.0.0.1";
  int PORT_GAME = 8088;
  TlsSettings tls;
  NetDisplay display;

  void connectToServer(int index, const std::string& ip, int port);
  void removeConnect(int index);
  bool isConnected(int index = SERVER_GAME) const;
  void setCurDistrict(uint32_t district) { district_ = district; }

  template <class Reply>
  void request(const Message& message, EventTarget* owner, std::function<void(const Reply&)> done,
               std::function<void(const RequestFailure&)> failed = {}, RequestOptions options = {}) {
    send(message, owner,
         done ? [done = std::move(done)](const Message& reply) { done(static_cast<const Reply&>(reply)); }
              : std::function<void(const Message&)>(),
         std::move(failed), options);
  }
  // For messages whose answer comes to listeners, or that have none. False when the link is down.
  bool sendMsg(const Message& message, RequestOptions options = {});

  int openRequests() const { return int(requests_.size()); }

 private:
  struct Connection;
  struct Request;
  bool send(const Message& message, EventTarget* owner, std::function<void(const Message&)> done,
            std::function<void(const RequestFailure&)> failed, RequestOptions options);
  void receive(int index, const WireFrame& frame);
  void end(uint32_t number, const Message* reply, const RequestFailure& failure);
  void forget(EventTarget* owner);
  void failAll();
  void updateWait();

  std::map<int, std::unique_ptr<Connection>> connections_;
  std::map<uint32_t, Request> requests_;
  int newest_ = SERVER_GAME;  // messages go to the connection opened last
  uint32_t lastNumber_ = 0;
  uint32_t district_ = 0;
};

extern MMNetManager* g_socketManager;

}  // namespace zaro
