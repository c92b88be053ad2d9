/*
 * Makes the campaign's three screens known and sets what leads to them.
 */
#include "features/campaign/level_des.h"
#include "features/campaign/level_item_sweep.h"
#include "features/campaign/level_selector.h"
#include "model/fight_data.h"
#include "model/level_manager.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/level_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

void registerCampaign(FeatureRegistry& it) {
  it.screen<LevelSelector>(UI_LEVEL_SELECT);
  it.screen<LevelDes>(UI_LEVEL_DES);
  it.screen<LevelItemSweep>(UI_LEVEL_ITEM_SWEEP);
  it.route(FunctionType::COPY_TYPE, UI_LEVEL_SELECT);
  // The stage is looked up when the route is used, not when it is registered, so it follows the
  // player's progress.
  it.route(FunctionType::HERO_TRAIN,
           [](const OpenArgs&) { LevelSelector::openAt(g_levelManager->getMaxLevel(LevelManager::Mode_Elite)); });
  // After such a fight the map opens at the stage that was fought and receives the result.
  it.afterFight(FightType::MAIN_LINE_COPY, [](const FightEnd& end) {
    g_systemEventManager->openUI(UI_LEVEL_SELECT, LevelSelectOpen{.dstLevel = end.fight->levelEntry, .fightMsg = end});
  });
}

}  // namespace zaro
