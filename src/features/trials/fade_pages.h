// Pages that follow each other by themselves, one fading into the next, with a dot for each below them. A tap or a
// swipe turns them as well; then they rest for a while.
#pragma once
#include <vector>

#include "engine/action.h"
#include "qx/mm_node.h"

namespace zaro {

class FadePages : public MMNode {
 public:
  void ctor(Size size);  // of a page
  // `shown` is called each time the page comes up.
  void addPage(const Ref<Node>& page, std::function<void()> shown = {});
  void showByIndex(int index, bool animated = true);  // from 0; it wraps around in both directions
  void autoChangeIndex();                             // the next one every five seconds

 private:
  struct Page {
    Ref<Node> node, dot;
    std::function<void()> shown;
  };
  void onTouch(TouchPhase phase, float x);

  std::vector<Page> pages_;
  int showIndex_ = -1;
  float beganX_ = 0;  // of the finger
  int64_t began_ = 0;
  Ref<Action> turning_;
};

}  // namespace zaro
