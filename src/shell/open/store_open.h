#pragma once
#include <string>

#include "tables/store_types.h"

namespace zaro {

inline constexpr char UI_STORE[] = "StoreUI";
inline constexpr char UI_DIG[] = "DigUI";
inline constexpr char UI_Strength[] = "StrengthUI";
inline constexpr char UI_MYSTERY[] = "MysteryUI";
inline constexpr char UI_LEGENDS[] = "LegendsUI";

struct StoreOpen {
  int shopType = 0;     // a StoreType
  std::string bigBg{};  // the screen's background, when the feature has its own
};

}  // namespace zaro
