// How windows of several features look, and how they fit the scene.
#pragma once
#include <algorithm>

#include "services/game_manager.h"
#include "shell/base_ui.h"

namespace zaro {

inline constexpr float kBarFoot = 64;  // the lower edge of the resource bar, from the top of the screen

// On the common ground, left by the back button, and still seen below the next window.
inline WindowOptions stageWindow(Size size, const std::string& title = "") {
  return {.background = "",
          .backgroundSize = size,
          .title = title,
          .backButton = true,
          .closeButton = false,
          .showResources = true,
          .alwaysOpen = true};
}

// For screens that are laid out for the widest window: squarer ones show them smaller.
inline void fitWindow(BaseUI& screen) {
  constexpr float widest = 1280;
  screen.setScale(std::min(1.f, g_gameManager->sceneWidth / widest));
}

}  // namespace zaro
