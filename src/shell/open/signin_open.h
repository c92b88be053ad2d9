// The awards for signing in.
#pragma once

namespace zaro {

inline constexpr char UI_SIGN_2[] = "SignUI2";
inline constexpr char UI_Seven[] = "SevenUI";

}  // namespace zaro
