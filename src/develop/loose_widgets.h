// Widgets that no screen of the game shows, on a screen of their own.
#pragma once
#include "shell/base_ui.h"

namespace zaro {

class LooseWidgetsUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void showTexts();
  void showPages();
  void showLights();
  void showDrawing();
  void put(const Ref<Node>& widget, Vec2 at, float scale = 1);
};

}  // namespace zaro
