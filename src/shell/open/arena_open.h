// The choice of arenas, and the first of them.
#pragma once

namespace zaro {

inline constexpr char UI_ARENA_LINE[] = "ArenaLine";
inline constexpr char UI_ARENA_BATTLE_LINE[] = "ArenaBattleLine";
inline constexpr char UI_ARENA_UI[] = "ArenaUI";
inline constexpr char UI_ARENA_SELECT[] = "ArenaTypeSelectUI";

}  // namespace zaro
