// The activities.
#pragma once

namespace zaro {

inline constexpr char UI_WONDER_ACT[] = "WonderfulActivityUI2";

}  // namespace zaro
