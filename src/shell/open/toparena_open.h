// The top arena.
#pragma once

namespace zaro {

inline constexpr char UI_HIGH_ARENA_UI[] = "HighArenaUI";
inline constexpr char UI_TOP_ARENA_LINE[] = "HighArenaLine";

}  // namespace zaro
