#pragma once

namespace zaro {

struct LevelLineOpen {
  int dstLevel = 0;  // the stage to fight
};

}  // namespace zaro
