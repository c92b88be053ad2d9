#pragma once

namespace zaro {

inline constexpr char UI_TOP_VIEW[] = "TopView";

struct RankingOpen {
  int type = 0;  // power, stars, guilds, arena, tower
};

}  // namespace zaro
