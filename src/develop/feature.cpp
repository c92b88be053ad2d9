/*
 * Enters the development tools into the registry: the session objects, the key that brings the
 * panel, then the scene, screens and popups by name. The panel's page of screens lists the
 * registry's names, so what is entered here can be opened from there by a tap. Without the switch
 * for development the function leaves before the first entry.
 */
#include "develop/actor_scene.h"
#include "develop/debug_helper.h"
#include "develop/developer_panel.h"
#include "develop/display_watch.h"
#include "develop/game_monitor.h"
#include "develop/hero_widgets.h"
#include "develop/loose_widgets.h"
#include "develop/scene_monitor.h"
#include "develop/social_widgets.h"
#include "develop/test_screens.h"
#include "develop/ui_hooker.h"
#include "develop/unopened_screens.h"
#include "develop/war_widgets.h"
#include "features/angeltrial/angel_try_line.h"
#include "features/guildwar/situation_ui.h"
#include "qx/keypad_handler.h"
#include "qx/scene_manager.h"
#include "services/config.h"
#include "shell/feature_registry.h"
#include "shell/open/develop_open.h"
#include "shell/scene_names.h"

namespace zaro {

// Nothing of this room is made, and none of its screens known, unless the client was started for development.
void registerDevelop(FeatureRegistry& it) {
  if (!g_config.CONFIG_DEVELOP) return;
  // The hooker and g_GameMonitor stand before g_displayWatch, which uses both from its first look
  // on. Keep that order when adding to the list.
  it.session(QXCCSUIHooker);
  it.session(qx_sceneManager);
  it.session(g_debugHelper);
  it.session(g_GameMonitor);
  it.session(QXCCSSceneMonitor);
  it.session(g_displayWatch);
  it.session(g_sysCheckPointManager);
  // toggle is static, so the key works while no panel exists.
  qx_keypadHandler->setDefaultMenuKeyHandler(&DeveloperPanel::toggle);

  it.scene<ActorScene>(SCENE_TEST, it.StandIn);
  it.screen<TestUI>(UI_TEST);
  it.screen<TestUI2>(UI_TEST2);
  // Nothing in the game leads to these.
  it.screen<GuildBattleBossEntryUI>("guildBattle.GuildBattleBossEntryUI");
  it.screen<SociatyBattleSituation>("guildBattle.GuildBattleSituation");
  it.screen<NewYearPackUI>("NewYearPackUI");
  it.popup<DetentionPanel>("DetentionPanel");
  it.popup<BlackListView>("BlackListView");
  it.popup<UserHeadDialog>("UserHeadDialog");
  it.popup<GuildHeroBox>("GuildHeroBox");
  it.popup<LevelBox>("LevelBox");
  it.screen<SocialWidgetsUI>("SocialWidgetsUI");
  it.screen<WarWidgetsUI>("WarWidgetsUI");
  it.screen<LooseWidgetsUI>("LooseWidgetsUI");
  it.screen<HeroWidgetsUI>("HeroWidgetsUI");
  // Two names for one class, the first being "sociatyBattle.robmine.RobMineLayHeroAttackUI".
  for (const char* lineUp : {"RobMineLayHeroAttackUI", "RobMineLayHeroDefUI"})
    it.screen<AngelTryLine>(std::string("sociatyBattle.robmine.") + lineUp);
}

}  // namespace zaro
