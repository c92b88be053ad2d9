// The angels.
#pragma once

namespace zaro {

inline constexpr int ANGEL_GLORY_TYPE = 10060;

inline constexpr char UI_ANGEL[] = "AngelUI";
inline constexpr char UI_Angel_Main[] = "AngelMainUI";

}  // namespace zaro
