#include "app/development_store.h"

#include <random>

#include "app/account_panel.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/http.h"
#include "engine/key_value_store.h"
#include "services/config.h"
#include "services/language_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

// What the store knows this device by. Made once, never logged.
static std::string deviceToken() {
  auto& store = engine().store();
  std::string token = store.getString("ACCOUNT_TOKEN");
  if (token.empty()) {
    std::random_device random;
    for (int i = 0; i < 4; ++i) token += format("%08x", unsigned(random()));
    store.setString("ACCOUNT_TOKEN", token);
    store.flush();
  }
  return token;
}

void DevelopmentStore::onInitLogin() { qx_eventManager->queueEvent(comSdk_checkVersionCallback_event); }

void DevelopmentStore::exitSDK() {
  MMAlert::show(getTxt("store_leave"), {.ok = [] { engine().quit(); }, .isCancel = true});
}

void DevelopmentStore::answer(const std::string& account) const {
  qx_eventManager->queueEvent(comSdk_loginCallback_event, {account, deviceToken()});
}

void DevelopmentStore::showLogin() {
  std::string known = std::exchange(player_, {});
  if (known.empty()) known = engine().store().getString("USER_LATEAST_LOGIN_NAME");
  if (!known.empty()) return answer(known);
  AccountPanel::open([this](const std::string& account) { answer(account); });
}

void DevelopmentStore::logout() {
  engine().store().setString("USER_LATEAST_LOGIN_NAME", "");
  engine().store().flush();
  qx_eventManager->dispatchEvent(comSdk_logoutCallback_event);
}

void DevelopmentStore::getGameServers() {
  std::string url = g_config.GAME_URL + "servers/" + getConfigParam("opid", "") + ".json";
  engine().http().get(url, [](const HttpResult& result) {
    qx_eventManager->queueEvent(comSdk_getGameServerCallback_event, readServerList(result.isGood() ? result.body : ""));
  });
}

void DevelopmentStore::pay(const StorePurchase& purchase) {
  engine().http().post(g_config.GAME_URL + "pay", {{"account", account_}, {"product", purchase.productId}},
                       [](const HttpResult& result) {
                         if (!result.isGood()) trace("the store didn't take the purchase: %s", result.error.c_str());
                       });
}

void DevelopmentStore::setGameData(GameDatum datum, const std::string& value) {
  if (datum == GameDatum::AccountId) account_ = value;
}

void DevelopmentStore::onGameEvent(const std::string& name) { trace("the store hears: %s", name.c_str()); }

std::string DevelopmentStore::getConfigParam(const std::string& key, const std::string& otherwise) const {
  return key == "opid" ? "2120" : key == "sdkId" ? "1" : otherwise;
}

}  // namespace zaro
