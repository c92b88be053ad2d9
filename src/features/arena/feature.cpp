/*
 * Ties the arena to the rest of the game: its data to the session, its screens to their ids, and
 * its entrances to the functions that open them.
 */
#include "features/arena/arena_line.h"
#include "features/arena/arena_select.h"
#include "features/arena/arena_ui.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/arena_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

void registerArena(FeatureRegistry& it) {
  it.session(g_arenaData);
  it.screen<ArenaUI>(UI_ARENA_UI);
  it.screen<ArenaLine>(UI_ARENA_LINE);
  it.screen<ArenaBattleLine>(UI_ARENA_BATTLE_LINE);
  it.screen<ArenaTypeSelectUI>(UI_ARENA_SELECT);
  it.route(FunctionType::ARENA_SELECT_TYPE, UI_ARENA_SELECT);
  // Goes through openArena rather than straight to the screen, so that the data is asked for
  // first.
  it.route(FunctionType::ARENA_TYPE, [](const OpenArgs&) { openArena(); });
  // The fight's end is handed on, and with it the attack that ArenaUI looks for.
  it.afterFight(FightType::ARENA, [](const FightEnd& end) { openArena({.fightBackData = end}); });
}

}  // namespace zaro
