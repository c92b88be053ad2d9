#include "widgets/help_panel.h"

#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

Ref<HelpPanel> HelpPanel::open(const std::string& title, const std::string& text) {
  auto panel = make<HelpPanel>(title, text);
  panel->show();
  return panel;
}

void HelpPanel::ctor(const std::string& title, const std::string& text, float footer) {
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  addChild(make<GameMaskPanel>([this] { close(); }), -10);
  auto frame = createScale9Sprite(g_load_ui + "angel_bg_right.png", {60, 60, 60, 60}, kSize, {0, 0});
  frame->setTouchHandler([](TouchPhase, Vec2) { return true; });
  addChild(frame);
  auto plate = add_img(g_load_ui + "ui_title_bg.png", "", kSize.width / 2, 600, this);
  plate->addChild(createMMLabel(title, 28, {plate->width() / 2, plate->height() / 2}));

  constexpr float left = 34, edge = 16;
  Size area{kSize.width - 2 * left, 510 - footer};
  auto ground = createScale9Sprite(g_load_ui + "angel_aura_panel_bg.png", {20, 20, 20, 20}, area, {0, 0});
  ground->setPosition(left, 40 + footer);
  addChild(ground);
  auto scroll = make<MMScrollPanel>(left + edge, 40 + footer + edge, area.width - 2 * edge, area.height - 2 * edge);
  auto label = createMMLabel(text, 22, {}, {.dimensions = {area.width - 2 * edge, 0}, .anchor = {0, 0}});
  label->setLineHeight(32);
  scroll->addScrollNode(label);
  addChild(scroll);

  auto closeBtn = add_btn(g_load_ui + "closeBtn.png", "btn_help_close", kSize.width - 16, kSize.height - 16, this);
  closeBtn->setOnClickHandlerWithSound([this] { close(); });
  addEventListener(open_the_leadpageview_event, this, &HelpPanel::stepAside);
  addEventListener(lead_page_last_cell_btn_click_event, this, &HelpPanel::comeBack);
}

void HelpPanel::show(Node* parent) {
  Node& holder = parent ? *parent : *g_LayerManager->uiLayer;
  setPosition(parent ? Vec2{parent->width() / 2, parent->height() / 2} : g_gameManager->screenCenter());
  holder.addChild(this, 1000);
}

}  // namespace zaro
