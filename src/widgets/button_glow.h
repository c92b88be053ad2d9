// The light around a button that has something to give.
#pragma once
#include "engine/node.h"

namespace zaro {

Ref<Node> addGlow(Node& button);  // as large as the button; the result can be hidden

}  // namespace zaro
