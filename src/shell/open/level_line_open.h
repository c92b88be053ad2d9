#pragma once

namespace zaro {

inline constexpr char UI_LEVEL_LINE[] = "LevelLine";

struct LevelLineOpen {
  int dstLevel = 0;  // the stage to fight
};

}  // namespace zaro
