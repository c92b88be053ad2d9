// Small looping effects, entrances and placing of nodes that screens share.
#pragma once
#include <functional>
#include <string_view>
#include <vector>

#include "engine/action.h"
#include "engine/node.h"

namespace zaro {

// Effects. A null node is left alone. They run until the node's actions are stopped or it goes.
struct Breath {
  bool forever = false;
  float scale = 1.2f, duration = 1, baseScale = 1;
};
Ref<Action> breath(Node* node, Breath how = {});                                            // grows and shrinks back
Ref<Action> tink(Node* node, bool forever = false, float height = 15, float duration = 1);  // bobs up and down
void shimmer(Node* node, float dim = 127, float duration = 2);                              // fades and comes back
void lightAndDark(Node* node, float step = 1, float minimum = 128);                         // pulses in brightness
// Flickers and is as before at the end.
void blink(Node* node, float duration = 1, float frequency = 10, std::function<void(Node*)> onEnd = {});

// Entrances.
Ref<Action> getFadeInAction(Vec2 offset, float duration);
// Goes `first` far and springs back by `second`, fading in meanwhile: getBumpActionY(200, 0.2f, -20, 0.1f).
Ref<Action> getBumpAction(float first, float firstSeconds, float second, float secondSeconds);
Ref<Action> getBumpActionY(float first, float firstSeconds, float second, float secondSeconds);

// Places.
void offsetNode(Node* node, Vec2 offset);
// Where `node` stands beside `target` (to its right, or below it), centred, with a gap.
Vec2 convertPosToTarget(const Node& node, const Node& target, float gap = 0, bool toRight = true);
// Lines the nodes up from the first position on, as a row or a column.
void mergerButtonItem(const std::vector<Node*>& nodes, Vec2 firstPos, float gap = 0, bool toRight = true);

// A grid filled row by row.
struct Grid {
  int columns = 1;
  float gapX = 0, gapY = 0, cellWidth = 0, cellHeight = 0;
};
Vec2 getRowColPosition(int index, const Grid& grid, bool downward = false);  // the cell's offset; index from 0
Size getRowColSize(int count, const Grid& grid);

// Where the middle of a box stands, from the window's, at one of its edges or corners: "left_t", "left_c", "left_b",
// "right_t", "right_c", "right_b", "top_c", "bottom_c".
Vec2 getContentToWinPos(Size box, std::string_view where);

inline int getSign(float number) { return number < 0 ? -1 : 1; }

struct Step {
  Vec2 position;
  bool arrived;
};
// One step on the straight way from one point to another; or on each axis by itself; or on a line.
Step moveToward(Vec2 from, Vec2 to, float step);
Step moveToward2(Vec2 from, Vec2 to, float step);
std::pair<float, bool> moveToward3(float from, float to, float step);

}  // namespace zaro
