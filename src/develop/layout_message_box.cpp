/*
 * Ties the layout's buttons to stored answers, so a button has to be registered before show picks
 * the visible ones, while its answer may still be set until the tap.
 */
#include "develop/layout_message_box.h"

#include "engine/label.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"

namespace zaro {

void CCSMessageBox::registerBtn(Which which, const std::string& node) {
  if (!registerMenuHandler(node, [this, which] {
        // Keeps the box alive until close has run, even if the handler drops the last other
        // reference.
        Ref<CCSMessageBox> alive(this);
        if (auto handler = handlers_[which]) handler();
        close();
      }))
    return;
  buttons_[which] = node;
}

void CCSMessageBox::setText(const std::string& node, const std::string& text) {
  if (auto* label = node.empty() ? nullptr : childByName<Label>(node)) label->setText(text);
}

void CCSMessageBox::show(bool single, bool system) {
  // Close is left as the layout has it; `single` shows Ok and hides Yes and No.
  for (Which which : {Ok, Yes, No})
    if (!buttons_[which].empty()) childByName(buttons_[which])->setVisible((which == Ok) == single);
  setAnchor(0.5f, 0.5f);
  setPosition(g_gameManager->screenCenter());
  (system ? g_LayerManager->msgLayer : g_LayerManager->alertLayer)->addChild(this, nullptr);
}

}  // namespace zaro
