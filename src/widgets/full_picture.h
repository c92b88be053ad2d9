// A picture that fills the window, whatever its shape.
#pragma once
#include <algorithm>

#include "services/game_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

inline Ref<Sprite> fullPicture(const std::string& file) {
  auto picture = createSprite(file);
  g_gameManager->toCenter(picture.get());
  Size window = g_gameManager->winSize;
  if (picture->width() > 0)
    picture->setScale(std::max(window.width / picture->width(), window.height / picture->height()));
  return picture;
}

}  // namespace zaro
