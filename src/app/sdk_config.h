// Which store a build of the client speaks to. The stores' own SDKs come with their packages; here the development
// server's store answers in the form of each.
#pragma once
#include <memory>

#include "app/development_store.h"
#include "app/lib_com_sdk.h"
#include "engine/platform.h"
#include "widgets/mm_alert.h"

namespace zaro {

enum class SdkTarget { Default = 1, One = 2, Super = 3 };  // no language leads to the third

SdkTarget sdkTarget(const std::string& language, Os os);
std::unique_ptr<SdkManager> makeSdkManager(SdkTarget target, const std::string& player);

// An SDK that answers through one entry, with a text that names what it answers:
//   {"funcName": "onLoginPlatformCallBack", "data": "{\"userinfo\": {\"user_id\": \"7\"}, \"osdk_ticket\": \"...\"}"}
class OneSDKBridge : public DevelopmentStore {
 public:
  explicit OneSDKBridge(std::string player);
  ~OneSDKBridge() override;

  void onNativeCallBack(const std::string& text) const;

  void onInitLogin() override;
  void getGameServers() override;
  void pay(const StorePurchase& purchase) override;  // nothing can be touched until the SDK has answered

 protected:
  // The SDK's side: it answers with the next frame.
  void answer(const std::string& account) const override;
  void tellLater(const std::string& function, const std::string& data) const;

 private:
  LibComSdk sdk_;
  Ref<MMAloneLayer> wait_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

// The same with a list of game servers from a service of its own, which takes signed questions only.
class SuperSDKBridge : public OneSDKBridge {
 public:
  using OneSDKBridge::OneSDKBridge;
  void getGameServers() override;
  void pay(const StorePurchase& purchase) override { DevelopmentStore::pay(purchase); }
  std::string getConfigParam(const std::string& key, const std::string& otherwise) const override;

  static std::string serverListRequest(const std::string& operatorId, double seconds);
};

}  // namespace zaro
