#include "app/game_link.h"

#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "model/my_group_info_data.h"
#include "model/role_data.h"
#include "proto/change.pb.h"
#include "proto/heroes.pb.h"
#include "proto/profile.pb.h"
#include "services/app_events.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/sdk_manager.h"
#include "services/server_time.h"

namespace zaro {

constexpr float kHeartbeat = 30;
constexpr int64_t kLongestSleep = 300'000;  // milliseconds in the background; then a phone takes a new connection

GameLink::GameLink(std::string username, std::string token) : username_(std::move(username)), token_(std::move(token)) {
  g_socketListener->addEventListener(this, &GameLink::onHeartbeat);
  // A new name comes with the whole record only.
  g_socketListener->addEventListener(proto::RenameRes::descriptor(), this, [this](const Message&, int status) {
    if (status == 0) onDoubt();
  });
  g_socketManager->setRelogin([this] { relogin(); });
  g_socketListener->addEventListener(this, &GameLink::onKick);
  g_socketManager->display.askReconnect = [this] { askReconnect(); };
  qx_eventManager->addEventListener(CLIENT_ERROR, this, &GameLink::showErrorAlert);
  qx_eventManager->addEventListener(RECORD_IN_DOUBT, this, &GameLink::onDoubt);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &GameLink::onRecord);
  waitForDay();
  beat();
}

GameLink::~GameLink() {
  if (!g_socketManager) return;
  g_socketManager->display.askReconnect = {};
  g_socketManager->setRelogin({});
  g_socketManager->removeConnect(MMNetManager::SERVER_GAME);
}

void GameLink::beat() {
  heartbeat();
  beat_ = engine().scheduler().every(kHeartbeat, [this] { heartbeat(); });
}

void GameLink::heartbeat() {
  proto::HeartbeatReq beat;
  beat.set_time(g_timeManager->getTime());
  g_socketManager->sendMsg(beat, {.noWait = true});
}

// --- the record

// Asks for the whole record, as after a new login. The server answers in order, so the record also holds what a lost
// answer to an earlier request would have told.
void GameLink::askRecord(bool quietly) {
  auto keep = [](const proto::PlayerRes& reply) {
    g_roleData->updateData(reply, true);
    qx_eventManager->dispatchEvent(GAME_PLAYER_LOGIN_SUCCESS_EVENT);
  };
  g_socketManager->request<proto::PlayerRes>(proto::PlayerReq(), this, keep, {},
                                             {.noWait = quietly, .safeToRepeat = true});
}

void GameLink::onRecord() {
  askLater_.cancel();  // the player is logged in again
  if (question_) question_->clear();
  waitForDay();
}

// Outside a battle the player waits for the record, so that he taps nothing by an old price.
void GameLink::onDoubt() { askRecord(g_gameManager->isBattleScene); }

// With a new day all attempts and prices begin anew. Not everybody asks in the same second.
void GameLink::waitForDay() {
  constexpr int64_t kSpread = 4;
  int64_t ends = g_roleData->record().stats().deadline(), now = g_timeManager->getTime();
  day_.cancel();
  if (ends > now) {
    day_ = engine().scheduler().after(float(ends - now) + float(1 + g_roleData->player.id % kSpread),
                                      [this] { askRecord(true); });
  }
}

void GameLink::onHeartbeat(const proto::HeartbeatRes& reply) {
  if (reply.has_time()) {
    g_timeManager->setTime(reply.time());
    if (g_roleData->mainSceneData.isFirstHeart) g_roleData->mainSceneData.refreshBagScene(false);
  }
  // A device that slept may have missed the hour.
  int64_t ends = g_roleData->record().stats().deadline();
  if (ends && g_timeManager->getTime() >= ends) askRecord(true);
  else waitForDay();
}

// --- the link is lost

void GameLink::relogin() {
  login_ = nullptr;  // an earlier attempt ends before the next one begins
  LoginSocketData::Options options{.username = username_, .token = token_, .isReconnect = true};
  options.done = [this](bool in) {
    if (in) beat();
  };
  options.refused = [this](const std::string& why) { sendAway(why); };
  login_ = std::make_unique<LoginSocketData>(std::move(options));
}

// The session is over, whatever stands on the screen: the login scene tells why.
void GameLink::sendAway(const std::string& why) {
  whySentAway = why;
  g_socketManager->setRelogin({});
  g_socketManager->removeConnect(MMNetManager::SERVER_GAME);
  qx_eventManager->queueEvent(comSdk_logoutCallback_event);
}

void GameLink::askReconnect() {
  if (MMAlert::current()) {  // the player answers that first
    constexpr float kLook = 0.5f;
    askLater_ = engine().scheduler().after(kLook, [this] { askReconnect(); });
    return;
  }
  question_ = MMAlert::show(getTxt("c00152"),
                            {.ok = [] { g_socketManager->autoConnect(); }, .isCancel = true, .target = nullptr});
}

// After an error of the client nothing more is sent; the player can only go back to the login.
void GameLink::showErrorAlert() {
  g_socketManager->setRelogin({});
  g_socketManager->removeConnect(MMNetManager::SERVER_GAME);
  MMAlert::show(getTxt("client_error"),
                {.ok = [] { qx_eventManager->queueEvent(comSdk_logoutCallback_event); }, .target = nullptr});
}

// --- the device

void GameLink::onBackground() {
  Os os = engine().platform().os;
  if (os == Os::IPhone || os == Os::IPad) g_groupInfo->resetNotification(true);  // now it can tell of full energy
  hiddenAt_ = engine().clock().millis();
}

void GameLink::onForeground() {
  // In the background no timer ran that could have closed the old connection.
  if (engine().platform().os == Os::Android && engine().clock().millis() - hiddenAt_ > kLongestSleep)
    g_socketManager->removeConnect(MMNetManager::SERVER_GAME);
  heartbeat();  // logs in again when the link has gone meanwhile
}

}  // namespace zaro
