#pragma once

namespace zaro {

inline constexpr char UI_TOP_VIEW[] = "TopView";

struct RankingOpen {
  int type = 0;  // a Ladder
};

}  // namespace zaro
