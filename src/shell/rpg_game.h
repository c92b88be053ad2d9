// The shell of the running game: the stack of open screens, the pop-up, the current scene. Made after each login.
#pragma once
#include <string>
#include <vector>

#include "qx/event_manager.h"
#include "shell/base_ui.h"
#include "shell/basic_scene.h"

namespace zaro {

// True when the last screen has closed, false when one opens.
inline constexpr Event<bool> SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT{"SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT"};

class RPGGame : public EventTarget {
 public:
  RPGGame();
  ~RPGGame();

  void switchUI(const std::string& name, const OpenArgs& data);
  void switchScene(const std::string& name, const OpenArgs& data, bool force = false);
  void closeAllUI();
  void LogoutGame();

  BaseUI* getFirstUI() const { return uiAry_.empty() ? nullptr : uiAry_.back().get(); }
  const std::vector<Ref<BaseUI>>& uiAry() const { return uiAry_; }
  BasicScene* scene() const { return scene_.get(); }
  const std::string& sceneName() const { return sceneName_; }

 private:
  void closeTop();
  void open(const std::string& name, const OpenArgs& data);

  std::vector<Ref<BaseUI>> uiAry_;  // bottom first; each knows its name
  Ref<BasicScene> scene_;
  std::string sceneName_;
};

extern RPGGame* g_RPGGame;

}  // namespace zaro
