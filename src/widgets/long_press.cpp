/*
 * Tells a tap, a drift and a rest apart by one delayed action on the node, which a touch starts
 * and which drifting or the end of the touch stops. The handler and that action share one Finger,
 * so each sees what the other has found.
 */
#include "widgets/long_press.h"

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/touch.h"

namespace zaro {

constexpr float kDrift = 50;
constexpr ActionTag kRest;

void setLongPress(Node& node, LongPress press) {
  struct Finger {
    LongPress press;
    Vec2 start;
    bool drifted = false, rests = false;
  };
  auto finger = std::make_shared<Finger>(Finger{std::move(press), {}});
  auto follow = [at = &node, finger](TouchPhase phase, Vec2 world) {
    Finger& it = *finger;
    if (phase == TouchPhase::Began) {
      if (it.press.begins && !it.press.begins()) return false;
      it.start = world;
      it.drifted = it.rests = false;
      auto rest = [at, finger] {
        finger->rests = true;
        engine().touches().hold(*at);
        finger->press.rests();
      };
      at->performWithDelay(rest, it.press.seconds)->setTag(kRest);
    } else if (phase == TouchPhase::Moved) {
      Vec2 way = world - it.start;
      // Each axis is measured alone: a way of (40, 45) still counts as resting, though it is about
      // 60 long.
      if (it.rests || std::max(std::abs(way.x), std::abs(way.y)) <= kDrift) return true;
      it.drifted = true;
      at->stopActionByTag(kRest);
    } else {
      at->stopActionByTag(kRest);
      // Without `lost`, a lost touch reaches `ends` with false, because its phase is not Ended.
      if (phase == TouchPhase::Lost && it.press.lost) it.press.lost();
      else it.press.ends(phase == TouchPhase::Ended && !it.drifted && !it.rests);
    }
    return true;
  };
  node.setTouchHandler(follow);
  TouchDispatcher::setWatching(node, true);
}

}  // namespace zaro
