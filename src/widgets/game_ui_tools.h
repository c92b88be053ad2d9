// Small compositions that many screens share: framed heads, lines and columns of mixed texts and pictures, amounts
// owned.
#pragma once
#include <string>
#include <vector>

#include "engine/sprite.h"
#include "widgets/mm_label.h"

namespace zaro {

// A head in its frame, 120 pixels wide, with a level badge when there is a level. Its position is its middle.
Ref<MMNode> createHeadImg(const std::string& picture, int level = 0);

// A text, or a picture; with a size the picture is stretched by nine slices.
struct ContentItem {
  std::string text{};
  float fontSize = 24;
  Color color = C3_WHITE;
  std::string picture{};
  float scale = 1;
  Size size{};
  Scale9Sprite::Margins margins{10, 10, 10, 10};
  float width = 0;  // in a line: the room it takes, in a column: where its text wraps; 0: its own
  float gap = 0;    // behind it
};
// From left to right, each in the middle of the line; and from top to bottom. The node is as large as its content.
Ref<MMNode> createContentNode(const std::vector<ContentItem>& items);
Ref<MMNode> createContentNodeY(const std::vector<ContentItem>& items);

// What the player has of a currency, in its box.
class CostNode : public MMNode {
 public:
  void ctor(int costType);

 private:
  void refresh();
  Ref<MMLabel> costNumTfd_;
  int type_ = 0;
};

// "雷恩+3": the name of a hero with the "+" of its quality.
std::string getHeroName(int entry, int quality = 0);

}  // namespace zaro
