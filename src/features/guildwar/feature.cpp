/*
 * Ties the screens, scenes and routes of both guild wars to the keys by which the rest of the game
 * opens them. Entering a war, from a route or after a fight, goes through g_warEntry, which is
 * told which of the two wars is meant. Screens that serve both wars are registered once under each
 * war's key.
 */
#include "features/guildwar/boss_line.h"
#include "features/guildwar/boss_ui.h"
#include "features/guildwar/challenge_ui.h"
#include "features/guildwar/defence_lines.h"
#include "features/guildwar/defence_ui.h"
#include "features/guildwar/defend_record.h"
#include "features/guildwar/first_war_scene.h"
#include "features/guildwar/hero_box.h"
#include "features/guildwar/island_window.h"
#include "features/guildwar/mine_info_ui.h"
#include "features/guildwar/rank_ui.h"
#include "features/guildwar/second_war_scene.h"
#include "features/guildwar/situation_ui.h"
#include "features/guildwar/war_entry.h"
#include "features/guildwar/war_lines.h"
#include "services/kinds.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "shell/open/guildwar_open.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"

namespace zaro {

// A key used with openUI needs its entry here. The defence window, for example, opens
// UI_SOCIATY_BATTLE_DEFENCE_LINE_2 and so reaches GuildBattleDefenceLine.
void registerGuildwar(FeatureRegistry& it) {
  it.session(g_warEntry);
  it.route(Sociaty_Wharf, [](const OpenArgs&) { g_warEntry->enter(War::First); });
  it.route(FunctionType::Sociaty_Wharf2, [](const OpenArgs&) { g_warEntry->enter(War::Second); });
  // These fights belong to the first war alone, so the way back is fixed. The end of the fight is
  // passed on to enter.
  for (int fight : {FightType::GUILD_BATTLE_RES, FightType::GUILD_BATTLE_BOSS})
    it.afterFight(fight, [](const FightEnd& end) { g_warEntry->enter(War::First, end); });
  it.afterFight(FightType::GUILD_BATTLE_EVENT, [](const FightEnd& end) {  // monsters turn up on both seas
    // The fight type doesn't tell the sea, so the war is read from the WarFight that the fight
    // carries. A fight without one leads to the first war.
    auto* war = end.fight->extraAs<WarFight>();
    g_warEntry->enter(war ? war->war : War::First, end);
  });
  // The second war's counterparts, with the automatic mine fight as a third type.
  for (int fight : {FightType::GUILD_SPARDA_MINE, FightType::GUILD_SPARDA_BOSS, FightType::GUILD_SPARDA_MINE_AUTO})
    it.afterFight(fight, [](const FightEnd& end) { g_warEntry->enter(War::Second, end); });
  it.scene<ConsortiaBattleScene>(SCENE_CONSORTIA_BATTLE);
  it.scene<GuildBattleScene>(SCENE_GUILD_BATTLE);

  it.screen<RobMineUI>(UI_ROB_MINE1);
  it.screen<RobMineTeamInfoUI>(UI_ROB_MINE2);
  it.screen<EventMonsterUI>(UI_ROB_EVENT);
  it.screen<SociatyBattleResLine>(UI_SOCIATY_BATTLE_RES_LINE);
  it.screen<SociatyBattleEventLine>(UI_SOCIATY_BATTLE_MONSTOR_LINE);
  it.screen<SociatyBattleDefenceLine>(UI_SOCIATY_BATTLE_DEFENCE_LINE);
  it.screen<IslandsUI>(UI_ISLANDS);
  it.screen<GuildBattleResLine>(UI_SOCIATY_BATTLE_RES_LINE_2);
  it.screen<IslandsChallengeUI>(UI_ISLANDS_CHALLENGE);
  it.screen<GuildBattleMineDefence>(UI_SOCIATY_MINE_DEFENCE_2);
  it.screen<GuildBattleDefenceLine>(UI_SOCIATY_BATTLE_DEFENCE_LINE_2);

  it.screen<SociatyBattleSituation>(UI_SOCIATY_BATTLE_SITUATION);
  // A route of its own for the screen registered just above; the arguments of the route are
  // dropped.
  it.route(Sociaty_Battle_All_Info, [](const OpenArgs&) { g_systemEventManager->openUI(UI_SOCIATY_BATTLE_SITUATION); });
  it.route(Sociaty_Battle_Boss, [](const OpenArgs&) { openBossGate(War::First); });
  it.route(Sociaty_Battle_Boss2, [](const OpenArgs&) { openBossGate(War::Second); });
  for (const char* screen : {UI_SOCIATY_RANKINGLIST, UI_SOCIATY_RANKINGLIST_2}) it.screen<SociatyRankUI>(screen);
  it.screen<GuildBattleRankUI>(UI_GUILD_BATTLE_RANK);
  for (const char* screen : {UI_SOCIATY_RANDEVENT_HEROBOX, UI_SOCIATY_RANDEVENT_HEROBOX_2})
    it.screen<HeroBoxWindow>(screen);
  for (const char* screen : {UI_SOCIATY_DefendRecord, UI_SOCIATY_DefendRecord_2}) it.screen<DefendRecord>(screen);
  // The boss screens are the same classes in both wars, and kindOf supplies the keys. The keys
  // have to differ between the wars for both to be reachable.
  for (War war : {War::First, War::Second}) {
    it.screen<DemonBoss>(kindOf(war).bossEntry);
    it.screen<BossInfoUI>(kindOf(war).bossInfo);
    it.screen<BossAwardUI>(kindOf(war).bossAward);
    it.screen<BossLine>(kindOf(war).bossLine);
  }
}

}  // namespace zaro
