// A paragraph of differently coloured texts, pictures and nodes, wrapped at a width.
#pragma once
#include <string>
#include <vector>

#include "engine/node.h"

namespace zaro {

struct RichPart {
  std::string text;     // or:
  std::string picture;  // a file; or:
  Ref<Node> node;
  Color color{};
  float size = 22;
  float scale = 1;  // of a picture
  Color outline{0, 0, 0};
  float outlineWidth = 0;
  std::function<void()> click{};
};

class RichText : public Node {
 public:
  // Width 0 doesn't wrap. The content size is what the parts need.
  void ctor(const std::vector<RichPart>& parts, float width, float lineGap = 4);
};

}  // namespace zaro
