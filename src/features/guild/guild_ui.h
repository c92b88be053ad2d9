// A window of the guild: a title and the way back, over the guild's own shade.
#pragma once
#include "services/language_manager.h"
#include "shell/base_ui.h"

namespace zaro {

class GuildUI : public BaseUI {
 protected:
  void ctor(const OpenArgs& data, Size size, const std::string& title, ResourceItems resources = kUsualResources) {
    uiLayerBg = "guild_ui_bg";
    BaseUI::ctor(data, {.background = "",
                        .backgroundSize = size,
                        .title = title,
                        .backButton = true,
                        .closeButton = false,
                        .showResources = true,
                        .resources = resources});
  }
};

// One of the tabs above a list.
inline Ref<MMSButton> createTab(const char* key) {
  return createButton(g_load_ui + "tab_normal.png", "", {}, key, getTxt(key), 24, g_load_ui + "tab_selected.png");
}

}  // namespace zaro
