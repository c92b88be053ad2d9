// The store behind the game: accounts, payment, the list of game servers, and what else a store's platform offers. What
// it answers comes as local events. Each store has a class of its own; the game only knows this one.
#pragma once
#include <string>
#include <vector>

#include "qx/event_manager.h"

namespace zaro {

// A game server that the player can choose.
struct GameServerInfo {
  std::string server_id, name;
  int status = 0;             // 1 to 6: how full it is; 4 and 5 are closed
  std::string socket_domain;  // its directory server, which knows where the game runs
  int socket_port = 0;
};
std::vector<GameServerInfo> readServerList(const std::string& json);  // empty when it is none

struct StoreLogin {
  std::string uid, accessToken;  // both empty: the login failed
};
struct StorePurchase {
  int64_t price = 0;
  std::string productId, name, pointName;
  int pointRate = 10;
};

inline constexpr Event<> comSdk_checkVersionCallback_event{"comSdk_checkVersionCallback_event"};  // ready
inline constexpr Event<StoreLogin> comSdk_loginCallback_event{"comSdk_loginCallback_event"};
// The player leaves for the login scene, whoever asked for it.
inline constexpr Event<> comSdk_logoutCallback_event{"comSdk_logoutCallback_event"};
inline constexpr Event<> comSdk_initCallback_event{"comSdk_initCallback_event"};  // the store has started
inline constexpr Event<StoreLogin> comSdk_fastLoginCallback_event{"comSdk_fastLoginCallback_event"};
inline constexpr Event<std::string> comSdk_payCallback_event{"comSdk_payCallback_event"};  // what was bought
inline constexpr Event<> comSdk_exitGameCallback_event{"comSdk_exitGameCallback_event"};
// Empty when no list came.
inline constexpr Event<std::vector<GameServerInfo>> comSdk_getGameServerCallback_event{
    "comSdk_getGameServerCallback_event"};

// What setGameData tells the store of the player.
enum class GameDatum { ServerId = 1, ServerName, AccountId, Nickname, Level, PlayerId, TablesInCache };

class SdkManager {
 public:
  virtual ~SdkManager() = default;

  virtual void onInitLogin() = 0;     // answered by comSdk_checkVersionCallback_event
  virtual void showLogin() = 0;       // ... comSdk_loginCallback_event
  virtual void logout() = 0;          // ... comSdk_logoutCallback_event
  virtual void getGameServers() = 0;  // ... comSdk_getGameServerCallback_event

  // The game server credits what was bought and tells the client; nothing is awaited here.
  virtual void pay(const StorePurchase& purchase) = 0;
  virtual void setGameData(GameDatum datum, const std::string& value) = 0;
  virtual void onGameEvent(const std::string& name) = 0;  // "login", "levelUp", ...

  // "opid", the operator, names this build's files on the patch server; "sdkId" is the store's edition.
  virtual std::string getConfigParam(const std::string& key, const std::string& otherwise) const = 0;
  virtual std::string getDeviceId() const;
  virtual std::string get_pToken() const { return {}; }
  void openURL(const std::string& url) const;

  virtual bool hasFloatWindow() const { return false; }  // the store's floating button
  virtual void openFloatWindow() {}
  virtual void closeFloatWindow() {}
  virtual void enterPlatformCenter() {}
  // What some stores offer besides.
  virtual void checkVersion() {}  // answered by comSdk_checkVersionCallback_event
  virtual void fastLogin() {}     // without an account; answered by comSdk_fastLoginCallback_event
  virtual void openForum() {}
  virtual void enterCustomerService() {}
  virtual void pauseGame() {}
  virtual void exitGame() {}  // answered by comSdk_exitGameCallback_event
  virtual void showMessage(const std::string& /*text*/) {}
  virtual void exitSDK();  // the player pressed the back key on the last screen
};

extern SdkManager* g_sdkManager;

}  // namespace zaro
