/*
 * Picks the class that stands for the store and turns its answers into game events. OneSDKBridge
 * packs an answer as JSON text and gives it to onNativeCallBack one frame later; sdk_ then passes
 * the data to the handler registered in the constructor, which raises an event or takes down the
 * waiting layer. SuperSDKBridge asks an HTTP service for its server list and dispatches the list
 * event directly from the reply.
 */
#include "app/sdk_config.h"

#include <ctime>

#include "app/operator_file.h"
#include "base/development_key.h"
#include "base/digest.h"
#include "base/json_text.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/http.h"
#include "engine/scheduler.h"
#include "services/config.h"

namespace zaro {

using Json = nlohmann::json;

constexpr float kWaitShade = 0.7f * 255;

SdkTarget sdkTarget(const std::string& language, Os os) {
  return language == "tw" && os != Os::Windows ? SdkTarget::One : SdkTarget::Default;
}

std::unique_ptr<SdkManager> makeSdkManager(SdkTarget target, const std::string& player) {
  if (target == SdkTarget::One) return std::make_unique<OneSDKBridge>(player);
  if (target == SdkTarget::Super) return std::make_unique<SuperSDKBridge>(player);
  return std::make_unique<DevelopmentStore>(player);
}

// --- one entry for all answers

static StoreLogin readLogin(const std::string& data) {
  // With exceptions off, text that isn't JSON gives a discarded value; is_object() is then false
  // and user stays null instead of value() throwing.
  Json login = Json::parse(data, nullptr, false);
  Json user = login.is_object() ? login.value("userinfo", Json()) : Json();
  return {textOf(user, "user_id"), textOf(login, "osdk_ticket")};
}

OneSDKBridge::OneSDKBridge(std::string player) : DevelopmentStore(std::move(player)) {
  sdk_.setInitHandler([](const std::string&) { qx_eventManager->queueEvent(comSdk_initCallback_event); });
  sdk_.setCheckVersionHandler(
      [](const std::string&) { qx_eventManager->queueEvent(comSdk_checkVersionCallback_event); });
  sdk_.setLoginPlatformHandler(
      [](const std::string& data) { qx_eventManager->dispatchEvent(comSdk_loginCallback_event, readLogin(data)); });
  sdk_.setFastLoginHandler(
      [](const std::string& data) { qx_eventManager->dispatchEvent(comSdk_fastLoginCallback_event, readLogin(data)); });
  sdk_.setLogoutHandler([this](const std::string&) { logout(); });
  sdk_.setExitGameHandler([](const std::string&) { qx_eventManager->dispatchEvent(comSdk_exitGameCallback_event); });
  sdk_.setGameServerHandler([](const std::string& data) {
    qx_eventManager->dispatchEvent(comSdk_getGameServerCallback_event, readServerList(data));
  });
  sdk_.setPayHandler([this](const std::string&) {
    if (wait_) wait_->dispose();
    wait_ = nullptr;
  });
}

OneSDKBridge::~OneSDKBridge() {
  // If the bridge goes before a payment is answered, tellLater drops the answer and the pay
  // handler doesn't run, so the layer is taken down here.
  if (wait_) wait_->dispose();
}

void OneSDKBridge::onNativeCallBack(const std::string& text) const {
  constexpr std::string_view kEnd = "CallBack";
  Json envelope = Json::parse(text, nullptr, false);
  std::string function = textOf(envelope, "funcName");
  if (!function.ends_with(kEnd)) return trace("the store's SDK said nothing known: %s", function.c_str());
  // "onLoginPlatformCallBack" loses its last 8 characters and reaches sdk_ as "onLoginPlatform";
  // the data stays text for the handler to parse.
  sdk_.tell(function.substr(0, function.size() - kEnd.size()), textOf(envelope, "data"));
}

void OneSDKBridge::tellLater(const std::string& function, const std::string& data) const {
  std::string text = Json{{"funcName", function}, {"data", data}}.dump();
  // alive_ dies with the bridge, so lock() fails and the answer is dropped if the bridge is gone
  // by the next frame; without it, this would dangle.
  engine().scheduler().nextFrame([this, text, alive = std::weak_ptr(alive_)] {
    if (alive.lock()) onNativeCallBack(text);
  });
}

void OneSDKBridge::onInitLogin() {
  tellOrders();
  tellLater("onInitCallBack", "");
  tellLater("onCheckVersionCallBack", "");
}

// The login data is dumped to text and then put as a string into the envelope, so it is parsed
// twice: by onNativeCallBack and by readLogin.
void OneSDKBridge::answer(const std::string& account) const {
  tellLater(
      "onLoginPlatformCallBack",
      Json{{"userinfo", {{"user_id", account}}}, {"osdk_ticket", engine().platform().ownId("ACCOUNT_TOKEN")}}.dump());
}

void OneSDKBridge::getGameServers() {
  readOperatorFile("servers/$.json", "", nullptr, [this, alive = std::weak_ptr(alive_)](const std::string& text) {
    if (alive.lock()) tellLater("onGetGameServerCallBack", text);
  });
}

void OneSDKBridge::pay(const StorePurchase& purchase) {
  if (wait_) wait_->dispose();
  wait_ = MMAloneLayer::create(kWaitShade);
  wait_->show();
  DevelopmentStore::pay(purchase);
  tellLater("onPayCallBack", "{}");
}

// --- the signed list

std::string SuperSDKBridge::getConfigParam(const std::string& key, const std::string& otherwise) const {
  return key == "sdkId" ? "0" : OneSDKBridge::getConfigParam(key, otherwise);
}

std::string SuperSDKBridge::serverListRequest(const std::string& operatorId, double seconds) {
  std::string query =
      "columns=ip|is_active|is_recommend|server_url|server_port|socket_domain|socket_port&gameId=1&gameOpId=" +
      operatorId + "&isAll=1&isGzip=0&opId=" + operatorId + "&serverId=0&time=" + toText(seconds);
  // The sign is the MD5 of the query with the key appended, so the query must be sent exactly as
  // hashed: the order of its fields counts, and sign itself comes last, outside the hash.
  return query + "&sign=" + md5(query + kServerListSignKey);
}

void SuperSDKBridge::getGameServers() {
  std::string url = g_config.GAME_URL + "ServerList";
  std::string query = serverListRequest(getConfigParam("opid", "2120"), double(std::clock()) / CLOCKS_PER_SEC);
  trace("获取服务器列表地址： >> %s %s", url.c_str(), query.c_str());
  engine().http().send({.url = url, .post = true, .body = query, .done = [](const HttpResult& result) {
                          if (!result.isGood()) trace("no server list: %s", result.error.c_str());
                          Json list = Json::parse(result.isGood() ? result.body : "", nullptr, false);
                          // The event goes out after a failed request too: the empty body parses
                          // to a discarded value, so whoever waits for the list still gets an
                          // answer.
                          qx_eventManager->dispatchEvent(comSdk_getGameServerCallback_event,
                                                         readServerList(textOf(list, "data")));
                        }});
}

}  // namespace zaro
