// The angels.
#pragma once

namespace zaro {

inline constexpr int ANGEL_GLORY_TYPE = 10060;

inline constexpr char UI_ANGEL[] = "AngelUI";
inline constexpr char UI_Angel_Main[] = "AngelMainUI";

struct AngelOpen {
  int angel = 0;  // whom it shows; 0 leaves that to the screen
};

}  // namespace zaro
