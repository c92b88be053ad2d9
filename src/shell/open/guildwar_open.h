// The guild wars: first those of the islands, then (_2) those of the second war.
#pragma once

namespace zaro {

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
inline constexpr char UI_SOCIATY_RANKINGLIST[] = "sociaty.SociatyRankUI";
inline constexpr char UI_ROB_MINE1[] = "sociatyBattle.RobMineUI";
inline constexpr char UI_ROB_MINE2[] = "sociatyBattle.robmine.RobMineTeamInfoUI";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_ENTRY_2[] = "guildBattle.GuildDemonBoss";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_INFO_2[] = "guildBattle.GuildBattleBossInfoUI";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_AWARD_2[] = "guildBattle.GuildBattleBossAwardUI";
inline constexpr char UI_SOCIATY_BATTLE_RES_LINE_2[] = "guildBattle.GuildBattleResLine";
inline constexpr char UI_SOCIATY_BATTLE_DEFENCE_LINE_2[] = "guildBattle.GuildBattleDefenceLine";
inline constexpr char UI_SOCIATY_BATTLE_BOSS_LINE_2[] = "guildBattle.GuildBattleBossLine";
inline constexpr char UI_SOCIATY_RANDEVENT_HEROBOX_2[] = "guildBattle.GuildHeroBoxWindow";
inline constexpr char UI_SOCIATY_DefendRecord_2[] = "guildBattle.GuildDefendRecord";
inline constexpr char UI_SOCIATY_RANKINGLIST_2[] = "guildBattle.GuildRankUI";
inline constexpr char UI_SOCIATY_MINE_DEFENCE_2[] = "guildBattle.GuildBattleMineDefence";
inline constexpr char UI_ISLANDS[] = "guildBattle.IslandsUI";
inline constexpr char UI_ISLANDS_CHALLENGE[] = "guildBattle.IslandsChallengeUI";
inline constexpr char UI_GUILD_BATTLE_RANK[] = "guildBattle.GuildBattleRankUI";

}  // namespace zaro
