/*
 * Lays a scrolling text on a stretched ground inside a dialog, and hides and shows the panel again
 * on two events.
 */
#include "widgets/help_panel.h"

#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

void HelpPanel::open(const std::string& title, const std::string& text, const Owner& owner) {
  make<HelpPanel>(title, text)->show(*g_LayerManager->dragLayer, owner);
}

void HelpPanel::ctor(const std::string& title, const std::string& text, float footer) {
  constexpr Size size{626, 600};  // below the resource bar
  constexpr float left = 34, foot = 36, edge = 16;
  MMDialog::ctor(size, title);
  // The ground takes what the title and the margins leave: 626 - 68 = 558 wide and 600 - 96 - 36 =
  // 468 high. A footer of 60 makes it 408 high and lifts it by 60.
  Size area{size.width - 2 * left, size.height - 96 - foot - footer};
  auto ground = createScale9Sprite(g_load_ui + "angel_aura_panel_bg.png", {20, 20, 20, 20}, area, {0, 0});
  ground->setPosition(left, foot + footer);
  addChild(ground);
  auto scroll = make<MMScrollPanel>(left + edge, foot + footer + edge, area.width - 2 * edge, area.height - 2 * edge);
  // The width is fixed so that lines wrap; the height of 0 lets it grow.
  auto label = createMMLabel(text, 22, {}, {.dimensions = {area.width - 2 * edge, 0}, .anchor = {0, 0}});
  label->setLineHeight(32);
  scroll->addScrollNode(label);
  addChild(scroll);
  addEventListener(open_the_leadpageview_event, this, &HelpPanel::stepAside);
  addEventListener(lead_page_last_cell_btn_click_event, this, &HelpPanel::comeBack);
}

}  // namespace zaro
