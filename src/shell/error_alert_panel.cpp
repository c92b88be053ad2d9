/*
 * Builds a centred panel on the alert layer with a title, a scrolling text and one button that
 * removes the panel again. Each panel is independent: a further show adds another one.
 */
#include "shell/error_alert_panel.h"

#include "engine/scroll_view.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

void ErrorAlertPanel::show(const std::string& text) {
  g_LayerManager->alertLayer->addChild(make<ErrorAlertPanel>(text), nullptr);
}

void ErrorAlertPanel::ctor(const std::string& text) {
  constexpr Size kText{600, 400};
  setName("ErrorAlertPanel");
  setPosition(g_gameManager->screenCenter());
  auto background = createScale9Sprite(g_load_ui + "UpdateNotice_bg.png", {60, 60, 60, 60}, {680, 580});
  background->setTouchHandler(keepTouch);
  addChild(background);
  // Half of the background's height of 580 is 290, so the text area is placed at 290 - 65 - 400 =
  // -175 and the button at -245.
  float top = background->height() / 2;
  addChild(createMMLabel(getTxt("c00107"), 32, {0, top - 36}, {.strokeColor = C3_BLACK, .color = C3_RED}));

  auto scroll = make<ScrollView>(kText);
  scroll->setPosition(-kText.width / 2, top - 65 - kText.height);
  // The width is fixed and the height left at 0, so the label's height follows from its wrapped
  // text. The scroll area needs that height, which is why the label is made before setInnerSize.
  auto label = createMMLabel(text, 24, {}, {.dimensions = {kText.width, 0}, .anchor = {0, 1}, .strokeColor = C3_BLACK});
  scroll->setInnerSize({kText.width, label->height()});
  label->setPosition(0, scroll->inner().height());
  scroll->inner().addChild(label);
  scroll->jumpToTop();
  addChild(scroll);

  auto button = createButton(g_load_ui + "btn_red.png", "", {0, -top + 45}, "btn_error_ok", getTxt("c00031"), 32);
  button->setOnClickHandlerWithSound([this] { removeFromParent(); });
  addChild(button);
}

}  // namespace zaro
