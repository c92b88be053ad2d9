#include "widgets/side_tabs.h"

#include "base/text.h"
#include "widgets/gui_creator.h"

namespace zaro {

void SideTabs::ctor(const std::vector<std::string>& titles, Handler changed) {
  MMSTabGroup::ctor(0, 0, std::move(changed));
  float y = 0;
  for (auto& title : titles) {
    auto tab = createButton(g_load_ui + "btn/tab_btn21.png", "", {}, "", title, 28, g_load_ui + "btn/tab_normal.png");
    addWidgetTab(tab, "roleUITabGroup_" + toText(int64_t(tabCount() + 1)), 26, y);
    y -= 140;
  }
}

}  // namespace zaro
