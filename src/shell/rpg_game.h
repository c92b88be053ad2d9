// The running game of one login: the stack of open screens, the pop-up, the current scene, and what features keep for
// the player who is logged in. Ask it through g_systemEventManager.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "model/fight_end.h"
#include "shell/base_ui.h"
#include "shell/basic_scene.h"
#include "shell/ui_layer.h"

namespace zaro {

// True when the last screen has closed, false when one opens.
inline constexpr Event<bool> SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT{"SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT"};
// The logout is done: the connection may go and the login scene come.
inline constexpr Event<> logout_game_event{"logout_game_event"};

class LoadingManager;

class RPGGame : public EventTarget {
 public:
  RPGGame();
  ~RPGGame();
  void start();  // opens the first scene, once g_systemEventManager answers

  void switchUI(const std::string& name, const OpenArgs& data);
  void closeUI(BaseUI* screen);
  void closeAllUI();
  bool switchScene(const std::string& name, const OpenArgs& data, bool force = false);
  void openFight(const std::shared_ptr<FightData>& fight);
  void playerUpgrade();
  void LogoutGame();

  BaseUI* getFirstUI() const { return uiAry_.empty() ? nullptr : uiAry_.back().get(); }
  const std::vector<Ref<BaseUI>>& uiAry() const { return uiAry_; }  // bottom first; each knows its name
  BaseUI* popui() const { return popups_->popui(); }
  BasicScene* scene() const { return scene_.get(); }
  const std::string& sceneName() const { return sceneName_; }
  bool isInFight() const { return isInFight_; }

 private:
  void openPopupUI(const std::string& name, const OpenArgs& data);
  void closePopupUI();
  void open(const std::string& name, const OpenArgs& data);
  void raise(size_t index);
  void closeTop();
  void onFightEnter() { isInFight_ = true; }
  void onFightEnd(const FightEnd&) { isInFight_ = false; }

  std::vector<std::shared_ptr<void>> session_;
  Ref<M_UILayer> uiLayer_;
  Ref<AlertLayer> popups_;
  Ref<MMNode> gameUI_, announcements_;
  std::vector<Ref<BaseUI>> uiAry_;
  Ref<BasicScene> scene_;
  Weak<LoadingManager> loading_;  // covers one that loads in steps
  std::string sceneName_;
  bool isInFight_ = false;
};

extern RPGGame* g_RPGGame;  // from login to logout

}  // namespace zaro
