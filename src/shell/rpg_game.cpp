#include "shell/rpg_game.h"

#include <algorithm>

#include "base/log.h"
#include "engine/engine.h"
#include "services/game_manager.h"
#include "shell/feature_registry.h"
#include "shell/layer_manager.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"

namespace zaro {

RPGGame* g_RPGGame = nullptr;

RPGGame::RPGGame() {
  g_systemEventManager->setEvetCompleteFun({
      .ui = [this](auto& name, auto& data) { switchUI(name, data); },
      .scene = [this](auto& name, auto& data) { switchScene(name, data); },
      .fight =
          [this](auto& fight) {
            closeAllUI();
            switchScene(SCENE_BATTLE, fight, true);
          },
      .upgrade = {},
      .firstUI = [this] { return getFirstUI(); },
  });
}

RPGGame::~RPGGame() {
  if (g_systemEventManager) g_systemEventManager->setEvetCompleteFun({});
}

void RPGGame::switchUI(const std::string& name, const OpenArgs& data) {
  if (name == "closeAllUI") return closeAllUI();
  AlertLayer& alerts = *g_LayerManager->alertLayer;
  if (name.empty()) {
    if (alerts.popui()) return alerts.remPopUI();
    if (uiAry_.empty()) return;
    BaseUI* const* named = data.get<BaseUI*>();
    if (!named || *named == uiAry_.back()) return closeTop();
    std::erase_if(uiAry_, [&](auto& screen) { return screen == *named; });
    return;
  }
  if (name == UI_DIG || name == UI_Strength) {
    if (auto screen = g_features->makeScreen(name, data)) {
      screen->show();
      alerts.addPopUI(screen);
    }
    return;
  }
  if (!uiAry_.empty() && uiAry_.back()->modelName == name) return;
  auto below = std::find_if(uiAry_.begin(), uiAry_.end(), [&](auto& screen) { return screen->modelName == name; });
  if (below == uiAry_.end()) return open(name, data);
  Ref<BaseUI> old = uiAry_.back();
  std::rotate(below, below + 1, uiAry_.end());
  old->hide();
  uiAry_.back()->show();
  uiAry_.back()->setZOrder(old->zOrder() + 1);
}

void RPGGame::open(const std::string& name, const OpenArgs& data) {
  int z = uiAry_.empty() ? 0 : uiAry_.back()->zOrder() + 1;
  if (!uiAry_.empty()) uiAry_.back()->hide();
  Ref<BaseUI> screen = g_features->makeScreen(name, data);
  if (!screen) {
    if (!uiAry_.empty()) uiAry_.back()->show();
    return;
  }
  screen->modelName = name;
  uiAry_.push_back(screen);
  qx_eventManager->dispatchEvent(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, false);
  g_LayerManager->uiLayer->addUI(screen);
  screen->setZOrder(z);
}

void RPGGame::closeTop() {
  Ref<BaseUI> top = uiAry_.back();
  uiAry_.pop_back();
  top->close();
  if (!uiAry_.empty()) return uiAry_.back()->show();
  g_LayerManager->uiLayer->showMask(false);
  g_LayerManager->uiLayer->showSmallResHdr(sceneName_ == SCENE_CONSORTIA_BATTLE);
  qx_eventManager->dispatchEvent(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, true);
}

void RPGGame::closeAllUI() {
  for (auto& screen : std::exchange(uiAry_, {})) screen->close();
  g_LayerManager->uiLayer->showMask(false);
  qx_eventManager->dispatchEvent(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, true);
}

void RPGGame::switchScene(const std::string& name, const OpenArgs& data, bool force) {
  g_gameManager->isBattleScene = name == SCENE_BATTLE;
  if (!force && name == sceneName_) return;
  Ref<BasicScene> scene = g_features->makeScene(name);
  if (!scene) return;
  sceneName_ = name;
  scene_ = scene;
  g_LayerManager->mainUILayer->setVisible(scene->showsMainScreen());
  engine().director().replaceScene(scene);
  scene->initByData(data, {});
}

void RPGGame::LogoutGame() {
  if (scene_) scene_->onLogOut();
  closeAllUI();
  if (scene_) scene_->onClearRoleAll();
  g_features->logout();
  g_LayerManager->clearAll();
  releaseListeners();
}

}  // namespace zaro
