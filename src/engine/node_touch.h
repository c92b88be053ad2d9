// What a node that takes touches keeps about them.
#pragma once
#include <optional>

#include "engine/node.h"

namespace zaro {

struct Node::TouchSetup {
  TouchHandler handler;
  std::optional<Rect> rect;
  int priority = 0;
  int64_t cameAt = 0;  // onto the display
  bool enabled = true;
  bool swallow = true;
  bool quick = false;    // made for quick taps: takes also those that were meant for what was there before
  bool out = false;      // leads out of something: a quick next tap there may also hit a `back` that appears
  bool back = false;     // leads back: who has just tapped an `out` there needn't read it first
  bool covers = true;    // what comes to lie under it while a finger is down isn't clicked
  bool hides = true;     // what lies under it can't be read
  bool several = false;  // follows every finger that comes
  bool movable = false;  // who puts a second finger on it hasn't tapped it with the first
  bool watches = false;  // hears of its finger to the end, also when a list above scrolls with it
};

}  // namespace zaro
