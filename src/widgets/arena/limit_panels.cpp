/*
 * Two small panels that turn AttackLimits into labels, prices and buttons. The owner hands in
 * fresh limits through updateCdHdr or updateNumHdr, and the panel keeps a copy from which its
 * later questions take their prices. A tap asks the player first where there is something to pay,
 * and then calls the owner's action with the button; the panels change no limits themselves.
 */
#include "widgets/arena/limit_panels.h"

#include "proto/asset_type.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {

void CdPanel::ctor(const std::string& caption, ButtonAction clear, ButtonAction refresh) {
  clear_ = std::move(clear);
  refresh_ = std::move(refresh);
  setContentSize(kSize);
  constexpr float row = 92, buttons = 34, prices = 168;
  caption_ = add_txt(24, caption, 0, row, this, {.anchor = {0, 0.5f}, .color = C3_RED1});
  time_ = add_txt(24, "", 130, row, this, {.anchor = {0, 0.5f}, .color = C3_RED1});
  others_ = add_txt(24, getTxt("f00237"), 74, buttons, this, {.anchor = {0, 0.5f}});
  free_ = add_txt(24, getTxt("c00243"), prices, buttons, this, {.anchor = {0, 0.5f}, .color = C3_GREEN});
  // One price label serves both buttons, since only one of them is visible at a time.
  price_ = make<ResIconNum>(COST_CASH_TYPE, 0);
  price_->setPosition(prices, buttons - 17);
  addChild(price_);
  clearBtn_ = add_btn(g_load_ui + "arena_clearCdBtn1.png", "CLEAR_CD", 76, buttons, this);
  clearBtn_->setOnClickHandlerWithSound([this] { askToClear(); });
  refreshBtn_ = add_btn(g_load_ui + "refreshBtn1.png", "REFRESH_PLAYER", 34, buttons, this);
  refreshBtn_->setOnClickHandlerWithSound([this] { askToRefresh(); });
}

void CdPanel::updateCdHdr(const AttackLimits& limits) {
  limits_ = limits;
  bool cooling = limits_.isCooling();
  int64_t price = cooling ? limits_.clearPrice() : limits_.refreshPrice();
  // The casts give the list a single element type, as the members are of different classes.
  for (Node* part : {(Node*)caption_.get(), (Node*)time_.get(), (Node*)clearBtn_.get()}) part->setVisible(cooling);
  for (Node* part : {(Node*)others_.get(), (Node*)refreshBtn_.get()}) part->setVisible(!cooling);
  free_->setVisible(price <= 0);
  price_->setVisible(price > 0);
  price_->updateNum(price);
  // When the time is up the same limits are looked at again: isCooling should have changed by
  // then, and the panel turns to the offer of other opponents without word from the server.
  if (cooling) time_->countDown(limits_.ready, {.finished = [this] { updateCdHdr(limits_); }});
  else time_->stopCountDown();
}

// Public with a choice of text, so that an owner can put the same question for another reason; the
// text must have room for the price.
void CdPanel::askToClear(const char* question) {
  MMAlert::show(getTxt(question, limits_.clearPrice()),
                {.ok = [this] { clear_(*clearBtn_); }, .isCancel = true, .target = this});
}

void CdPanel::askToRefresh() {
  int64_t price = limits_.refreshPrice();
  // A free refresh goes straight to the owner; there is nothing to confirm.
  if (price <= 0) return refresh_(*refreshBtn_);
  MMAlert::show(getTxt("d00099", price), {.ok = [this] { refresh_(*refreshBtn_); }, .isCancel = true, .target = this});
}

void ChallengeTimesPanel::ctor(const std::string& caption, ButtonAction buy) {
  buy_ = std::move(buy);
  setContentSize(kSize);
  auto label = add_txt(24, caption, 0, kSize.height / 2, this, {.anchor = {0, 0.5f}, .color = C3_GOLD});
  number_ = add_txt(24, "", label->width() + 6, kSize.height / 2, this, {.anchor = {0, 0.5f}, .color = C3_GOLD});
  addBtn_ = add_btn(g_load_ui + "btn/addBtn_red.png", "arena_add_times", 0, kSize.height / 2, this);
  addBtn_->setOnClickHandlerWithSound([this] { askToBuy(); });
}

void ChallengeTimesPanel::updateNumHdr(const AttackLimits& limits) {
  limits_ = limits;
  number_->setText(toText(limits_.left()) + "/" + toText(limits_.usual()));
  // The button follows the number, whose width changes, and until the first update it stands at 0.
  // A number at 100 that is 40 wide and a button of 44 give 100 + 40 + 10 + 22 = 172.
  addBtn_->setX(number_->x() + number_->width() + 10 + addBtn_->width() / 2);
}

void ChallengeTimesPanel::askToBuy(bool usedUp) {
  // When no more can be bought, a short message takes the place of the question.
  if (!limits_.mayBuy()) return g_alertManager->floatMsg(getTxt("f00006"), C3_VIP_YELLOW_LIGHT);
  int64_t price = limits_.attackPrice(), attacks = limits_.perPurchase();
  // One text takes both values; the other is joined from three pieces with the price and the
  // attacks between them.
  std::string question = usedUp
                             ? getTxt("d00283", price, attacks)
                             : getTxt("c00022") + toText(price) + getTxt("c00023") + toText(attacks) + getTxt("c00024");
  MMAlert::show(question, {.ok = [this] { buy_(*addBtn_); }, .isCancel = true, .target = this});
}

}  // namespace zaro
