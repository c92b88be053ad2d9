/*
 * Keeps the two callbacks that initByData receives and hands them on while the scene builds
 * itself.
 */
#include "shell/basic_scene.h"

#include "services/game_manager.h"

namespace zaro {

void BasicScene::initByData(const OpenArgs& data, std::function<void()> onComplete, Progress onProgress) {
  // Both are stored before init runs, because the default init reports completion from inside that
  // call.
  complete_ = std::move(onComplete);
  progress_ = std::move(onProgress);
  init(data);
}

void BasicScene::onInitProgress(float percent, const std::string& text) {
  if (progress_) progress_(percent, text);
}

// Below the city's activities.
BasicScene::AnnouncementPlace BasicScene::announcementPlace() const {
  return {{g_gameManager->hSceneWidth, g_gameManager->getLeftTopPos().y - 215}};
}

void BasicScene::onInitComplete() {
  // The callback is taken out before it runs, so a second onInitComplete finds it empty and does
  // nothing.
  if (auto complete = std::exchange(complete_, {})) complete();
}

}  // namespace zaro
