// The tavern.
#pragma once

namespace zaro {

inline constexpr char UI_TAVERN_UI[] = "TavernUI";

}  // namespace zaro
