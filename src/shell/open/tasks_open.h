// The tasks.
#pragma once

namespace zaro {

inline constexpr char UI_TASK[] = "TaskUI";

}  // namespace zaro
