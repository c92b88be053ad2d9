// The store of the development server: an account is a name that the player types, remembered until the logout.
#pragma once
#include "engine/scheduler.h"
#include "services/sdk_manager.h"

namespace zaro {

class DevelopmentStore : public SdkManager {
 public:
  // With a name the first login needs no typing: for scripted play.
  explicit DevelopmentStore(std::string player) : player_(std::move(player)) {}
  ~DevelopmentStore() override;

  void onInitLogin() override;
  void showLogin() override;
  void logout() override;
  void getGameServers() override;
  void pay(const StorePurchase& purchase) override;
  void setGameData(GameDatum datum, const std::string& value) override;
  void onGameEvent(const std::string& name) override;
  void enterPlatformCenter() override { logout(); }  // where another account can be taken
  bool hasFloatWindow() const override { return true; }
  void checkVersion() override { qx_eventManager->queueEvent(comSdk_checkVersionCallback_event); }
  void fastLogin() override;
  void openForum() override;
  void enterCustomerService() override;
  void exitGame() override { qx_eventManager->dispatchEvent(comSdk_exitGameCallback_event); }
  void showMessage(const std::string& text) override;
  void exitSDK() override;
  std::string getConfigParam(const std::string& key, const std::string& otherwise) const override;

 protected:
  virtual void answer(const std::string& account) const;  // to showLogin
  void tellOrders();

 private:
  std::string player_, account_;
  int request_ = 0;
  Timer again_;
};

}  // namespace zaro
