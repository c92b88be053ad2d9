// Two fingers at the same moment: each comes down on a widget before the first one is lifted.
#pragma once
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/touch.h"

namespace zaro {

inline void tapTogether(Engine& engine, const std::string& first, const std::string& second) {
  auto middle = [](const std::string& name) { return findShown(name).at(0)->worldRect().center(); };
  Vec2 places[] = {middle(first), middle(second)};
  for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended})
    for (int finger : {0, 1}) engine.touches().handle(finger, phase, places[finger]);
}

}  // namespace zaro
