/*
 * Shows the scrolls in the bag and sells more of them. A TrainBlock draws one item with its count
 * and hands taps to its callback; refresh() brings it up to date. TrainBuyItemPanel lets the
 * player pick a number of lots, keeps the cost in step with it, and sends one purchase, after
 * which the caller is told and the panel closes.
 */
#include "features/training/train_items.h"

#include <algorithm>

#include "proto/training.pb.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/shortage.h"
#include "tables/store_types.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/number_picker.h"
#include "widgets/spend.h"

namespace zaro {

constexpr int64_t kMostLots = 100, kMostItems = 999;  // at once

void TrainBlock::ctor(int item, std::function<void(TrainBlock&)> tapped) {
  item_ = item;
  glow_ = add_img(g_load_ui + "train_item_glow.png", "", 0, 0, this);
  shimmer(glow_.get(), 0);
  glow_->setVisible(false);
  auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, item});
  icon->setAnchor(0.5f, 0.5f);
  icon->setScale(0.88f);
  icon_ = icon;
  addChild(icon);
  count_ = add_txt(24, "", 40, -32, this, {.anchor = {1, 0.5f}});
  cart_ = add_img(g_load_ui + "train_buy_btn.png", "", 30, -28, this);
  cart_->setScale(0.45f);
  breath(cart_.get(), {.forever = true, .scale = 0.5f, .baseScale = 0.45f});
  auto button = createTransparentButton(0, 0, 140, 108);
  button->setName("train_item_" + toText(item));
  button->setOnClickHandlerWithSound([this, tapped = std::move(tapped)] { tapped(*this); });
  addChild(button, 5);
  // Last, since it writes to the count, icon and cart made above.
  refresh();
}

int64_t TrainBlock::exp() const { return g_dataManager->getItemData(item_).integer("arg0"); }

Row TrainBlock::shopInfo() const {
  return g_dataManager->getTableByConTwo("merchandise_info", "item", item_, "store", int(STORE_TYPE_TRAINING));
}

// Empty is judged by the bag and not by what is left: with 3 in the bag and 3 on their way the
// block shows 0 in colour, and turns grey, perhaps with a cart, once the bag itself holds none.
void TrainBlock::refresh(int64_t onWay) {
  int64_t left = std::max<int64_t>(0, count() - onWay);
  bool none = count() <= 0;
  count_->setText(none ? "" : toText(left));
  icon_->setGrey(none);
  cart_->setVisible(none && g_roleData->player.level >= shopInfo().integer("min_level"));
}

void TrainBlock::light(bool on) { glow_->setVisible(on); }

void TrainBuyItemPanel::ctor(const Row& goods, std::function<void()> bought) {
  constexpr Size size{600, 430};
  MMDialog::ctor(size, g_dataManager->getItemData(goods.text("item")).text("name"));
  // At least 1, as the most lots are found by dividing by it.
  int64_t lot = std::max<int64_t>(1, goods.integer("amount")), price = goods.integer("price");
  int currency = int(goods.integer("price_type"));
  auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, int(goods.integer("item")), lot});
  icon->setAnchor(0.5f, 0.5f);
  icon->setPosition(size.width / 2, 286);
  addChild(icon);
  constexpr float x = 136;
  add_txt(24, getTxt("m00335"), x, 192, this, {.anchor = {1, 0.5f}});
  add_txt(24, getTxt("m00336"), x, 136, this, {.anchor = {1, 0.5f}});
  auto cost = make<ResIconNum>(currency, price);
  cost->setAnchor(0, 0.5f);
  cost->setPosition(x + 20, 136);
  cost->markIfMissing();
  addChild(cost);
  // Keeps a purchase near kMostItems: lots of 10 allow 99, single items stop at 100, and a lot
  // above 999 can still be bought once.
  int most = int(std::clamp<int64_t>(kMostItems / lot, 1, kMostLots));
  auto picker = make<NumberPicker>(1, 1, most, [cost = cost.get(), price](int lots) {
    cost->updateNum(price * lots);
    cost->markIfMissing();
  });
  picker->setPosition(x + 130, 192);
  addChild(picker);
  auto all = add_btn(g_load_ui + "btn/btn_green.png", "btn_train_most", x + 330, 192, this, getTxt("c00030"), 22);
  all->setScale(0.8f);
  all->setOnClickHandlerWithSound([picker = picker.get(), most] { picker->setValue(most); });
  auto buy = add_btn(g_load_ui + "common_big1.png", "btn_train_buy", size.width / 2, 62, this, getTxt("c00031"));
  buy->setOnClickHandlerWithSound(
      [=, this, buy = buy.get(), picker = picker.get(), entry = int(goods.integer("entry"))] {
        // Asked at the press, with the number picked by then; a player who can't pay sends no
        // request.
        if (!canPay(currency, price * picker->value())) return;
        proto::BuyMerchandiseReq request;
        request.set_merchandise(entry);
        // Counted in lots, not items: 3 lots of 10 bring 30.
        request.set_amount(picker->value());
        spend<proto::BuyMerchandiseRes>(*buy, request, this, [this, bought](const proto::BuyMerchandiseRes&) {
          bought();
          close();
        });
      });
}

}  // namespace zaro
