#include "battle/scene/fight_extras.h"
#include "features/tower/npc_tower.h"
#include "features/tower/tower_card.h"
#include "features/tower/tower_line.h"
#include "features/tower/tower_sweep.h"
#include "model/role_data.h"
#include "proto/battle.pb.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/tower_open.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"

namespace zaro {

// With the last group of a floor three cards wait, and the player stands on the next floor.
static void countTowerFight(const FightEnd& end, int teamIndex) {
  auto& player = g_roleData->player;
  auto* reply = end.resultAs<proto::GodPveOutRes>();
  player.is_draw = reply ? reply->is_draw() : 0;
  if (!end.win) return;
  player.setGodPveMonstorPass(teamIndex - 1);
  if (player.is_draw <= 0) return;
  auto [floor, previous, next] = g_levelManager->getLevelData(end.fight->levelEntry, kTowerChapters);
  if (!floor) return;
  player.last_god_chest = hasChest(*floor);
  if (!next) return;
  player.last_god_level = next->entry;
  player.fight_status = 0;
  setWalkPending(true);
}

void registerTower(FeatureRegistry& it) {
  it.screen<NpcTowerUI>(UI_NPC_TOWER);
  it.screen<NpcTowerCardUI>(UI_NPC_TOWER_CARD);
  it.screen<NpcTowerLine>(UI_NPC_TOWER_LINE);
  it.screen<NpcTowerSweepUI>(UI_NPC_TOWER_SWEEP);
  it.screen<NpcTowerSweepDetailUI>(UI_NPC_TOWER_SWEEP_DETAIL);
  it.route(FunctionType::NPC_TOWER, [](const OpenArgs& data) {
    g_systemEventManager->openUI(UI_NPC_TOWER, data);
    if (g_roleData->player.needShowDraw()) g_systemEventManager->openUI(UI_NPC_TOWER_CARD);
  });
  it.afterFight(FightType::GOD_PVE, [](const FightEnd& end) {
    auto* floor = end.fight->extraAs<TowerFight>();
    int teamIndex = floor ? floor->teamIndex : 1;
    countTowerFight(end, teamIndex);
    g_functionType->openUIByIdNotCheck(FunctionType::NPC_TOWER, TowerOpen{.teamIndex = teamIndex});
  });
}

}  // namespace zaro
