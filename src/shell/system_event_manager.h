// Where every part of the game asks for a screen, a scene or a fight, by name (shell/open/):
//
//   g_systemEventManager->openUI(UI_ROLE, RoleOpen{.hero = hero});
//
// Requests do nothing before the login has started the game and after the logout has ended it.
#pragma once
#include <memory>
#include <string>

#include "shell/open_args.h"

namespace zaro {

class BaseUI;
class RPGGame;
struct FightData;

class SystemEventManager {
 public:
  SystemEventManager();
  ~SystemEventManager();

  void openUI(const std::string& name, const OpenArgs& data = {}) const;
  void closeUI(BaseUI* screen = nullptr) const;  // the given screen, the open pop-up, or the one on top
  void closeAllUI() const;
  void openScene(const std::string& name, const OpenArgs& data = {}) const;
  // At once; FunctionType::openFight asks the server first.
  void openFight(const std::shared_ptr<FightData>& fight) const;
  void playerUpgrade() const;  // shows a level-up that waits for its turn
  BaseUI* getFirstUI() const;  // the screen on top, or null

  // The login has filled the player model: makes the shell (g_RPGGame) and opens the city.
  void startGame();
  // Takes everything down that belongs to the player who was logged in.
  void endGame();

 private:
  std::unique_ptr<RPGGame> game_;
};

extern SystemEventManager* g_systemEventManager;

}  // namespace zaro
