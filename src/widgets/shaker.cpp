/*
 * Shakes one node at a time by random jumps around the position it had at the start, then puts it
 * back there. The target is held weakly and the action carries a tag, so stopShake can tell
 * whether a shake still runs.
 */
#include "widgets/shaker.h"

#include "engine/action.h"
#include "services/lists.h"

namespace zaro {

static constexpr ActionTag kShake;

void Shaker::shake(Node* node, const ShakeStyle& style) {
  if (!node) return;
  stopShake();
  target_ = node;
  start_ = node->position();
  // A range of 10 gives jumps from -5 to 5.
  int far = int(style.range / 2);
  auto step = act::call([node, start = start_, far, horizontal = style.horizontal] {
    node->setPosition(start + Vec2{horizontal ? float(randomBetween(-far, far)) : 0, float(randomBetween(-far, far))});
  });
  // The defaults give 0.3 * 34 = 10.2, so 10 jumps; a very short shake still gets one.
  int times = std::max(1, int(style.seconds * style.frequency));
  auto shaking = act::repeat(times, act::sequence({step, act::delay(1 / style.frequency)}));
  node->runAction(act::sequence({shaking, act::place(start_)}))->setTag(kShake);
}

void Shaker::stopShake() {
  Node* node = target_.get();
  target_ = {};
  // After a finished shake the node may have been moved elsewhere, so start_ is restored only
  // while the action runs.
  if (!node || !node->actionByTag(kShake)) return;
  node->stopActionByTag(kShake);
  node->setPosition(start_);
}

}  // namespace zaro
