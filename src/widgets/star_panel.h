// Rows of stars (or other marks).
#pragma once
#include <string>
#include <vector>

#include "qx/mm_node.h"

namespace zaro {

class Sprite;

struct StarStyle {
  std::string light;  // the common star when empty
  std::string dark;   // fills up to `max`
  int max = 0;
  float step = 0;  // from star to star; 0: as close as their number asks for
  bool column = false;
};

// Its position is its middle, whatever the number of stars.
class MMStarPanel : public MMNode {
 public:
  static constexpr int kMost = 20;  // whatever the server says
  void ctor(int count = 0, const StarStyle& style = {});
  void setStar(int count);
  int getStar() const { return count_; }

 private:
  StarStyle style_;
  std::vector<Ref<Sprite>> stars_;
  int count_ = 0;
};

// Stars out of a maximum, the missing ones dark. It begins at its position, half as high as a star.
class StarGroup : public MMStarPanel {
 public:
  void ctor(float x, float y, int count, int max, bool showDark = true);
  void setStarNum(int count) { setStar(count); }
};

}  // namespace zaro
