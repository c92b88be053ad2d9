/*
 * Announces a merchant's coming over the running game and lets the player pay to call the mystery
 * merchant. MerchantNews turns the announce event into a PromptLayer, which plays a chain of timed
 * steps: title, portrait, spoken line, then the wait for a touch. PurchasePanel sends the call but
 * takes its success from the merchant's change event rather than from the server's answer.
 */
#include "features/shop/merchant_panels.h"

#include "engine/action.h"
#include "model/client_player.h"
#include "proto/shop.pb.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "shell/system_event_manager.h"
#include "widgets/armature_box.h"
#include "widgets/dialog.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/spend.h"

namespace zaro {

MerchantNews* g_merchantNews = nullptr;

MerchantNews::MerchantNews() {
  qx_eventManager->addEventListener(MERCHANT_ANNOUNCE_EVENT, this, &MerchantNews::announce);
}

void MerchantNews::announce(Merchant* const& merchant) {
  // An announcement that comes while another is on screen is dropped, not queued. Nothing here
  // resets shown_: the weak reference ends with the layer.
  if (shown_) return;
  auto prompt = make<PromptLayer>(merchant);
  shown_ = prompt.get();
  g_LayerManager->dragLayer->addChild(prompt, nullptr, LayerDepth::News);
}

// --- the announcement

// Writes a text letter by letter.
static void write(MMLabel* label, const std::string& text, float interval, std::function<void()> done) {
  // The time grows with the text: 20 characters at 0.05 s take 1 s, and at half time the first 10
  // stand there.
  label->runAction(act::sequence({act::follow(interval * float(characterCount(text)),
                                              [=](float part) {
                                                label->setText(
                                                    firstCharacters(text, size_t(part * float(characterCount(text)))));
                                              }),
                                  act::call(std::move(done))}));
}

void PromptLayer::ctor(Merchant* merchant) {
  merchant_ = merchant;
  setPosition(g_gameManager->screenCenter());
  // A touch does nothing until showMerchant has written the last line, so merchant_->known is set
  // when the announcement has been played to its end, not when it opens.
  auto seen = [this] {
    if (!isTouch_) return;
    merchant_->known = true;
    removeFromParent();
  };
  addChild(make<GameMaskPanel>(seen), -1);
  auto title = add_txt(50, "", 0, 0, this, {.color = C3_YELLOW_GOLD});
  // Once written, the title rests 0.3 s and fades for 0.5 s before the merchant's part begins. It
  // removes itself last, as the action runs on the title.
  write(title.get(), getTxt(merchant->kind == Merchant::Mystery ? "f00048" : "f00120"), 0.05f,
        [this, title = title.get()] {
          title->runAction(act::sequence(
              {act::delay(0.3f), act::fadeOut(0.5f), act::call([this] { showMerchant(); }), act::removeSelf()}));
        });
}

void PromptLayer::showMerchant() {
  auto stars = createEffect("ui_eff_smsr_stars");
  stars->playAnimation("effect", true);
  addChild(stars, -1);
  auto badge = add_img(g_load_ui + "mystery_icon_bg.png", "", 0, -100, this);
  badge->setScale(0);
  bool mystery = merchant_->kind == Merchant::Mystery;
  auto portrait =
      add_img(mystery ? g_load_ui + "mystery_icon_head.png" : g_load_assets + "img/half/313000.png", "", 0, 0, this);
  // Brings pictures of differing size to a height of 400: one of 800 gets scale 0.5. The check
  // avoids dividing by zero when the picture has no height.
  if (portrait->height() > 0) portrait->setScale(400 / portrait->height());
  portrait->setPosition(0, 140);
  portrait->setZOrder(-1);
  portrait->setOpacity(0);
  auto line = add_txt(27, "", 0, -94, this);
  // Badge, portrait and line follow one another, each started by the end of the one before: 0.5 s,
  // 0.5 s, then 1/30 s a character, so 60 characters take 2 s. isTouch_ is set at the very end.
  badge->runAction(act::sequence({act::scaleTo(0.5f, 1), act::call([this, portrait, line] {
                                    portrait->runAction(act::sequence({act::fadeIn(0.5f), act::call([this, line] {
                                                                         write(line.get(), getTxt("f00038"), 1 / 30.f,
                                                                               [this] { isTouch_ = true; });
                                                                       })}));
                                  })}));
}

// --- the call

void PurchasePanel::ctor(const OpenArgs& data) {
  isPopup = true;
  showScale = true;
  BaseUI::ctor(
      data, {.background = "group_bg", .backgroundSize = {520, 360}, .title = getTxt("f00035"), .closeButton = false});
  // The VIP level and the price are read for display; the request carries neither.
  Row store = g_dataManager->getRow("store_info", int(Merchant::Mystery), "entry");
  auto line = [this](float y, const std::vector<ContentItem>& items) {
    auto node = createContentNode(items);
    node->setAnchor(0.5f, 0.5f);
    node->setPosition(width() / 2, y);
    addChild(node);
  };
  line(230, {{.text = getTxt("f00044") + "VIP" + store.text("vip_buy_level"), .fontSize = 27, .color = C3_ORANGE1}});
  line(170, {{.text = getTxt("f00045"), .fontSize = 26, .color = C3_GREEN, .gap = 6},
             {.picture = ClientPlayer::getCostIcon(COST_CASH_TYPE), .scale = 0.7f, .gap = 4},
             {.text = store.text("buy_cost"), .fontSize = 26, .color = C3_PURPLE_BLUE, .gap = 6},
             {.text = getTxt("f00046"), .fontSize = 26, .color = C3_GREEN}});
  auto call = addAnswers(*this, {110, 80}, {"btn_ok", getTxt("f00047")},
                         {"btn_cancel", getTxt("f00037"), [this] { onCloseHandler(); }});
  // The handler is set after addAnswers because spend needs the button itself. The success
  // callback is left empty, since onMerchantChange closes the panel.
  call->setOnClickHandlerWithSound(
      [this, call = call.get()] { spend<proto::CallMerchantRes>(*call, proto::CallMerchantReq(), this, {}); });
  addEventListener(MERCHANT_CHANGE_EVENT, this, &PurchasePanel::onMerchantChange);
}

// The mystery merchant has come, so the call has worked, even if its answer got lost.
void PurchasePanel::onMerchantChange(Merchant* const& merchant) {
  if (merchant->kind != Merchant::Mystery || merchant->visit == Merchant::Visit::Away) return;
  g_mediaManager->playEffect("mysterychatthree");
  dispatchEvent(PURCHASE_MYSTERY_SUCCESS_EVENT);
  onCloseHandler();
}

}  // namespace zaro
