/*
 * Asks for an account name in a dialog on the alert layer and hands the trimmed text to a
 * callback. Opening it takes away a panel that is still there, found by its node name, so ctor()
 * has to set that same name. The return key and the green button both end in confirm(), which
 * leaves the panel open while the text is blank.
 */
#include "app/account_panel.h"

#include "base/text.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr int kLongestName = 16;

void AccountPanel::open(Done done) {
  Layer& layer = *g_LayerManager->alertLayer;
  if (Node* old = layer.childByName("AccountPanel")) old->removeFromParent();
  make<AccountPanel>(std::move(done))->show(layer, nullptr);
}

void AccountPanel::ctor(Done done) {
  MMDialog::ctor({520, 330}, getTxt("f00158"), {.closeOutside = false});
  done_ = std::move(done);
  setName("AccountPanel");
  Size size{360, 56};
  auto frame = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {16, 16, 16, 16}, size);
  frame->setPosition(width() / 2, 178);
  addChild(frame);
  field_ = make<TextField>(Size{size.width - 32, size.height}, 26.f);
  field_->setName("account");
  field_->setPlaceholder(getTxt("f_account"));
  field_->setMaxLength(kLongestName);
  field_->setAnchor(0.5f, 0.5f);
  field_->setPosition(frame->position());
  field_->onEvent([this](TextField::Event event) {
    if (event == TextField::Event::Returned) confirm();
  });
  addChild(field_);
  add_btn(g_load_ui + "btn_green.png", "btn_account", width() / 2, 76, this, getTxt("f00013"))
      ->setOnClickHandlerWithSound([this] { confirm(); });
}

void AccountPanel::confirm() {
  std::string account = trim(field_->text());
  if (account.empty()) {
    g_alertManager->floatMsg(getTxt("f_account"), C3_YELLOW);
    return field_->attach();
  }
  field_->detach();
  // Moved out first, so that the call below needs no member of a panel that close() may have let
  // go.
  auto done = std::exchange(done_, {});
  close();
  if (done) done(account);
}

}  // namespace zaro
