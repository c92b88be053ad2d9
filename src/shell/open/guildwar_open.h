// The guild wars: first those of the islands, then (_2) those of the second war.
#pragma once

namespace zaro {

// Function ids, in the same order.
inline constexpr int Sociaty_Battle_Island = 56000;
// Each id of the second war is the first war's plus 1000: 56001 here, 57001 for
// Sociaty_Battle_Guild2. Keep both lists in step when one grows.
inline constexpr int Sociaty_Battle_Guild = 56001;
inline constexpr int Sociaty_Battle_All_Info = 56002;
inline constexpr int Sociaty_Battle_Result = 56003;
inline constexpr int Sociaty_Battle_Boss = 56004;
// The numbers jump from 56004 to 56007, and the second war leaves the same gap, so an id can't be
// counted from its place in the list.
inline constexpr int Sociaty_Battle_Island_Teaminfo = 56007;
inline constexpr int Sociaty_Battle_Atack_Layout = 56008;
inline constexpr int Sociaty_Battle_Defence_Layout = 56009;
inline constexpr int Sociaty_Battle_Boss_Layout = 56010;
inline constexpr int Sociaty_Battle_Event_Activity = 56011;
inline constexpr int Sociaty_Battle_Event_Monstor = 56012;

inline constexpr int Sociaty_Battle_Island2 = 57000;
inline constexpr int Sociaty_Battle_Guild2 = 57001;  // the ranking screen shares it
inline constexpr int Sociaty_Battle_All_Info2 = 57002;
inline constexpr int Sociaty_Battle_Result2 = 57003;
inline constexpr int Sociaty_Battle_Boss2 = 57004;
inline constexpr int Sociaty_Battle_Island_Teaminfo2 = 57007;
inline constexpr int Sociaty_Battle_Atack_Layout2 = 57008;
inline constexpr int Sociaty_Battle_Defence_Layout2 = 57009;
inline constexpr int Sociaty_Battle_Boss_Layout2 = 57010;
inline constexpr int Sociaty_Battle_Event_Activity2 = 57011;
inline constexpr int Sociaty_Battle_Event_Monstor2 = 57012;

// Neither this screen nor UI_SOCIATY_BATTLE_MONSTOR_LINE has a _2 name below.
inline constexpr char UI_SOCIATY_BATTLE_SITUATION[] = "sociatyBattle/SociatyBattleSituation";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_ENTRY[] = "sociatyBattle.DemonBoss";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_INFO[] = "sociatyBattle.SociatyBattleBossInfoUI";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_AWARD[] = "sociatyBattle.SociatyBattleBossAwardUI";
inline constexpr char UI_SOCIATY_BATTLE_RES_LINE[] = "sociatyBattle.SociatyBattleResLine";
inline constexpr char UI_SOCIATY_BATTLE_DEFENCE_LINE[] = "sociatyBattle.SociatyBattleDefenceLine";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_LINE[] = "sociatyBattle.SociatyBattleBossLine";
inline constexpr char UI_SOCIATY_BATTLE_MONSTOR_LINE[] = "sociatyBattle.SociatyBattleEventLine";
inline constexpr char UI_SOCIATY_RANDEVENT_HEROBOX[] = "sociatyBattle.HeroBoxWindow";
inline constexpr char UI_SOCIATY_DefendRecord[] = "sociatyBattle.DefendRecord";
// The one name of the first war that begins with sociaty rather than sociatyBattle; its _2 twin is
// under guildBattle like the rest.
inline constexpr char UI_SOCIATY_RANKINGLIST[] = "sociaty.SociatyRankUI";
// The 1 and 2 that end these two names don't tell the wars apart: both screens lie under
// sociatyBattle.
inline constexpr char UI_ROB_MINE1[] = "sociatyBattle.RobMineUI";
inline constexpr char UI_ROB_MINE2[] = "sociatyBattle.robmine.RobMineTeamInfoUI";
inline constexpr char UI_ROB_EVENT[] = "sociatyBattle.robmine.EventMonsterUI";
// From here on the names begin with guildBattle. The screen's own name changes too, and not by one
// rule: DemonBoss becomes GuildDemonBoss, but SociatyBattleResLine becomes GuildBattleResLine. So
// a _2 name can't be made from the first one by adding a suffix.
inline constexpr char UI_SOCIATY_BATTLE_BOSS_ENTRY_2[] = "guildBattle.GuildDemonBoss";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_INFO_2[] = "guildBattle.GuildBattleBossInfoUI";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_AWARD_2[] = "guildBattle.GuildBattleBossAwardUI";
inline constexpr char UI_SOCIATY_BATTLE_RES_LINE_2[] = "guildBattle.GuildBattleResLine";
inline constexpr char UI_SOCIATY_BATTLE_DEFENCE_LINE_2[] = "guildBattle.GuildBattleDefenceLine";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_LINE_2[] = "guildBattle.GuildBattleBossLine";
inline constexpr char UI_SOCIATY_RANDEVENT_HEROBOX_2[] = "guildBattle.GuildHeroBoxWindow";
inline constexpr char UI_SOCIATY_DefendRecord_2[] = "guildBattle.GuildDefendRecord";
inline constexpr char UI_SOCIATY_RANKINGLIST_2[] = "guildBattle.GuildRankUI";
// This one has no counterpart without _2 above.
inline constexpr char UI_SOCIATY_MINE_DEFENCE_2[] = "guildBattle.GuildBattleMineDefence";
// These last three are under guildBattle as well, though they carry no _2.
inline constexpr char UI_ISLANDS[] = "guildBattle.IslandsUI";
inline constexpr char UI_ISLANDS_CHALLENGE[] = "guildBattle.IslandsChallengeUI";
inline constexpr char UI_GUILD_BATTLE_RANK[] = "guildBattle.GuildBattleRankUI";

}  // namespace zaro
