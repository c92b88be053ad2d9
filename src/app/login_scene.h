// The scene in which the player signs in at the store, chooses a server, and enters the game.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "app/login_socket_data.h"
#include "app/server_panel.h"
#include "shell/basic_scene.h"
#include "shell/loading_manager.h"
#include "widgets/mm_button.h"

namespace zaro {

class GameLoginScene : public BasicScene {
 public:
  struct Options {
    std::string directoryHost;  // of servers that name no directory of their own
    int directoryPort = 0;
    std::vector<GameServerInfo> reviewServers;  // instead of the store's, when there are any
    bool isZhuxiao = false;                     // after a logout: nothing happens by itself
    bool hurry = false;  // for scripted play: presses the login button itself and shows no overlay
    std::function<void(const StoreLogin& account)> entered;  // the player's record is there
  };
  void ctor(Options options);
  void showLogin();

 private:
  Ref<MMSButton> button(const std::string& picture, const char* name, const char* title, Vec2 position,
                        void (GameLoginScene::*action)());
  void refreshButtons();
  void addTestButtons();
  void onExtra();
  void askServers();
  void showWaiting(bool waiting);
  const GameServerInfo& recommended() const;
  void showServerList(const std::vector<GameServerInfo>& servers);
  void chooseFirst();
  void choose(const GameServerInfo& server);
  void showNotice();
  void startLogin();
  void openServerPanel();
  void onServerChosen(const GameServerInfo* const& server);
  void onSdkLogin(const StoreLogin& login);
  void onSdkLogout();
  void signIn();
  void signOut();

  // From the button into the game.
  void login();
  void showClosedServer();
  void askDirectory();
  void onAddress(const proto::ServerAddressRes& reply);
  void onLogin(bool ok);
  void giveUp(const char* text);

  Options options_;
  std::vector<GameServerInfo> dataList_;
  std::vector<std::string> recommendServerList_;
  std::string notice_;
  int extras_ = 0;  // recommendations and notice, as far as they are still to come
  GameServerInfo selectedData_;
  StoreLogin account_;
  bool isBusy_ = false;
  Ref<Node> panel_;
  Ref<Label> district_, waiting_;
  Ref<MMSButton> GameLoginBtn_, btn_denglu_, btn_zhuxiao_, btn_selectedServer_;
  std::unique_ptr<LoginSocketData> loginSocket_;
  Ref<LoadingManager> loading_;
  Timer timeout_;
};

}  // namespace zaro
