// The runes.
#pragma once

namespace zaro {

inline constexpr char UI_Rune[] = "RuneUI";

}  // namespace zaro
