// Shows one tip at a time beside what it explains. The next touch anywhere hides it.
#pragma once
#include <string>

#include "engine/node.h"

namespace zaro {

class TipsManager {
 public:
  // Places the tip's lower left corner, moved inwards where it would leave the screen.
  void showTip(const Ref<Node>& tip, float x = 0, float y = 0);
  void showTextTip(const std::string& text, float x, float y, float width = 300, float fontSize = 24);
  void hideTip();
  Node* tip() const { return tip_.get(); }

 private:
  Ref<Node> tip_, touch_;
};

extern TipsManager* g_tipsManager;

}  // namespace zaro
