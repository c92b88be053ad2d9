// The picture story that introduces the guild wars: six pages to swipe or tap through. The last page's button closes
// it.
#pragma once
#include <vector>

#include "engine/scroll_view.h"
#include "engine/sprite.h"
#include "services/layer_manager.h"

namespace zaro {

class SocaityBattleLeadPanel : public MMNode {
 public:
  // Over all screens. `again`: the player asked for it from the help.
  static void show(bool again, const Owner& owner);
  void ctor(bool again);

 private:
  Ref<Node> makePage(int index, bool again);
  void setCurDotByIndex(int index);
  void end();

  Ref<PageView> pages_;
  std::vector<Ref<Sprite>> dotsObj;
};

}  // namespace zaro
