// The campaign's map and the detail of one of its stages.
#pragma once
#include <optional>

#include "model/fight_end.h"
#include "services/kinds.h"

namespace zaro {

inline constexpr char UI_LEVEL_SELECT[] = "LevelSelector";
inline constexpr char UI_LEVEL_DES[] = "LevelDes";
inline constexpr char UI_LEVEL_ITEM_SWEEP[] = "LevelItemSweep";

struct LevelSelectOpen {
  int dstLevel = 0;                    // the stage to show; 0: where the player was last, behind opening clouds
  std::optional<FightEnd> fightMsg{};  // the fight that the player comes back from
};

struct LevelDesOpen {
  int dstLevel = 0;
  DesType desType = DesType::LEVEL;
};

}  // namespace zaro
