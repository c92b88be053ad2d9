/*
 * Ties the guild's windows, its scene and its session data to the ids by which the rest of the
 * game opens them. Most routes go straight to a window, while the hall and the training window
 * first ask for data and open from the callback. The party, party start and rent line windows get
 * no route here and are reached by their window id.
 */
#include "features/guild/banneret_ui.h"
#include "features/guild/consortia_scene.h"
#include "features/guild/own_guild.h"
#include "features/guild/rent_line.h"
#include "features/guild/sociaty_camp.h"
#include "features/guild/sociaty_list.h"
#include "features/guild/sociaty_main.h"
#include "features/guild/sociaty_party.h"
#include "features/guild/sociaty_party_start.h"
#include "features/guild/sociaty_research.h"
#include "features/guild/sociaty_train.h"
#include "features/guild/train_view.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "shell/open/guildwar_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

// Without a guild the player gets the list of guilds instead. Otherwise the scene opens only from
// the callback of `hall`, while `info` is merely asked for and not waited for. `data` is captured
// by copy, as the caller's arguments may be gone by then.
static void openGuild(const OpenArgs& data) {
  if (g_roleData->player.guild_id <= 0) return g_systemEventManager->openUI(UI_SOCIATY_LIST);
  g_guild->info.ask();
  g_guild->hall.ask([data] { g_systemEventManager->openScene(SCENE_CONSORTIA, data.getOr<ConsortiaOpen>()); }, false,
                    [] { g_alertManager->floatMsg(getTxt("x04004")); });
}

void registerGuild(FeatureRegistry& it) {
  it.session(g_guild);
  it.scene<ConsortiaScene>(SCENE_CONSORTIA);
  it.route(FunctionType::FRACTION_TYPE, openGuild);
  it.screen<SociatyList>(UI_SOCIATY_LIST);
  it.screen<SociatyMain>(UI_SOCIATY_MAIN);
  it.route(Sociaty_Main_Hall, UI_SOCIATY_MAIN);
  it.route(Sociaty_Battle_Guild, UI_SOCIATY_MAIN);
  it.screen<SociatyParty>(UI_SOCIATY_PARTY);
  it.screen<SociatyPartyStart>(UI_SOCIATY_PARTYSTART);
  it.screen<SociatyResearch>(UI_SOCIATY_RESEARCH);
  it.route(Sociaty_Research, UI_SOCIATY_RESEARCH);
  it.screen<SociatyTrainUI>(UI_SOCIATY_TRAIN);
  // The window is opened from the callback of `help`, so what it shows has been told before it
  // appears.
  it.route(Sociaty_Train,
           [](const OpenArgs&) { g_guild->help.ask([] { g_systemEventManager->openUI(UI_SOCIATY_TRAIN); }); });
  it.screen<TrainView>(UI_SOCIATY_TRAIN_OTHERS);
  it.route(Sociaty_Trian_Others, UI_SOCIATY_TRAIN_OTHERS);
  it.screen<SociatyCampUI>(UI_SOCIATY_CAMP);
  it.route(Sociaty_Camp, UI_SOCIATY_CAMP);
  it.screen<SociatyRentLineUI>(UI_SOCIATY_RENTLINE);
  it.session(g_nobilityNews);
  it.screen<SociatyBanneretUI>(UI_SOCIATY_BANNERET);
  it.route(Sociaty_RANK, UI_SOCIATY_BANNERET);
}

}  // namespace zaro
