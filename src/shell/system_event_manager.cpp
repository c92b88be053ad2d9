/*
 * Passes requests for screens, scenes and fights on to the running game, and owns that game from
 * `startGame` to `endGame`. Without a game the requests are dropped and `getFirstUI` gives null.
 */
#include "shell/system_event_manager.h"

#include "base/log.h"
#include "engine/engine.h"
#include "engine/scheduler.h"
#include "shell/rpg_game.h"

namespace zaro {

SystemEventManager* g_systemEventManager = nullptr;

SystemEventManager::SystemEventManager() = default;
SystemEventManager::~SystemEventManager() { endGame(); }

void SystemEventManager::openUI(const std::string& name, const OpenArgs& data) const {
  trace("[ui] opens %s", name.c_str());
  if (game_) game_->switchUI(name, data);
}
void SystemEventManager::closeUI(BaseUI* screen) const {
  if (game_) game_->closeUI(screen);
}
void SystemEventManager::closeAllUI() const {
  if (game_) game_->closeAllUI();
}
void SystemEventManager::openScene(const std::string& name, const OpenArgs& data) const {
  trace("[ui] opens %s", name.c_str());
  if (game_) game_->switchScene(name, data);
}
void SystemEventManager::openFight(const std::shared_ptr<FightData>& fight) const {
  if (game_) game_->openFight(fight);
}
void SystemEventManager::playerUpgrade() const {
  if (game_) game_->playerUpgrade();
}
BaseUI* SystemEventManager::getFirstUI() const { return game_ ? game_->getFirstUI() : nullptr; }

void SystemEventManager::startGame() {
  // A game still running is ended first, so two never receive requests. The new one is stored
  // before `start`, so requests made during the start already reach it.
  endGame();
  game_ = std::make_unique<RPGGame>();
  game_->start();
}

void SystemEventManager::endGame() {
  if (!game_) return;
  // The logout runs while `game_` is still set. After that the pointer is empty at once, but the
  // object lives until the scheduler drops the callback. The destructor takes this path too, so
  // with a game running the scheduler must outlive this manager.
  game_->LogoutGame();
  // One of its own listeners may have asked for the end.
  engine().scheduler().nextFrame([old = std::shared_ptr<RPGGame>(std::move(game_))] {});
}

}  // namespace zaro
