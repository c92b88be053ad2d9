// A scrolling area for content of any kind. Either each node goes below the last one (addScrollNode), or the screen
// places them itself (addContent): y then grows upwards from the content's lower end, and the area grows with the
// furthest node. For equal cells, take MMListView.
#pragma once
#include <functional>
#include <vector>

#include "engine/scroll_view.h"

namespace zaro {

class MMScrollPanel : public ScrollView {
 public:
  void ctor(float x, float y, float width, float height, bool isVertical = true);

  void addScrollNode(const Ref<Node>& node, float gap = 0);  // right of the last one where the area scrolls sideways
  void addContent(const Ref<Node>& node);
  void removeContent(Node* node);  // the others keep their places
  void clearListHdr();
  void setInnerContainerSize(Size size);

  float getScrollMaxL() const { return scrollMaxL_; }
  // The offset that shows the start.
  float getScrollTopPos() const { return isVertical_ ? height() - inner().height() : 0; }
  float getScrollY() const { return inner().y(); }
  void setScrollMoveHdr(float offset, float seconds);
  void setPercent(float part);  // 0 is the start, 1 the end
  // A bar at the edge that tells how much there is. It comes when one scrolls, and fades; or it stays.
  void showSlider(bool always = true);

 private:
  struct Stacked {
    Node* node;
    float from;  // the start of the content
    float gap;   // before it
  };
  void setLength(float length);

  std::vector<Stacked> stacked_;
  float scrollMaxL_ = 0;
  bool isVertical_ = true;
};

}  // namespace zaro
