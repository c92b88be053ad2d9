// The tower, the line-up against one of its groups, and the sweep of one of its chapters.
#pragma once
#include <vector>

namespace zaro {

struct TowerOpen {
  int teamIndex = 0;  // the group that the player comes back from, 1 to 3
};

struct TowerLineOpen {
  int levelEntry = 0;  // the floor
  int teamIndex = 1;
  std::vector<int> excludeHeros{}, excludeAngels{};  // who rest
};

struct TowerSweepOpen {
  int chapter = 0;  // its entry in chapter_info
};

}  // namespace zaro
