// What differs between devices, as values that a test can set, and what the device tells the app.
#pragma once
#include <functional>
#include <string>
#include <vector>

namespace zaro {

enum class Os { Linux, Windows, Android, IPhone, IPad };
enum class AppEvent { Background, Foreground };

struct LocalNotification {
  std::string text;
  int secondOfDay;
  bool daily;
  std::string key;
};

class Platform {
 public:
  Platform();

  Os os;
  std::string language = "zh";
  // A number of this device's own, made at random when it is first asked for and kept under this key.
  std::string ownId(const std::string& key) const;
  std::string deviceId() const { return ownId("DEVICE_ID"); }

  void listen(std::function<void(AppEvent)> listener) { listeners_.push_back(std::move(listener)); }
  void clearListeners() { listeners_.clear(); }
  void tell(AppEvent event);  // once for each change; what the game keeps is on the disk before this returns
  bool isHidden = false;      // in the background

  // Opens a web address outside the game. Only http and https.
  bool openUrl(const std::string& url);
  std::vector<std::string> openedUrls;  // kept for scripted play, which opens none

  std::string clipboard() const;

  int getConnectionStatus() const;  // how it reaches the net: 0 not at all, 1 by wifi or cable, 2 over a mobile net
  void autoLockScreen(bool allow) const;  // whether it may go dark while nobody touches it

  void scheduleNotification(LocalNotification notification) { notifications.push_back(std::move(notification)); }
  void clearNotifications() { notifications.clear(); }
  std::vector<LocalNotification> notifications;

 private:
  std::vector<std::function<void(AppEvent)>> listeners_;
};

}  // namespace zaro
