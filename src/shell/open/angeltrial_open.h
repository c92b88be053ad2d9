// The angel trial.
#pragma once

namespace zaro {

inline constexpr char UI_ANGEL_TRY_LINE[] = "AngelTryLine";
inline constexpr char UI_ANGEL_TRY[] = "AngelTryUI";

}  // namespace zaro
