// Switches the campaign's map between the common and the elite stages.
#pragma once
#include <functional>

#include "proto/change.pb.h"
#include "widgets/guide_points.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class LevelTab : public MMSTabGroup {
 public:
  // `changed` is called when the player has chosen the other mode.
  void ctor(std::function<void()> changed);
  static int eleUnlockLevel();

 protected:
  void onEnter() override;

 private:
  void select(int mode, int before);
  void switchRedDot();
  void onRedDot(const bool&) { switchRedDot(); }
  void updateDoubleAlert();
  void onStageOpened();
  void onDoubleChange(const proto::ChangeNotification&) { updateDoubleAlert(); }
  void fadeOut();
  void fadeIn();

  std::function<void()> changed_;
};

}  // namespace zaro
