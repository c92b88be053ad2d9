// Keeps the player who is in the game connected, from login to logout: the heartbeat that sets the clock, new logins
// after a lost link, the device's background. Whenever the record is in doubt, and with each new day, it asks for the
// whole of it.
#pragma once
#include <memory>
#include <string>

#include "app/login_socket_data.h"
#include "widgets/mm_alert.h"

namespace zaro {

namespace proto {
class ChangeNotification;
class ChangeNotifications;
class NewHeroNtf;
}  // namespace proto

class GameLink : public EventTarget {
 public:
  GameLink(std::string username, std::string token);
  ~GameLink();

  void onBackground();
  void onForeground();

  std::string whySentAway;  // when the server has ended the session

 private:
  void heartbeat();
  void beat();  // now, and from now on
  void askRecord(bool quietly);
  void onRecord();
  void onDoubt();
  void waitForDay();
  void relogin();
  void onKick(const proto::KickNtf& kick) { sendAway(reasonOf(kick)); }
  void sendAway(const std::string& why);
  void askReconnect();
  void showErrorAlert();
  void onHeartbeat(const proto::HeartbeatRes& reply);

  std::string username_, token_;
  std::unique_ptr<LoginSocketData> login_;
  Weak<MMAlert> question_;
  Timer beat_, day_, askLater_;
  int64_t hiddenAt_ = 0;  // milliseconds
};

}  // namespace zaro
