#pragma once

namespace zaro {

struct RankingOpen {
  int type = 0;  // power, stars, guilds, arena, tower
};

}  // namespace zaro
