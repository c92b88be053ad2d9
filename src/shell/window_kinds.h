// Kinds of windows that several features open.
#pragma once
#include "shell/base_ui.h"

namespace zaro {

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

}  // namespace zaro
