#include "app/account_panel.h"

#include "base/text.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr int kLongestName = 16;

void AccountPanel::show(std::function<void(const std::string&)> done) {
  Node& layer = *g_LayerManager->alertLayer;
  if (Node* open = layer.childByName("AccountPanel")) open->removeFromParent();
  layer.addChild(make<AccountPanel>(std::move(done)));
}

void AccountPanel::ctor(std::function<void(const std::string&)> done) {
  done_ = std::move(done);
  setName("AccountPanel");
  auto shade = make<ColorRect>(g_gameManager->winSize, C3_BLACK, 120.f);
  shade->setPosition(g_gameManager->getLeftBottomPos());
  shade->setTouchHandler([](TouchPhase, Vec2) { return true; });
  addChild(shade);
  auto box = createSprite(g_load_ui + "alert_bg.png");
  g_gameManager->toCenter(box.get());
  addChild(box);
  float middle = box->width() / 2;
  add_img(g_load_ui + "gameAlertPanelLine.png", "", middle, box->height() - 62, box.get());
  add_txt(26, getTxt("f00158"), middle, box->height() - 38, box.get());

  Size size{320, 52};
  auto frame = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {16, 16, 16, 16}, size);
  frame->setPosition(middle, box->height() / 2 + 20);
  box->addChild(frame);
  field_ = make<TextField>(Size{size.width - 30, size.height}, 26.f);
  field_->setName("account");
  field_->setPlaceholder(getTxt("f_account"));
  field_->setMaxLength(kLongestName);
  field_->setAnchor(0.5f, 0.5f);
  field_->setPosition(frame->position());
  field_->onEvent([this](TextField::Event event) {
    if (event == TextField::Event::Returned) confirm();
  });
  box->addChild(field_);
  add_btn(g_load_ui + "btn_green.png", "btn_account", middle, 60, box.get(), getTxt("f00013"))
      ->setOnClickHandlerWithSound([this] { confirm(); });
}

void AccountPanel::confirm() {
  std::string account = trim(field_->text());
  if (account.empty()) return field_->attach();
  field_->detach();
  auto done = std::exchange(done_, {});
  removeFromParent();
  if (done) done(account);
}

}  // namespace zaro
