// Where every part of the game asks for a screen, a scene or a fight, by name (screen_names.h):
//
//   g_systemEventManager->openUI(UI_ROLE, RoleOpen{.entry = hero});
//
// Requests do nothing before the login has made the shell.
#pragma once
#include <functional>
#include <string>

#include "shell/open_args.h"

namespace zaro {

class BaseUI;

struct ShellRequests {
  std::function<void(const std::string& name, const OpenArgs& data)> ui, scene;
  std::function<void(const OpenArgs& fight)> fight;
  std::function<void()> upgrade;
  std::function<BaseUI*()> firstUI;
};

class SystemEventManager {
 public:
  void setEvetCompleteFun(ShellRequests shell) { shell_ = std::move(shell); }

  void openUI(const std::string& name, const OpenArgs& data = {}) const {
    if (shell_.ui) shell_.ui(name, data);
  }
  void closeUI(BaseUI* screen = nullptr) const;  // the given screen, the open pop-up, or the one on top
  void closeAllUI() const { openUI("closeAllUI"); }
  void openScene(const std::string& name, const OpenArgs& data = {}) const {
    if (shell_.scene) shell_.scene(name, data);
  }
  void openFight(const OpenArgs& fight) const {
    if (shell_.fight) shell_.fight(fight);
  }
  void playerUpgrade() const {
    if (shell_.upgrade) shell_.upgrade();
  }
  BaseUI* getFirstUI() const { return shell_.firstUI ? shell_.firstUI() : nullptr; }  // the screen on top, or null

 private:
  ShellRequests shell_;
};

extern SystemEventManager* g_systemEventManager;

}  // namespace zaro
