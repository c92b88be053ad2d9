/*
 * Builds a column of tabs at a fixed step downwards and closes the gap when one of them is hidden.
 */
#include "widgets/side_tabs.h"

#include "base/text.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr float kStep = 133;

void SideTabs::ctor(const std::vector<std::string>& titles, Handler changed, const std::string& name) {
  MMSTabGroup::ctor(0, 0, std::move(changed));
  for (auto& title : titles) {
    auto tab = createButton(g_load_ui + "zaro_rolePanelUI/roleTab.png", "", {}, "", title, 28,
                            g_load_ui + "zaro_rolePanelUI/roleTabSelected.png");
    tab->title().setBox({30, 0});  // one sign a line
    tab->title().setHAlign(HAlign::Center);
    // tabCount() is read before the tab joins: the first gets number 1 and y 0, the second number
    // 2 and y -133.
    addWidgetTab(tab, name + toText(tabCount() + 1), 27, -kStep * float(tabCount()));
  }
}

// Tabs count from 1. The hidden one stays in the group, so the numbers of the others hold. Call it
// once for a tab, as each call lifts those below by another step.
void SideTabs::hideTab(int index) {
  getTab(index)->setVisible(false);
  for (int below = index + 1; below <= tabCount(); ++below) getTab(below)->setY(getTab(below)->y() + kStep);
}

}  // namespace zaro
