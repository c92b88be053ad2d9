// What a store's SDK tells comes by the names of its events: "onPay" to the handler of setPayHandler. The development
// store sends only some of them.
#pragma once
#include <functional>
#include <map>
#include <string>

namespace zaro {

class LibComSdk {
 public:
  using Handler = std::function<void(const std::string& data)>;  // JSON, mostly
  void setInitHandler(Handler handler) { handlers_["onInit"] = std::move(handler); }
  void setCheckVersionHandler(Handler handler) { handlers_["onCheckVersion"] = std::move(handler); }
  void setLoginHandler(Handler handler) { handlers_["onLogin"] = std::move(handler); }
  void setLogoutHandler(Handler handler) { handlers_["onLogout"] = std::move(handler); }
  void setFastLoginHandler(Handler handler) { handlers_["onFastLogin"] = std::move(handler); }
  void setExitGameHandler(Handler handler) { handlers_["onExitGame"] = std::move(handler); }
  void setBindHandler(Handler handler) { handlers_["onBind"] = std::move(handler); }
  void setLoginPlatformHandler(Handler handler) { handlers_["onLoginPlatform"] = std::move(handler); }
  void setPayHandler(Handler handler) { handlers_["onPay"] = std::move(handler); }
  void setCallStringMethodHandler(Handler handler) { handlers_["onCallStringMethod"] = std::move(handler); }
  void setCallVoidMethodHandler(Handler handler) { handlers_["onCallVoidMethod"] = std::move(handler); }
  void setGameServerHandler(Handler handler) { handlers_["onGetGameServer"] = std::move(handler); }

  // Called by the SDK. An event that nobody waits for is dropped.
  void tell(const std::string& event, const std::string& data) const {
    auto found = handlers_.find(event);
    if (found != handlers_.end() && found->second) found->second(data);
  }

 private:
  std::map<std::string, Handler> handlers_;
};

}  // namespace zaro
