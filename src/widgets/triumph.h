// The light behind what was won: two wheels of rays that turn against each other, and embers that rise over the window.
#pragma once
#include "engine/node.h"

namespace zaro {

void addTriumph(Node& parent, Vec2 at, int z);

}  // namespace zaro
