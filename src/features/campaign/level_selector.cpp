/*
 * Puts the campaign's map on the screen stack and joins its parts: the scene, the clouds over it
 * and a foreground of buttons. The ctor picks the place to open at; onEnter plays the entrance and
 * registers the guide's points. A chosen tab sets the mode first, then the clouds play and their
 * callback switches the scene. The tabs read the mode when they are built, so a jump to a stage
 * replaces the foreground.
 */
#include "features/campaign/level_selector.h"

#include "engine/action.h"
#include "features/campaign/campaign_events.h"
#include "features/campaign/level_box_panel.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "services/function_ids.h"
#include "services/game_manager.h"
#include "shell/guide/guide.h"
#include "shell/main_screen_events.h"
#include "shell/merchants.h"
#include "shell/open/level_line_open.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/snow.h"

namespace zaro {

constexpr int kBackSteps[] = {10170, 10291};  // of the guide: the way back to the city
constexpr int kForegroundDepth = 999;

void LevelSelector::ctor(const OpenArgs& data) {
  isShowToolBtn = true;
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .announcementsOnTop = true});
  open_ = data.getOr<LevelSelectOpen>();
  scene_ = make<LevelScene>();
  addChild(scene_);
  cloud_ = make<LevelCloud>();
  addChild(cloud_);
  // A stage just opened by a first win goes before the stage fought; without either, the map
  // stands where the player left it.
  if (Stage* next = opened()) scene_->goToDstLevel(next->entry);
  else if (open_.dstLevel) scene_->goToDstLevel(open_.dstLevel);
  else scene_->switchMode();
  addForeground();
  if (g_roleData->getFestivalId() == FunctionIds::Temp_Chiris) addChild(createSnow("levelSelectSnow"), 100);
  addEventListener(LEVEL_SWITCH_MODE_BEGIN, this, &LevelSelector::hideBackButton);
  addEventListener(LEVEL_SWITCH_MODE_END, this, &LevelSelector::showBackButton);
  addEventListener(level_build_click_event, this, &LevelSelector::onStageOpened);
  addEventListener(level_map_goes_event, this, &LevelSelector::goTo);
}

void LevelSelector::openAt(int stage) {
  // The event moves a map that exists already; a map that openUI makes finds the stage in its
  // arguments.
  qx_eventManager->dispatchEvent(level_map_goes_event, stage);
  g_systemEventManager->openUI(UI_LEVEL_SELECT, LevelSelectOpen{.dstLevel = stage});
}

void LevelSelector::goTo(const int& stage) {
  // Comes first, because it sets the mode that the new tabs select.
  scene_->goToDstLevel(stage);
  foreground_->removeFromParent();
  addForeground();  // which belongs to the mode shown
}

void LevelSelector::addForeground() {
  foreground_ = make<MMNode>();
  addChild(foreground_, kForegroundDepth);
  foreground_->addChild(make<LevelBoxPanel>());
  // Below this level the player gets the boxes but no tabs to switch modes.
  if (g_roleData->player.level < LevelTab::eleUnlockLevel()) return;
  auto tabs = make<LevelTab>([this] {
    cloud_->playSwitchEffect([this] {
      scene_->switchMode();
      scene_->comeCloser();
    });
  });
  tabs->setPosition(width() / 2, 66);  // announcements pass below
  foreground_->addChild(tabs);
}

// --- on the screen stack

void LevelSelector::onEnter() {
  BaseUI::onEnter();
  Node* back = childByName("baseUIBackBtn");
  for (int step : kBackSteps)
    g_newGuideManager->setCheckPoint(step, back, UI_LEVEL_SELECT, [this] { onBackHandler(); });
  // A map opened for a certain stage skips the entrance.
  if (!open_.dstLevel) {
    back->setOpacity(0);  // the clouds open first, then all buttons come
    for (auto& part : foreground_->children()) part->setOpacity(0);
    cloud_->playOpenEffect();
    scene_->comeCloser();
  }
  performWithDelay([this] { checkGuide(); }, 0.35f);
  dispatchEvent(MYSTERY_IS_COME_EVENT);
}

void LevelSelector::show() {
  foreground_->setVisible(true);
  scene_->setCalm(false);
  // Takes back what onStageOpened set while the detail lay over the map.
  options_.alwaysOpen = false;
  BaseUI::show();
}

void LevelSelector::hide() {
  foreground_->setVisible(false);
  scene_->setCalm(true);
  BaseUI::hide();
}

void LevelSelector::close() {
  g_levelManager->refreshLevelRedDot();
  BaseUI::close();
}

void LevelSelector::onBackHandler() {
  qx_eventManager->queueEvent(level_selector_onBackHandler_event);  // heard when the city is in view
  // Done before the screen closes, since the points from onEnter hold a callback on this object.
  for (auto owner : {UI_LEVEL_SELECT, UI_LEVEL_LINE, UI_LEVEL_DES}) g_newGuideManager->clearSomePoints(owner);
  g_systemEventManager->openScene(SCENE_MAIN);
  onCloseHandler();
}

void LevelSelector::fadeBackButton(float opacity) {
  childByName("baseUIBackBtn")->runAction(act::fadeTo(0.2f, opacity));
}

// The stage that the fight before has opened; null when it was won before.
Stage* LevelSelector::opened() const {
  auto& fight = open_.fightMsg;
  Stage* won = fight && fight->win && !fight->fight->played ? g_levelManager->getLevelByID(open_.dstLevel) : nullptr;
  // Null after the last stage too; the ctor then goes to the stage fought.
  return won ? won->nextLevel : nullptr;
}

// --- the guide

void LevelSelector::checkGuide() {
  Stage* wanted = g_guide->isDue(LevelBuild::kSweepStep) ? LevelBuild::stageToSweep() : nullptr;
  // Must come before the checks: it makes the buildings around that stage, so they stand there
  // when LevelBuild::checkGuide runs.
  if (wanted) goTo(wanted->entry);
  for (int step : kBackSteps) g_newGuideManager->check(step);
  LevelBuild::checkGuide();
}

}  // namespace zaro
