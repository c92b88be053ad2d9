// The mail.
#pragma once

namespace zaro {

inline constexpr char UI_EMail[] = "EmailUI";

}  // namespace zaro
