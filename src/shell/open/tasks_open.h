// The tasks. Open on a tab (1: of the day, 2: achievements), or where one stands.
#pragma once

namespace zaro {

inline constexpr char UI_TASK[] = "TaskUI";

struct TaskOpen {
  int entry;
};

}  // namespace zaro
