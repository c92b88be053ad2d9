#include "app/game_link.h"

#include "engine/engine.h"
#include "engine/platform.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "services/sdk_manager.h"
#include "services/server_time.h"

namespace zaro {

constexpr float kHeartbeat = 30;
constexpr float kLongestSleep = 300;  // then a phone in the background gives its connection up

GameLink::GameLink(std::string username, std::string token) : username_(std::move(username)), token_(std::move(token)) {
  g_socketListener->addEventListener(this, &GameLink::onHeartbeat);
  g_socketListener->addEventListener(this, &GameLink::onChange);
  g_socketListener->addEventListener(this, &GameLink::onChanges);
  g_socketListener->addEventListener(this, &GameLink::onHero);
  g_socketManager->setRelogin([this](auto done) { relogin(std::move(done)); });
  g_socketManager->display.askReconnect = [this] { askReconnect(); };
  heartbeat();
  beat_ = engine().scheduler().every(kHeartbeat, [this] { heartbeat(); });
}

GameLink::~GameLink() {
  if (!g_socketManager) return;
  g_socketManager->display.askReconnect = {};
  g_socketManager->setRelogin({});
  g_socketManager->removeConnect(MMNetManager::SERVER_GAME);
}

void GameLink::heartbeat() {
  proto::HeartbeatReq beat;
  beat.set_time(g_timeManager->getTime());
  g_socketManager->sendMsg(beat, {.noWait = true});
}

void GameLink::onHeartbeat(const proto::HeartbeatRes& reply) {
  if (reply.has_time()) g_timeManager->setTime(reply.time());
}

void GameLink::onChange(const proto::ChangeNotification& change) { g_roleData->receiveChange(change); }
void GameLink::onChanges(const proto::ChangeNotifications& changes) {
  for (auto& change : changes.notifications()) g_roleData->receiveChange(change);
}
void GameLink::onHero(const proto::NewHeroNtf& gained) { g_roleData->getHero(gained.hero()); }

// --- the link is lost

void GameLink::relogin(std::function<void(bool)> done) {
  login_ = std::make_unique<LoginSocketData>(LoginSocketData::Options{
      .username = username_, .token = token_, .isReconnect = true, .done = [this, done = std::move(done)](bool ok) {
        if (ok && question_) question_->clear();
        done(ok);
      }});
}

void GameLink::askReconnect() {
  if (MMAlert::current()) return;  // why it failed; the next request tries again
  question_ = MMAlert::show(getTxt("c00152"), {.ok = [] { g_socketManager->autoConnect(); }, .isCancel = true});
}

// --- the device

void GameLink::onBackground() {
  g_sdkManager->onGameEvent("pauseGame");
  if (engine().platform().os != Os::Android) return;
  sleep_ = engine().scheduler().after(kLongestSleep, [] { g_socketManager->removeConnect(MMNetManager::SERVER_GAME); });
}

void GameLink::onForeground() {
  sleep_.cancel();
  g_sdkManager->onGameEvent("resumeGame");
  heartbeat();  // logs in again when the link has gone meanwhile
}

}  // namespace zaro
