// The client as one object. From the splash on it goes round: updater, login, game; a logout comes back to the login, a
// new version to the updater. It makes the long-lived services in their order, and anew after each update.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/table_files.h"
#include "engine/scheduler.h"
#include "qx/event_manager.h"
#include "services/sdk_manager.h"

namespace zaro {

class GameLink;
class Updater;

struct AppSettings {
  std::string directoryHost = "127.0.0.1";  // for servers whose list names no directory
  int directoryPort = 8087;
  std::string patchUrl = "http://127.0.0.1:8086/";  // several stand with blanks between them
  std::string certificate;  // of the game servers and of the patch list; empty: the system's list, and no patches
  bool tls = true;
  bool develop = false;  // goes in although version or tables differ from the server's, and has the developer's panel
  bool testButtons = false;  // on the login scene and over the main screen, to try things with
  int updater = 1;           // 2: the one that follows a chain of patches
  std::string player;        // logs in by itself with this name, and doesn't wait for the splash; for scripted play
};

// What a package says of itself, in the file settings.json among its resources:
//   {"directory": "host:port", "patches": "https://...", "certificate": "certificates.pem"}
// The certificate is a resource too: the first in it signs patches, and all of them are trusted. Needs an Engine.
AppSettings packageSettings();
// From ZARO_DIRECTORY (host:port), ZARO_PATCH_URL, ZARO_CERTIFICATE, ZARO_PLAIN, ZARO_DEVELOP, ZARO_TEST_BUTTONS,
// ZARO_UPDATER, ZARO_PLAYER; what they don't say stays.
AppSettings settingsFromEnvironment(AppSettings settings = {});

class App : public EventTarget {
 public:
  explicit App(AppSettings settings);  // needs an Engine
  ~App();
  void start();

 private:
  struct Services;
  void makeServices();
  void showUpdater();
  void onSdkReady();
  void update();
  void enterGame();
  void onTables(Tables tables);
  void askFestival();
  void onRecord();
  void showLogin(bool isZhuxiao);
  void onEntered(const StoreLogin& account);
  void onLogout();      // somebody wants the player out
  void onLogoutDone();  // the shell has taken the game down
  void outGameToUpgrage(const bool& reset);

  AppSettings settings_;
  std::unique_ptr<SdkManager> store_;
  std::unique_ptr<Services> services_;
  std::unique_ptr<Updater> updater_;
  std::unique_ptr<GameLink> link_;
  std::vector<GameServerInfo> reviewServers_;
  bool isUpdating_ = false;  // update() follows as soon as the store is ready
  bool isInGame_ = false;    // from the login scene on
  Timer patience_;
  std::optional<int64_t> day_;  // of the last record
  std::shared_ptr<bool> lives_ = std::make_shared<bool>(true);
};

}  // namespace zaro
