/*
 * Stands in for a real store: accounts are typed names, and purchases go by HTTP to the first
 * patch address. Answers to a login are queued as events, so they arrive after the call that asked
 * for them has ended. Paid orders are kept in the key-value store, and tellOrders() sends them one
 * at a time, oldest first, until the server has acknowledged them.
 */
#include "app/development_store.h"

#include <random>

#include "app/account_panel.h"
#include "app/operator_file.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/http.h"
#include "engine/key_value_store.h"
#include "engine/platform.h"
#include "services/config.h"
#include "services/language_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

constexpr char kOrders[] = "STORE_ORDERS";  // paid, and not yet heard of by the game server; a line each
constexpr float kBetweenTries = 5;

DevelopmentStore::~DevelopmentStore() { engine().http().cancel(request_); }

void DevelopmentStore::onInitLogin() {
  // Orders that an earlier run couldn't deliver are still in the store and go out now.
  tellOrders();
  qx_eventManager->queueEvent(comSdk_initCallback_event);
  checkVersion();
}

void DevelopmentStore::fastLogin() {
  std::string guest = engine().platform().deviceId();
  qx_eventManager->queueEvent(comSdk_fastLoginCallback_event, {guest, engine().platform().ownId("ACCOUNT_TOKEN")});
}

void DevelopmentStore::openForum() { openURL(g_config.GAME_URL + "forum/"); }
void DevelopmentStore::enterCustomerService() { openURL(g_config.GAME_URL + "service/"); }
void DevelopmentStore::showMessage(const std::string& text) { MMAlert::show(text); }

void DevelopmentStore::exitSDK() {
  MMAlert::show(getTxt("store_leave"), {.ok = [] { engine().quit(); }, .isCancel = true, .target = nullptr});
}

void DevelopmentStore::answer(const std::string& account) const {
  qx_eventManager->queueEvent(comSdk_loginCallback_event, {account, engine().platform().ownId("ACCOUNT_TOKEN")});
}

void DevelopmentStore::showLogin() {
  // The name from the settings serves once. After logout() the remembered name is blank too, so
  // the panel opens and another account can be typed.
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
  readOperatorFile("servers/$.json", "", nullptr, [](const std::string& text) {
    qx_eventManager->queueEvent(comSdk_getGameServerCallback_event, readServerList(text));
  });
}

// What is paid is told until it has arrived. Each order has a number, so that it counts once; the server answers with
// it, which no login page of a network on the way does.
void DevelopmentStore::pay(const StorePurchase& purchase) {
  auto& store = engine().store();
  std::random_device random;
  store.setString(kOrders, store.getString(kOrders) + format("order=%08x%08x", unsigned(random()), unsigned(random())) +
                               "&account=" + HttpClient::encode(account_) +
                               "&product=" + HttpClient::encode(purchase.productId) + "\n");
  // Written out before anything is sent, so that the order outlives a crash or a lost connection.
  store.flush();
  tellOrders();
}

void DevelopmentStore::tellOrders() {
  std::string orders = engine().store().getString(kOrders);
  // With a request under way there is nothing to do here: its answer calls this again, at once or
  // after a pause.
  if (request_ || orders.empty()) return;
  HttpRequest request;
  request.url = g_config.GAME_URL + "pay";
  request.post = true;
  request.body = orders.substr(0, orders.find('\n'));
  request.done = [this, order = request.body](const HttpResult& result) {
    request_ = 0;
    auto& store = engine().store();
    // For a line that begins with order=12ab&account= the body must be exactly 12ab; any other
    // answer leaves the order in the store and tries again after five seconds.
    if (!result.isGood() || "order=" + result.body != order.substr(0, order.find('&'))) {
      trace("a purchase hasn't arrived: %s", result.error.c_str());
      again_ = engine().scheduler().after(kBetweenTries, [this] { tellOrders(); });
      return;
    }
    // Read anew, because pay() may have added lines meanwhile. They go to the end, so this order
    // is still the first, and the 1 takes its line break.
    store.setString(kOrders, store.getString(kOrders).substr(order.size() + 1));
    store.flush();
    qx_eventManager->dispatchEvent(comSdk_payCallback_event, order);
    tellOrders();
  };
  request_ = engine().http().send(std::move(request));
}

void DevelopmentStore::setGameData(GameDatum datum, const std::string& value) {
  if (datum == GameDatum::AccountId) account_ = value;
}

void DevelopmentStore::onGameEvent(const std::string& name) { trace("the store hears: %s", name.c_str()); }

std::string DevelopmentStore::getConfigParam(const std::string& key, const std::string& otherwise) const {
  return key == "opid" ? "2120" : key == "sdkId" ? "1" : otherwise;
}

}  // namespace zaro
