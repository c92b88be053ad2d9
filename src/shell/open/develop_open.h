// The developers' test screens.
#pragma once

namespace zaro {

inline constexpr char UI_TEST[] = "TestUI";
inline constexpr char UI_TEST2[] = "TestUI2";

}  // namespace zaro
