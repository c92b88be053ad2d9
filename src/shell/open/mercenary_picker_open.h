#pragma once
#include <functional>

#include "model/line_up.h"

namespace zaro {

// The guild's mercenaries, one of whom the caller hires for a fight.
struct MercenaryPickerOpen {
  std::function<void(const Ref<LineUnit>& hired)> selectedCompleteFun;
  int hireTime = 0, hireTotalTime = 0;  // how many were hired of how many; 0 of 0: no limit
};

}  // namespace zaro
