/*
 * Keeps two tabs in step with the campaign's mode and marks them with red dots and double-drop
 * alerts. A tab's index is also its mode, so select can write it straight to g_levelManager before
 * it calls changed_. Events refresh the marks, and fade the tabs out and in around a switch.
 */
#include "features/campaign/level_tab.h"

#include "engine/action.h"
#include "features/campaign/campaign_events.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "proto/record.pb.h"
#include "services/function_ids.h"
#include "services/server_time.h"
#include "shell/open/level_open.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr int kModes[] = {LevelManager::Mode_Common, LevelManager::Mode_Elite};
constexpr int kGuideStep = 12401;

// The last day on which the player has seen this mode's double drops.
static int64_t& seenDoubleDrops(int mode) {
  // Indexed by mode - 1, so the modes must be 1 and 2. Static, because the tabs are rebuilt when
  // the map jumps to a stage, and the days must outlast them.
  static int64_t days[2];
  return days[mode - 1];
}

static bool hasDoubleDrops(int mode) {
  return inPeriod(mode == LevelManager::Mode_Elite ? g_roleData->record().elite_double_switch()
                                                   : g_roleData->record().common_double_switch());
}

int LevelTab::eleUnlockLevel() { return FunctionIds::getOpenLevel(FunctionIds::HERO_TRAIN); }

void LevelTab::ctor(std::function<void()> changed) {
  MMSTabGroup::ctor();
  changed_ = std::move(changed);
  addTab(createButton(g_load_ui + "level_tab_com_dark.png", "", {}, "level_tab_common", "", 26,
                      g_load_ui + "level_tab_com_light.png"),
         -70, 0);
  addTab(createButton(g_load_ui + "level_tab_ele_dark.png", "", {}, "level_tab_elite", "", 26,
                      g_load_ui + "level_tab_ele_light.png"),
         70, 0);
  // Selected before the handler is set, so that building the tabs does not call changed_.
  setSelectIndex(g_levelManager->mode, true);
  setUpdateHandle([this](int mode, int before) { select(mode, before); });
  switchRedDot();
  updateDoubleAlert();
  addEventListener(LEVEL_REFESH_RED_DOT, this, &LevelTab::onRedDot);
  addEventListener(LEVEL_SWITCH_MODE_BEGIN, this, &LevelTab::fadeOut);
  addEventListener(LEVEL_SWITCH_MODE_END, this, &LevelTab::fadeIn);
  addEventListener(level_build_click_event, this, &LevelTab::onStageOpened);
  addEventListener(DOUBLE_ACTIVITY_CHANGE_EVENT, this, &LevelTab::onDoubleChange);
}

void LevelTab::onEnter() {
  MMSTabGroup::onEnter();
  g_newGuideManager->setCheckPoint(kGuideStep, getTab(LevelManager::Mode_Elite), UI_LEVEL_SELECT,
                                   [this] { setSelectIndex(LevelManager::Mode_Elite); });
  g_newGuideManager->check(kGuideStep);
}

void LevelTab::select(int mode, int before) {
  // Choosing the tab already shown must not play the clouds again.
  if (mode == before) return;
  g_levelManager->mode = mode;
  switchRedDot();
  changed_();
}

void LevelTab::switchRedDot() {
  // The mode shown gets no dot: on the common map only the elite tab can have one.
  for (int mode : kModes) getTab(mode)->showAlert(mode != g_levelManager->mode && g_levelManager->showRedDot(mode));
}

void LevelTab::updateDoubleAlert() {
  for (int mode : kModes) {
    getTab(mode)->showDoubleActivityAlert(hasDoubleDrops(mode) &&
                                          seenDoubleDrops(mode) != g_timeManager->today().number());
  }
}

void LevelTab::onStageOpened() {
  int mode = g_levelManager->mode;
  // Without a double period nothing is noted, so one that starts later the same day still brings
  // its alert.
  if (hasDoubleDrops(mode)) seenDoubleDrops(mode) = g_timeManager->today().number();
  updateDoubleAlert();
}

void LevelTab::fadeOut() { runAction(act::fadeOut(0.2f)); }
void LevelTab::fadeIn() { runAction(act::fadeIn(0.2f)); }

}  // namespace zaro
