/*
 * Shows a store's start picture fading in over a white ground, then calls back.
 */
#include "app/splash.h"

#include "engine/action.h"
#include "services/config.h"
#include "widgets/full_picture.h"

namespace zaro {

constexpr float kFade = 0.68f, kWhole = 2.414f;  // seconds

void StartEngineScene::ctor(std::function<void()> ended, float wait) {
  Scene::ctor();
  auto white = make<ColorRect>(g_gameManager->winSize, C3_WHITE);
  white->setPosition(g_gameManager->getLeftBottomPos());
  addChild(white);
  int store = g_config.CONFIG_SDKID;
  auto picture = fullPicture(g_load_ui + "gameStartImg" + (store ? "_" + std::to_string(store) : "") + ".png");
  picture->setOpacity(0);
  picture->runAction(act::sequence({act::delay(wait), act::fadeIn(kFade)}));
  addChild(picture);
  // Counted from the same start as the fade: with a wait of 1 the picture is whole at 1.68 s and
  // ended runs at 3.414 s.
  performWithDelay(std::move(ended), wait + kWhole);
}

}  // namespace zaro
