// The screen's geometry in design units, and a few facts that screens share.
#pragma once
#include "engine/node.h"
#include "services/services.h"

namespace zaro {

class GameManager {
 public:
  GameManager() { measure(); }
  void measure();  // after the design or the window changed

  Size winSize;  // the window: at least the scene
  float hWinWidth = 0, hWinHeight = 0;
  float sceneWidth = 0, sceneHeight = 0;  // the design
  float hSceneWidth = 0, hSceneHeight = 0;
  float iphoneSceneScaleX = 1, iphoneSceneScaleY = 1;

  bool isBattleScene = false;  // the battle scene is shown: no alerts and no re-login then

  // The corners of what the player sees.
  Vec2 getLeftBottomPos() const { return {hSceneWidth - hWinWidth, hSceneHeight - hWinHeight}; }
  Vec2 getRightBottomPos() const { return {hSceneWidth + hWinWidth, hSceneHeight - hWinHeight}; }
  Vec2 getLeftTopPos() const { return {hSceneWidth - hWinWidth, hSceneHeight + hWinHeight}; }
  Vec2 getRightTopPos() const { return {hSceneWidth + hWinWidth, hSceneHeight + hWinHeight}; }
  // A quarter of what the window has beyond 1280 x 720.
  Vec2 getOffset() const { return {getOffsetX(), getOffsetY()}; }
  float getOffsetX() const { return (hWinWidth - 640) / 2; }
  float getOffsetY() const { return (hWinHeight - 360) / 2; }
  Vec2 screenCenter() const { return {hSceneWidth, hSceneHeight}; }
  void toCenter(Node* node) const {
    if (node) node->setPosition(screenCenter());
  }
  void adjustImg(Node* node) const;  // fills the scene
};

}  // namespace zaro
