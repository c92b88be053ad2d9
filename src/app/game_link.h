// Keeps the player who is in the game connected, from login to logout: the heartbeat that sets the clock, the server's
// changes for the player model, new logins after a lost link, the device's background.
#pragma once
#include <memory>
#include <string>

#include "app/login_socket_data.h"
#include "proto/common.pb.h"
#include "widgets/mm_alert.h"

namespace zaro {

class GameLink : public EventTarget {
 public:
  GameLink(std::string username, std::string token);
  ~GameLink();

  void onBackground();
  void onForeground();

 private:
  void heartbeat();
  void relogin(std::function<void(bool)> done);
  void askReconnect();
  void onHeartbeat(const proto::HeartbeatRes& reply);
  void onChange(const proto::ChangeNotification& change);
  void onChanges(const proto::ChangeNotifications& changes);
  void onHero(const proto::NewHeroNtf& gained);

  std::string username_, token_;
  std::unique_ptr<LoginSocketData> login_;
  Weak<MMAlert> question_;
  Timer beat_, sleep_;
};

}  // namespace zaro
