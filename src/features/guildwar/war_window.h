// A window of the guild wars: a title and the way back, over the sea.
#pragma once
#include "shell/base_ui.h"

namespace zaro {

class WarWindow : public BaseUI {
 protected:
  void ctor(const OpenArgs& data, Size size, const std::string& title, WindowOptions options = {.resources = {}}) {
    uiLayerBg = "searider_mini_bg";
    options.background = "ui_bg";
    options.backgroundSize = size;
    options.title = title;
    options.backButton = true;
    options.closeButton = false;
    BaseUI::ctor(data, options);
  }
};

}  // namespace zaro
