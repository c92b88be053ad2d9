#pragma once

namespace zaro {

struct TowerSweepOpen {
  int chapter = 0;  // its entry in chapter_info
};

}  // namespace zaro
