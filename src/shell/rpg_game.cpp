/*
 * Runs the stack of screens, the one pop-up and the change of scenes. uiAry_ holds the screens
 * with the top one last; switchUI sends a name to the pop-up, raises a screen that is open
 * already, or makes a new one. Closing works from the top, and when the last screen goes, the
 * scene's own bars are told to return. A fight clears the stack and forces its scene. The
 * constructor must have run before start, and LogoutGame takes everything down in an order that
 * its later steps depend on.
 */
#include "shell/rpg_game.h"

#include <algorithm>
#include <exception>

#include "base/log.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/pace.h"
#include "engine/preparing.h"
#include "engine/scheduler.h"
#include "engine/sprite.h"
#include "model/level_manager.h"
#include "net/net_manager.h"
#include "services/colors.h"
#include "services/config.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "services/sdk_manager.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/game_news.h"
#include "shell/guide/guide.h"
#include "shell/guide/story_manager.h"
#include "shell/happy_landing_layer.h"
#include "shell/loading_manager.h"
#include "shell/merchants.h"
#include "shell/open/main_scene_open.h"
#include "shell/scene_names.h"
#include "widgets/gui_creator.h"

namespace zaro {

RPGGame* g_RPGGame = nullptr;

RPGGame::RPGGame() {
  g_RPGGame = this;
  uiLayer_ = make<M_UILayer>();
  uiLayer_->setName("M_UILayer");
  g_LayerManager->uiLayer->addChild(uiLayer_, nullptr);
  g_uiLayer = uiLayer_.get();
  popups_ = make<AlertLayer>();
  g_LayerManager->alertLayer->addChild(popups_, nullptr);
  session_ = g_features->makeSession();
  announcements_ = make<HappyLandingLayer>();
  g_LayerManager->happyLandingLayer->addChild(announcements_, nullptr);
  qx_eventManager->addEventListener(FIGHT_ENTER, this, &RPGGame::onFightEnter);
  qx_eventManager->addEventListener(FIGHT_END, this, &RPGGame::onFightEnd);
}

RPGGame::~RPGGame() {
  // After a logout the pointer may already belong to the next game, so only its own is cleared.
  if (g_RPGGame == this) g_RPGGame = nullptr;
}

void RPGGame::start() {
  gameUI_ = g_features->makeMainScreen();
  if (gameUI_) g_LayerManager->mainUILayer->addChild(gameUI_, nullptr);
  if (!g_guide->opensGame() && g_features->hasScene(SCENE_MAIN)) switchScene(SCENE_MAIN, {});
  else g_LayerManager->mainUILayer->setVisible(false);  // the guide opens the first scene
  if (g_config.SHOW_TEST_BTN) {
    add_btn(g_load_ui + "angel_type_icon_1.png", "btn_test", 200, g_gameManager->sceneHeight - 100,
            g_LayerManager->maskLayer.get())
        ->setOnClickHandlerWithSound([] { g_functionType->openUIByIdNotCheck(FunctionType::NPC_TOWER); });
  }
  g_guide->resume();
  // False when the guide has opened another scene or none.
  if (sceneName_ == SCENE_MAIN) playerUpgrade();
  g_socketManager->sendMsg(proto::GameStartedReq(), {.noWait = true});
}

// What nobody shows any more is let go a moment later, when its nodes are gone.
static void removeUnusedSoon() {
  engine().scheduler().later(0.5f, [] { removeUnused(); });
}

// --- screens

void RPGGame::switchUI(const std::string& name, const OpenArgs& data) {
  if (g_features->isPopup(name)) return openPopupUI(name, data);
  // A screen that is open already comes up as it stands: `data` doesn't reach it.
  for (size_t i = 0; i < uiAry_.size(); ++i)
    if (uiAry_[i]->modelName == name) return raise(i);
  open(name, data);
}

void RPGGame::open(const std::string& name, const OpenArgs& data) {
  // The old screen is hidden before the new one is made, and shown again if none comes of it.
  Ref<BaseUI> old = getFirstUI();
  if (old) old->hide();
  Ref<BaseUI> screen = g_features->makeScreen(name, data);
  if (!screen) {
    if (old) old->show();
    return;
  }
  // switchUI finds the screen by this name, and the guide's points are cleared by it.
  screen->modelName = name;
  uiAry_.push_back(screen);
  qx_eventManager->dispatchEvent(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, false);
  uiLayer_->addUI(screen);
  screen->setZOrder(old ? old->zOrder() + 1 : 0);
  g_sdkManager->closeFloatWindow();  // the store's button stays out of the screens' way
}

// `index` must come from uiAry_. Raising 0 in [A, B, C] gives [B, C, A]: C hides, A shows one
// level above C, and the others keep their order.
void RPGGame::raise(size_t index) {
  Ref<BaseUI> old = uiAry_.back();
  if (index + 1 == uiAry_.size()) return;
  std::rotate(uiAry_.begin() + long(index), uiAry_.begin() + long(index) + 1, uiAry_.end());
  old->hide();
  uiAry_.back()->show();
  uiAry_.back()->setZOrder(old->zOrder() + 1);
}

// An open pop-up takes the call, whichever screen was meant. Null means the top screen, and a
// screen that isn't in the stack is ignored.
void RPGGame::closeUI(BaseUI* screen) {
  if (popui()) return closePopupUI();
  if (uiAry_.empty()) return;
  if (!screen || screen == uiAry_.back()) return closeTop();
  // A screen that another one covers goes without its closing movement.
  auto at = std::find(uiAry_.begin(), uiAry_.end(), screen);
  if (at == uiAry_.end()) return;
  Ref<BaseUI> covered = *at;
  uiAry_.erase(at);
  covered->removeFromParent();
}

// No screen lies over the scene any more.
static void uncover(const std::string& scene) {
  g_uiLayer->showMask(false);
  g_uiLayer->showSmallResHdr(scene == SCENE_CONSORTIA_BATTLE);
  qx_eventManager->dispatchEvent(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, true);
}

void RPGGame::closeTop() {
  // The Ref keeps the screen alive once it has left the stack. It leaves before close(), so
  // getFirstUI already names the one below.
  Ref<BaseUI> top = uiAry_.back();
  uiAry_.pop_back();
  g_guide->clearSomePoints(top->modelName);
  top->close();
  // What follows is only for the last screen: the scene lies open again.
  if (!uiAry_.empty()) return uiAry_.back()->show();
  uncover(sceneName_);
  g_sdkManager->openFloatWindow();
  constexpr size_t kMostPictures = 80'000'000;  // more makes phones end the game in the background
  if (textureBytes() > kMostPictures) removeUnusedSoon();
}

void RPGGame::closeAllUI() {
  // exchange empties the stack first, so whatever close() sets off finds no open screens and can't
  // disturb the loop.
  for (auto& screen : std::exchange(uiAry_, {})) {
    g_guide->clearSomePoints(screen->modelName);
    screen->close();
  }
  uncover(sceneName_);
}

void RPGGame::openPopupUI(const std::string& name, const OpenArgs& data) {
  // There is one pop-up at a time. The old one goes even if the new one can't be made.
  if (popui()) closePopupUI();
  Ref<BaseUI> screen = g_features->makeScreen(name, data);
  if (!screen) return;
  screen->modelName = name;
  popups_->addPopUI(screen);
}

void RPGGame::closePopupUI() {
  popups_->remPopUI();
  if (g_gameNews) g_gameNews->showMissed();
  if (uiAry_.empty()) uiLayer_->showSmallResHdr(false);
}

// --- scenes

// The scene comes out of the dusk.
static void addDusk(Scene& scene) {
  auto dusk = make<ColorRect>(g_gameManager->winSize, Color{8, 14, 38}, 255.f);
  dusk->setPosition(g_gameManager->getLeftBottomPos());
  dusk->runAction(act::sequence({act::fadeOut(0.35f), act::removeSelf()}));
  scene.addChild(dusk, 100000);
}

// Returns false only for a scene that can't be made, before anything has changed. The current
// scene counts as success without being built again, unless `force` is set.
bool RPGGame::switchScene(const std::string& name, const OpenArgs& data, bool force) {
  if (!force && name == sceneName_) return true;
  Ref<BasicScene> scene = g_features->makeScene(name);
  if (!scene) return false;
  g_guide->clearSomePoints("scene");
  g_gameManager->isBattleScene = name == SCENE_BATTLE;
  setMayRest(!g_gameManager->isBattleScene);
  if (g_gameManager->isBattleScene) {
    g_sdkManager->closeFloatWindow();
  } else {
    g_sdkManager->openFloatWindow();
    uiLayer_->showSmallResHdr(false);
  }
  // Set before the event below, so that its listeners read the new scene's name.
  sceneName_ = name;
  scene_ = scene;
  g_LayerManager->mainUILayer->setVisible(scene->showsMainScreen());
  // Which bars are shown depends on the scene, too.
  if (uiAry_.empty()) qx_eventManager->dispatchEvent(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, true);
  engine().director().replaceScene(scene);
  removeUnusedSoon();  // the old scene lives to the end of this frame
  if (!scene->opensWithClouds()) addDusk(*scene);
  if (loading_) loading_->clear();  // of a scene that was left before it was there
  // Does nothing for a scene that never reported progress, since loading_ is made by the first
  // report.
  auto complete = [this] {
    if (loading_) loading_->start();
  };
  // Comes last, because a scene may report or finish during this very call and must be in place by
  // then.
  scene->initByData(data, complete, [this](float percent, const std::string& text) {
    if (!loading_) loading_ = make<LoadingManager>();
    loading_->setPercent(percent);
    loading_->setStr(text);
  });
  return true;
}

// `force` lets one fight follow another, as the battle scene may be the current one already.
void RPGGame::openFight(const std::shared_ptr<FightData>& fight) {
  closeAllUI();
  try {
    if (switchScene(SCENE_BATTLE, fight, true)) return;
  } catch (const std::exception& error) {
    logError("the battle can't be shown: %s", error.what());
  }
  // Not forced: if the battle failed before the main scene was left, the player simply stays
  // there.
  switchScene(SCENE_MAIN, MainSceneOpen());
}

void RPGGame::playerUpgrade() { g_gameNews->playerUpgrade(); }

// --- the end

void RPGGame::LogoutGame() {
  // The scene hears of the logout while screens, session and layers still exist.
  if (scene_) {
    scene_->onLogOut();
    scene_->onClearRoleAll();
  }
  if (popui()) closePopupUI();
  // Has to run before g_uiLayer is cleared below, because uncover uses it.
  closeAllUI();
  // After this, events raised by the steps that follow no longer reach this object.
  releaseListeners();
  if (gameUI_) gameUI_->removeFromParent();
  gameUI_ = nullptr;
  announcements_->removeFromParent();
  engine().director().replaceScene(make<Scene>());  // the old scene's actions would use what goes now
  g_gameManager->isBattleScene = false;
  setMayRest(true);
  while (!session_.empty()) session_.pop_back();  // last made, first gone
  g_levelManager->clear();
  g_guide->reset();
  g_storyManager->storyPlayerOver();
  g_LayerManager->clearAll();
  g_uiLayer = nullptr;
  g_RPGGame = nullptr;
  qx_eventManager->queueEvent(logout_game_event);
}

}  // namespace zaro
