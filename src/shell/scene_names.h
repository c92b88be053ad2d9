// Scenes by the names that they are opened with. Screens have theirs in shell/open/.
#pragma once

namespace zaro {

inline constexpr char SCENE_MAIN[] = "MainScene";
inline constexpr char SCENE_CONSORTIA[] = "ConsortiaScene";
inline constexpr char SCENE_CONSORTIA_BATTLE[] = "ConsortiaBattleScene";
inline constexpr char SCENE_GUILD_BATTLE[] = "GuildBattleScene";
inline constexpr char SCENE_TEST[] = "TestScene";
inline constexpr char SCENE_BATTLE[] = "BattleScene";  // reached only through a fight

}  // namespace zaro
