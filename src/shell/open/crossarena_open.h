// The arena of all servers.
#pragma once

namespace zaro {

inline constexpr char UI_KF_LINE[] = "KFLine";
inline constexpr char UI_KFArena[] = "KFArenaUI";

}  // namespace zaro
