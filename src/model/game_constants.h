// Numbers that the whole game agrees on.
#pragma once
#include "proto/asset_type.h"

namespace zaro {

enum Race { g_race_soldier = 1, g_race_magician = 2, g_race_archer = 3 };
inline constexpr int g_startQuality = 10;  // tens: the grade, units: the plus level
inline constexpr int g_maxQuality = 44;
inline constexpr int g_skillMaxNum = 4;
inline constexpr int g_heroMaxStar = 5;

}  // namespace zaro
