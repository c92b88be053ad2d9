/*
 * Registers the tower with the shell: its session state, its screens, the route that opens it and
 * the return to it after a GOD_PVE fight.
 */
#include "battle/scene/fight_extras.h"
#include "features/tower/npc_tower.h"
#include "features/tower/tower_card.h"
#include "features/tower/tower_line.h"
#include "features/tower/tower_state.h"
#include "features/tower/tower_sweep.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/tower_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

void registerTower(FeatureRegistry& it) {
  it.session(g_tower);
  it.screen<NpcTowerUI>(UI_NPC_TOWER);
  it.screen<NpcTowerCardUI>(UI_NPC_TOWER_CARD);
  it.screen<NpcTowerLine>(UI_NPC_TOWER_LINE);
  it.screen<NpcTowerSweepUI>(UI_NPC_TOWER_SWEEP);
  it.screen<NpcTowerSweepDetailUI>(UI_NPC_TOWER_SWEEP_DETAIL);
  it.route(FunctionType::NPC_TOWER, [](const OpenArgs& data) {
    g_systemEventManager->openUI(UI_NPC_TOWER, data);
    // The card screen is opened in addition to the tower and after it, only while the player has a
    // draw to be shown.
    if (g_roleData->player.needShowDraw()) g_systemEventManager->openUI(UI_NPC_TOWER_CARD);
  });
  it.afterFight(FightType::GOD_PVE, [](const FightEnd& end) {
    auto* floor = end.fight->extraAs<TowerFight>();
    // extraAs may give null, and then the tower opens with team 1 instead of the team that fought.
    g_functionType->openUIByIdNotCheck(FunctionType::NPC_TOWER, TowerOpen{.teamIndex = floor ? floor->teamIndex : 1});
  });
}

}  // namespace zaro
