// The bag.
#pragma once

namespace zaro {

inline constexpr char UI_BAG[] = "BagUI";

}  // namespace zaro
