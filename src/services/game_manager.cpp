/*
 * Derives halves and scales from the design size, which the getters for corners, centre and offset
 * then read; they stay unchanged until measure() runs again.
 */
#include "services/game_manager.h"

#include "engine/engine.h"

namespace zaro {

void GameManager::measure() {
  winSize = engine().designSize();  // a painting fills the rest of other shapes
  hWinWidth = winSize.width / 2;
  hWinHeight = winSize.height / 2;
  Size design = engine().designSize();
  sceneWidth = design.width;
  sceneHeight = design.height;
  hSceneWidth = std::floor(sceneWidth / 2);
  hSceneHeight = std::floor(sceneHeight / 2);
  // 1 at a design 1200 wide; 1280 gives about 1.07.
  iphoneSceneScaleX = sceneWidth / 1200;
  iphoneSceneScaleY = sceneHeight / 720;
}

void GameManager::adjustImg(Node* node) const {
  // A node without a size would divide by zero.
  if (node && node->width() > 0 && node->height() > 0)
    node->setScale(sceneWidth / node->width(), sceneHeight / node->height());
}

}  // namespace zaro
