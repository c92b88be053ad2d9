// The tower, the line-up against one of its groups, and the sweep of one of its chapters.
#pragma once
#include <vector>

namespace zaro {

inline constexpr char UI_NPC_TOWER[] = "NpcTowerUI";
inline constexpr char UI_NPC_TOWER_CARD[] = "npcTower.NpcTowerCardUI";
inline constexpr char UI_NPC_TOWER_LINE[] = "npcTower.NpcTowerLine";
inline constexpr char UI_NPC_TOWER_SWEEP[] = "npcTower.NpcTowerSweepUI";
inline constexpr char UI_NPC_TOWER_SWEEP_DETAIL[] = "npcTower.NpcTowerSweepDetailUI";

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
