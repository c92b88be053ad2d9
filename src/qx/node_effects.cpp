/*
 * Builds looping effects and entrances out of engine actions, and does the arithmetic for placing
 * nodes and moving points. The scale, bob and fade loops pass through one helper that chains their
 * steps and starts them on the node, while the brightness pulse and the flicker keep their state
 * inside scheduled callbacks. The entrance functions only build an action, which the caller has to
 * run. The placing and stepping functions work from the values given, and a mover has to feed each
 * returned position into the next call.
 */
#include "qx/node_effects.h"

#include <algorithm>

#include "engine/engine.h"

namespace zaro {
namespace {

// Marks the bobbing action, so that a second tink on the same node replaces the first.
constexpr ActionTag kTink;

Ref<Action> run(Node* node, act::ActionList actions, bool forever) {
  Ref<Action> action = act::sequence(std::move(actions));
  if (forever) action = act::repeatForever(action);
  return node->runAction(action);
}

// The fade lasts only as long as the first move. Both moves are relative: with 200 and then -20
// the node ends 180 from where it began, so it has to be placed that far short of its goal.
Ref<Action> bump(Vec2 first, float firstSeconds, Vec2 second, float secondSeconds) {
  return act::spawn({act::sequence({act::moveBy(firstSeconds, first), act::moveBy(secondSeconds, second)}),
                     act::fadeIn(firstSeconds)});
}

}  // namespace

// Each half takes half the duration. The end is baseScale and not the scale the node had before,
// so a node drawn at 0.8 needs 0.8 passed as baseScale.
Ref<Action> breath(Node* node, Breath how) {
  if (!node) return nullptr;
  return run(node, {act::scaleTo(how.duration / 2, how.scale), act::scaleTo(how.duration / 2, how.baseScale)},
             how.forever);
}

Ref<Action> tink(Node* node, bool forever, float height, float duration) {
  if (!node) return nullptr;
  // Without this stop two tinks would both set the node's position. The targets below are absolute
  // and worked out once, so a move made from outside is overridden while the node bobs.
  node->stopActionByTag(kTink);
  Vec2 rest = node->position();
  return run(node,
             {act::moveTo(duration / 2, rest + Vec2{0, height}), act::moveTo(duration / 2, rest - Vec2{0, height})},
             forever)
      ->setTag(kTink);
}

// Always loops, and comes back to 255 whatever opacity the node had before.
void shimmer(Node* node, float dim, float duration) {
  if (node) run(node, {act::fadeTo(duration / 2, dim), act::fadeTo(duration / 2, 255)}, true);
}

void lightAndDark(Node* node, float step, float minimum) {
  if (!node) return;
  node->setColor({255, 255, 255});
  // The change starts negative, so the light falls first, whatever the sign of step. With step 1
  // and minimum 128 the way down takes 127 ticks, about 4.2 seconds. The minimum has to lie within
  // 0 and 255, or neither the clamp nor the cast to uint8_t has a defined result.
  node->schedule(
      [node, light = 255.f, change = -std::abs(step), minimum]() mutable {
        light = std::clamp(light + change, minimum, 255.f);
        // The clamp lands exactly on the limits, so the turn comes even when step doesn't divide
        // the range evenly.
        if (light <= minimum) change = std::abs(change);
        else if (light >= 255) change = -std::abs(change);
        uint8_t value = uint8_t(light);
        node->setColor({value, value, value});
      },
      0.033f);
}

void blink(Node* node, float duration, float frequency, std::function<void(Node*)> onEnd) {
  if (!node) return;
  float opacity = node->opacity();
  // The frequency counts switches, not full cycles: 10 switches every 0.1 seconds, which is five
  // dim and bright pairs a second. It must not be 0.
  Ref<Action> flicker =
      node->schedule([node, dim = false]() mutable { node->setOpacity((dim = !dim) ? 25 : 255); }, 1 / frequency);
  node->performWithDelay(
      [node, flicker, opacity, onEnd = std::move(onEnd)] {
        // The flicker stops before the opacity is restored, or a later tick would overwrite it.
        // onEnd comes last and so finds the node restored.
        node->stopAction(flicker.get());
        node->setOpacity(opacity);
        if (onEnd) onEnd(node);
      },
      duration);
}

// The move is relative, so the node has to start at its final place minus the offset.
Ref<Action> getFadeInAction(Vec2 offset, float duration) {
  return act::spawn({act::moveBy(duration, offset), act::fadeIn(duration)});
}

Ref<Action> getBumpAction(float first, float firstSeconds, float second, float secondSeconds) {
  return bump({first, 0}, firstSeconds, {second, 0}, secondSeconds);
}

Ref<Action> getBumpActionY(float first, float firstSeconds, float second, float secondSeconds) {
  return bump({0, first}, firstSeconds, {0, second}, secondSeconds);
}

void offsetNode(Node* node, Vec2 offset) {
  if (node) node->setPosition(node->position() + offset);
}

// Both nodes' positions are taken in the same coordinates, so they should share a parent. To the
// right, a target at x 100 and 50 wide, a gap of 10 and a node 20 wide, both anchored in the
// middle, give 100 + 25 + 10 + 10 = 145.
Vec2 convertPosToTarget(const Node& node, const Node& target, float gap, bool toRight) {
  Size size{target.width() * target.scaleX(), target.height() * target.scaleY()};
  Size own{node.width() * node.scaleX(), node.height() * node.scaleY()};
  // A position is where the anchor lies, so the middle is found from the anchor's distance to 0.5.
  Vec2 middle{target.x() + size.width * (0.5f - target.anchor().x),
              target.y() + size.height * (0.5f - target.anchor().y)};
  Vec2 anchor = node.anchor();
  if (toRight)
    return {middle.x + size.width / 2 + gap + anchor.x * own.width, middle.y - (0.5f - anchor.y) * own.height};
  return {middle.x - (0.5f - anchor.x) * own.width, middle.y - size.height / 2 - gap - (1 - anchor.y) * own.height};
}

// Each node is placed from the one before it, which must already have its position, so the order
// counts. No entry may be null.
void mergerButtonItem(const std::vector<Node*>& nodes, Vec2 firstPos, float gap, bool toRight) {
  for (size_t i = 0; i < nodes.size(); ++i)
    nodes[i]->setPosition(i ? convertPosToTarget(*nodes[i], *nodes[i - 1], gap, toRight) : firstPos);
}

// With 4 columns, cells of 100 by 80 and gaps of 10, index 6 is row 1, column 2: x 220, y 90, or
// -90 downward. The columns must not be 0.
Vec2 getRowColPosition(int index, const Grid& grid, bool downward) {
  float y = float(index / grid.columns) * (grid.cellHeight + grid.gapY);
  return {float(index % grid.columns) * (grid.cellWidth + grid.gapX), downward ? -y : y};
}

// Rows are rounded up: 6 cells in 4 columns make (6 + 3) / 4 = 2. The last gap is taken off again,
// and the max keeps an empty grid's height at 0 instead of minus one gap. The width is that of a
// full row even when fewer cells exist.
Size getRowColSize(int count, const Grid& grid) {
  int rows = (count + grid.columns - 1) / grid.columns;
  return {float(grid.columns) * (grid.cellWidth + grid.gapX) - grid.gapX,
          std::max(0.f, float(rows) * (grid.cellHeight + grid.gapY) - grid.gapY)};
}

Vec2 getContentToWinPos(Size box, std::string_view where) {
  Size window = engine().designSize();
  Vec2 room{(window.width - box.width) / 2, (window.height - box.height) / 2};
  // The comparisons count as 0 or 1, so each axis becomes -1, 0 or 1. "right_t" for a 200 by 100
  // box in a 1000 by 600 window gives (400, 250); a word that matches nothing gives the middle.
  int x = where.starts_with("right") - where.starts_with("left");
  int y = (where.ends_with("_t") || where.starts_with("top")) - (where.ends_with("_b") || where.starts_with("bottom"));
  return {room.x * float(x), room.y * float(y)};
}

// The sign of step is ignored. The last step is cut short to land on the goal: from 0 to 10 by 4
// goes 4, 8, 10.
std::pair<float, bool> moveToward3(float from, float to, float step) {
  bool arrives = std::abs(to - from) <= std::abs(step);
  return {arrives ? to : from + std::abs(step) * float(getSign(to - from)), arrives};
}

// The axes don't wait for each other: from (0, 0) to (10, 3) by 3 comes (3, 3), then (6, 3). It
// has arrived only when both have.
Step moveToward2(Vec2 from, Vec2 to, float step) {
  auto [x, there] = moveToward3(from.x, to.x, step);
  auto [y, above] = moveToward3(from.y, to.y, step);
  return {{x, y}, there && above};
}

Step moveToward(Vec2 from, Vec2 to, float step) {
  Vec2 way = to - from;
  float distance = way.length();
  // For a step of 0 or more this also catches a distance of 0, which the division below couldn't
  // take. Otherwise (0, 0) to (30, 40) by 10 covers a fifth of the way, to (6, 8).
  if (distance <= step) return {to, true};
  return {from + way * (step / distance), false};
}

}  // namespace zaro
