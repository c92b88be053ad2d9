// One login on the game server: connects, compares version and battle tables, logs in or registers, and fills the
// player model. It tells once how it ended; destroyed before, it tells nothing.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/login.pb.h"
#include "proto/record.pb.h"
#include "services/app_events.h"

namespace zaro {

std::string reasonOf(const proto::KickNtf& kick);

class LoginSocketData : public EventTarget {
 public:
  struct Options {
    std::string username, token;
    bool isReconnect = false;  // the player is in the game: no data check, records updated in place
    std::function<void(const char* text)> onStep{};  // key of what is going on
    std::function<void(bool ok)> done{};
    std::function<void(const std::string& why)> refused{};  // in place of a box that tells why
  };
  explicit LoginSocketData(Options options);
  ~LoginSocketData();

 private:
  void checkVersion();
  void checkData(const std::string& theirs);
  void login();
  template <class Request>
  Request account() const;
  template <class Reply>
  void enter(const Reply& reply);
  void refuse(int status);
  void refuse(const std::string& why);
  void onKick(const proto::KickNtf& kick) { refuse(reasonOf(kick)); }
  void leave(const char* text, bool reset);
  void fail();  // no connection, or no answer
  void finish(LoginEnd end);
  void step(const char* text) const {
    if (options_.onStep) options_.onStep(text);
  }
  template <class Reply>
  void ask(const Message& request, void (LoginSocketData::*done)(const Reply&), std::function<void(int)> refused);
  void onVersion(const proto::VersionRes& reply);
  void onPlayer(const proto::PlayerRes& reply);

  Options options_;
  Timer next_;
  std::shared_ptr<bool> lives_ = std::make_shared<bool>(true);  // until it has told how it ended
  bool createRole_ = false;
};

}  // namespace zaro
