// The campaign's map: every stage that the player has reached stands there as a building; a tap opens its detail.
#pragma once
#include "features/campaign/level_cloud.h"
#include "features/campaign/level_scene.h"
#include "features/campaign/level_tab.h"
#include "shell/base_ui.h"
#include "shell/open/level_open.h"

namespace zaro {

class LevelSelector : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  static void openAt(int stage);  // also when the map is open already and lies below other screens
  void show() override;
  void hide() override;
  void close() override;

 protected:
  void onEnter() override;
  void onBackHandler() override;

 private:
  void addForeground();
  void goTo(const int& stage);
  Stage* opened() const;
  void checkGuide();
  void onStageOpened() { options_.alwaysOpen = true; }  // its detail lies over the map
  void fadeBackButton(float opacity);
  void hideBackButton() { fadeBackButton(0); }
  void showBackButton() { fadeBackButton(255); }

  LevelSelectOpen open_;
  Ref<LevelScene> scene_;
  Ref<LevelCloud> cloud_;
  Ref<MMNode> foreground_;  // what the player taps beside the map
};

}  // namespace zaro
