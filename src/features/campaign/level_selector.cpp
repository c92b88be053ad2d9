#include "features/campaign/level_selector.h"

#include "model/level_manager.h"
#include "shell/open/level_open.h"

namespace zaro {

void LevelSelector::ctor(const OpenArgs& data) {
  isShowToolBtn = true;
  BaseUI::ctor(data, {.backButton = true, .closeButton = false});
  scene_ = make<LevelScene>();
  addChild(scene_);
  if (int level = data.getOr<LevelSelectOpen>().dstLevel) scene_->goToDstLevel(level);
  else scene_->switchMode();
}

void LevelSelector::onBackHandler() { onCloseHandler(); }

void LevelSelector::close() {
  g_levelManager->refreshLevelRedDot();
  BaseUI::close();
}

}  // namespace zaro
