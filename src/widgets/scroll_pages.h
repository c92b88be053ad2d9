// Content that scrolls as a whole: by pages, or one piece of a list.
#pragma once
#include <vector>

#include "engine/clip.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

// Pages below each other. A fling turns to the next one; short of that, the page comes back.
class MMScrollPagePanel : public ClipRect {
 public:
  void ctor(Size page);
  void addPage(const Ref<Node>& page);
  void moveTo(int page, float seconds = 0.2f);  // from 0
  int currentPage() const { return page_; }
  bool takesDrag(Vec2 moved) const override { return std::abs(moved.y) > 12; }

 private:
  bool onTouch(TouchPhase phase, Vec2 world);

  Ref<Node> strip_;
  int pages_ = 0, page_ = 0;
  float grabbed_ = 0, start_ = 0;
};

// A panel over a list of contents, of which it shows the first.
class MMScrollLayer : public MMScrollPanel {
 public:
  void pushDisplayObj(const std::vector<Ref<Node>>& contents);
  void show();
  void clearAllDispLayObj();

 private:
  std::vector<Ref<Node>> displayAry_;
};

}  // namespace zaro
