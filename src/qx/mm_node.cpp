/*
 * Marks a node's extent by adding a red rectangle as its child.
 */
#include "qx/mm_node.h"

#include "engine/sprite.h"

namespace zaro {

void MMNode::showRect() { addChild(make<ColorRect>(contentSize(), Color{255, 0, 0}, 255.f, 1.f), 1000); }

}  // namespace zaro
