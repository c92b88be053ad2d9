// The festive door to the red packets. The first time it opens with all its splendour.
#pragma once
#include "shell/base_ui.h"

namespace zaro {

class RedPackEntryUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void playOpening();
  void showGifts();
  void play(const char* effect, Vec2 position, float scale, std::function<void()> done);

  Ref<MMNode> door_;
};

}  // namespace zaro
