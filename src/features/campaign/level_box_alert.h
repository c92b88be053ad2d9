// The star boxes of the chapters that the player has reached, a page each: what is in them, the stars they take, and
// the button that opens them.
#pragma once
#include "engine/scroll_view.h"
#include "model/level_manager.h"
#include "widgets/dialog.h"
#include "widgets/gui_creator.h"

namespace zaro {

class LevelBoxAlert : public MMDialog {
 public:
  static constexpr Size kSize{740, 480};
  void ctor();

 private:
  void update(int page);
  void onTold();
  void turn(int pages);
  void claim();

  int mode_ = LevelManager::Mode_Common;
  Chapter* chapter_ = nullptr;  // the one shown
  Ref<PageView> pages_;
  Ref<MMLabel> title_, stars_;
  Ref<MMSButton> claim_, left_, right_;
};

}  // namespace zaro
