/*
 * Runs two pop-ups that trade diamonds for energy or gold, built on one shared window whose text
 * lines and two buttons are swapped in place. What the server last told lives in g_energySale and
 * g_goldSale. Each pop-up listens for its sale's event, draws itself from that record, and asks
 * for it first when there is none. A tap goes through spend, and the reply's callback floats the
 * gain. Gold replies can carry several results, so DigUI queues them and shows them one after
 * another in a list beside the window.
 */
#include "features/shop/buy_ui.h"

#include <algorithm>
#include <cmath>

#include "engine/action.h"
#include "engine/engine.h"
#include "engine/touch.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "shell/function_type.h"
#include "shell/resource_panel.h"
#include "tables/gold_rates.h"
#include "tables/vip.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/masks.h"
#include "widgets/spend.h"

namespace zaro {

EnergySale* g_energySale = nullptr;
GoldSale* g_goldSale = nullptr;

constexpr Size kWindow{450, 400};
constexpr float kApart = 115;  // of the buttons, from the middle

void BuyUI::ctor(const OpenArgs& data, const char* titleKey) {
  isPopup = true;
  showScale = true;
  BaseUI::ctor(data,
               {.background = "group_bg", .backgroundSize = kWindow, .title = getTxt(titleKey), .closeButton = false});
  // The mask is invisible and its callback closes the pop-up. At -200 it lies below the result
  // frame that DigUI adds at -101.
  addChild(make<GameMaskPanel>([this] { onCloseHandler(); }, MaskStyle{.opacity = 0}), -200);
}

void BuyUI::onEnter() {
  BaseUI::onEnter();
  // A second entry must not get further: the player info is hidden by then, so coversBar_ would
  // turn false and close() would leave it hidden.
  if (resources_) return;
  coversBar_ = g_uiLayer->isPlayerInfoVisible();
  g_uiLayer->setPlayerInfoVisible(false);
  auto bar = make<GameResourcePanel>();
  bar->showSmall(true);
  bar->showItems({true, true, true, false, false}, 0);
  // The bar hangs on the parent, so it stays put when DigUI slides the window. For the same reason
  // close() has to remove it by hand.
  parent()->addChild(bar);
  resources_ = bar;
}

void BuyUI::close() {
  if (resources_) resources_->removeFromParent();
  if (coversBar_) g_uiLayer->setPlayerInfoVisible(true);
  BaseUI::close();
}

// Each line of the window has one slot. The old node leaves first, and a null node just clears the
// slot, in which case y doesn't matter.
void BuyUI::replace(Ref<Node>& old, const Ref<Node>& node, float y) {
  if (old) old->removeFromParent();
  old = node;
  if (!node) return;
  node->setAnchor(0.5f, 0.5f);
  node->setPosition(kWindow.width / 2, y);
  addChild(node);
}

// Null for an empty text is what replace() takes as "clear this line".
static Ref<Node> line(const std::string& text, Color color, float size = 24) {
  if (text.empty()) return nullptr;
  return createMMLabel(text, size, {}, {.color = color, .maxWidth = kWindow.width - 60});
}

void BuyUI::showTip(const std::string& tip, const std::string& note, Color noteColor) {
  replace(tip_, line(tip, C3_WHITE), 308);
  replace(note_, line(note, noteColor, 22), 230);
}

// A max of 0 removes the line, which DigUI uses while its number picker is in view. Otherwise 3 of
// 5 is drawn in white and 5 of 5 in red.
void BuyUI::showTimes(int used, int max) {
  std::string text = getTxt("f00007") + toText(used) + "/" + toText(max) + getTxt("f00008");
  replace(times_, max ? line(text, used < max ? C3_WHITE2 : C3_RED1, 22) : nullptr, 270);
}

void BuyUI::showPrice(int64_t diamonds, int gainType, int64_t gain, bool isBonus) {
  // The new price is stored and compared with the old one in a single step. When it differs, both
  // buttons drop the touches they had, so that a press begun under one price doesn't buy at
  // another. On the first call there are no buttons yet, because prices are drawn before choices.
  if (std::exchange(diamonds_, diamonds) != diamonds) {
    for (auto& button : {left_, right_})
      if (button) engine().touches().forget(*button);
  }
  auto picture = [](int type) { return ContentItem{.picture = ClientPlayer::getCostIcon(type), .gap = 6}; };
  replace(price_,
          createContentNode({picture(COST_CASH_TYPE),
                             {.text = getShowNum(diamonds), .fontSize = 30, .gap = 24},
                             {.picture = g_load_ui + "img_arrow_right.png", .scale = 0.6f, .gap = 24},
                             picture(gainType),
                             {.text = getShowNum(gain), .fontSize = 30, .color = isBonus ? C3_GREEN : C3_WHITE}}),
          164);
}

// At the top VIP level there is no higher one to advertise, so the price line goes and a single
// closing button is left. Below it the line turns into a hint and the right button leads to
// charging.
void BuyUI::showExhausted(int used, int max) {
  showTip(getTxt("f00006"), "");
  showTimes(used, max);
  if (g_roleData->player.vip >= kTopVip) {
    replace(price_, nullptr, 0);
    return setChoice({"btn_green", "f00013", [this](MMSButton&) { onCloseHandler(); }});
  }
  replace(price_, line(getTxt("f00010"), C3_YELLOW_GOLD), 180);
  setChoices(closes(), {"btn_green", "f00009", [this](MMSButton&) {
                          // After closing, the handler touches only a global and nothing of the
                          // pop-up.
                          onCloseHandler();
                          g_functionType->openUIById(FunctionType::CHARGE_TYPE);
                        }});
}

// The two buttons stay the same ones: what a tap has changed takes no hasty second tap.
void BuyUI::offer(Ref<MMSButton>& button, const char* name, const Choice& choice, float x) {
  std::string picture = g_load_ui + "btn/" + choice.picture + ".png";
  if (!button) button = add_btn(picture, name, x, 74, this, getTxt(choice.titleKey));
  button->setNormalPicture(picture);
  button->setTitle(getTxt(choice.titleKey));
  // The handler is copied because the Choice is often a temporary. The button is captured as a raw
  // pointer, since a Ref held by its own handler would keep the button alive for good.
  button->setOnClickHandlerWithSound([button = button.get(), handler = choice.handler] { handler(*button); });
  button->setEnabled(choice.enabled);
  button->setVisible(true);
  // Needed on reuse too: setChoice() moves the left button to the middle, and setChoices() has to
  // bring it back.
  button->setX(x);
}

// In a window 450 wide the buttons are centred at x 110 and 340; setChoice() puts its only one at
// 225.
void BuyUI::setChoices(const Choice& left, const Choice& right) {
  offer(left_, "btn_cancel", left, kWindow.width / 2 - kApart);
  offer(right_, "btn_ok", right, kWindow.width / 2 + kApart);
}

void BuyUI::setChoice(const Choice& only) {
  offer(left_, "btn_cancel", only, kWindow.width / 2);
  if (right_) right_->setVisible(false);
}

// The words start at 1.8 times their size, shrink, rest, climb by 100 and remove themselves after
// 0.83 seconds. They sit on the alert layer, so closing the pop-up doesn't take them away. A crit
// of 1 or less gets no badge.
void BuyUI::floatGain(const std::string& text, int crit) {
  auto rise = [](const Ref<Node>& node, float scale) {
    node->setScale(scale * 1.8f);
    node->runAction(
        act::sequence({act::scaleTo(0.03f, scale), act::delay(0.3f), act::moveBy(0.5f, {0, 100}), act::removeSelf()}));
    g_LayerManager->alertLayer->addChild(node, nullptr, LayerDepth::Words);
  };
  Vec2 middle = g_gameManager->screenCenter();
  rise(createMMLabel(text, 40, middle, {.color = C3_YELLOW_GOLD}), 1);
  if (crit <= 1) return;
  auto badge = createContentNode({{.picture = g_load_ui + "critIcon.png", .gap = 8},
                                  {.text = "×" + toText(crit), .fontSize = 34, .color = C3_YELLOW_GOLD}});
  badge->setAnchor(0.5f, 0.5f);
  badge->setPosition(middle + Vec2{0, 70});
  rise(badge, 1.3f);
}

// The first purchases of a day bring a noble player more.
static NoblePrivilege nobleBonus(int effect) {
  auto& player = g_roleData->player;
  return noblePrivilege(g_dataManager->getWholeTable("nobility_level_info"), effect, player.nobility_level, player.vip);
}

// --- energy

void StrengthUI::ctor(const OpenArgs& data) {
  BuyUI::ctor(data, "f00011");
  // Listening starts before asking, so the answer finds the pop-up ready to draw.
  addEventListener(ENERGY_SALE_TOLD, this, &StrengthUI::updateUI);
  if (*g_energySale) updateUI();
  else g_energySale->ask();
}

void StrengthUI::updateUI() {
  const proto::QueryBuyEnergyRes& sale = **g_energySale;
  if (sale.used() >= sale.max()) return showExhausted(sale.used(), sale.max());
  showTip(getTxt("f00012"), "");
  showTimes(sale.used(), sale.max());
  // The gain is green while the next purchase still falls under the noble bonus: with 2 such
  // times, used 0 and 1 qualify and used 2 doesn't.
  showPrice(sale.diamond(), COST_SPRITE_TYPE, sale.energy(), sale.used() < nobleBonus(kNobleEnergy).times);
  setChoices(closes(), {"btn_green", "f00013", [this](MMSButton& button) { buy(button); }});
}

void StrengthUI::buy(MMSButton& button) {
  constexpr int64_t most = 2400;
  // Checked before anything is sent. Exactly 2400 still passes; 2401 is refused.
  if (g_roleData->player.energy > most) return g_alertManager->floatMsg2(getTxt("f00017"));
  proto::BuyEnergyReq request;
  request.set_price((*g_energySale)->diamond());
  spend<proto::BuyEnergyRes>(button, request, this, [this](const proto::BuyEnergyRes& reply) {
    floatGain(getTxt("f00015") + toText(reply.energy()) + getTxt("f00016"));
  });
}

// --- gold

// How often it has been bought today, and may be.
static auto goldSale() {
  // Clamping bounds the loops that walk from used to max one purchase at a time, whatever numbers
  // arrive, and makes negative ones 0.
  constexpr int kMost = 10000;  // more than anybody buys in a day
  struct Sale {
    int used, max;
  };
  return Sale{std::clamp((*g_goldSale)->used(), 0, kMost), std::clamp((*g_goldSale)->max(), 0, kMost)};
}

// The number is the purchase's place in the day, counted from 1, so the next one is always used +
// 1.
int64_t DigUI::getAddDiamondNum(int number) {
  return g_dataManager->getRow("buy_gold_cost", number, "times").integer("cost");
}

double DigUI::getAddGoldNum(int number) {
  auto value = [](const char* key) { return g_dataManager->getVariableNumber(key); };
  GoldRates rates{value("GOLD_BUY_BASE"), value("GOLD_BUY_LEVEL_BASE"), value("GOLD_BUY_TIMES_RATIO")};
  return rates.gold(number, g_roleData->player.level, nobleBonus(kNobleGold));
}

// With 2 used, and purchases 3, 4 and 5 costing the same but 6 more, end stops at 6 and the result
// is 3. With nothing left the loop never runs and the result is 0.
int DigUI::getDefaultMulitNum(int used, int max) {
  int next = used + 1, end = next;
  while (end <= max && getAddDiamondNum(end) == getAddDiamondNum(next)) ++end;
  return end - next;
}

void DigUI::ctor(const OpenArgs& data) {
  BuyUI::ctor(data, "f00019");
  // Made before the first updateUI(), which uses it at once. The zero limits hold only until
  // updateUI() sets the real ones.
  count_ = make<NumberPicker>(0, 0, 0, [this](int) { updataMulitRelateNum(); });
  count_->setPosition(kWindow.width / 2, 246);
  count_->setVisible(false);
  count_->onTooMany([] { g_alertManager->popupMsg(getTxt("f00028"), C3_YELLOW); });
  addChild(count_);
  addEventListener(GOLD_SALE_TOLD, this, &DigUI::updateUI);
  if (*g_goldSale) updateUI();
  else g_goldSale->ask();
}

void DigUI::updateUI() {
  auto [used, max] = goldSale();
  count_->setVisible(isMulitUse_);
  if (isMulitUse_) {
    showTip(getTxt(used < max ? "f00022" : "f00006"), "");
    showTimes(0, 0);
    count_->setLimits(0, max - used);
    // What the player has chosen stays when the server tells the same again, as after a lost link.
    if (std::exchange(proposedAt_, used) != used) count_->setValue(getDefaultMulitNum(used, max));
    // Called directly, because the picker may end up with the number it had before while the next
    // purchases cost another sum.
    updataMulitRelateNum();
    return setChoices({"btn_red", "f00029", [this](MMSButton&) { digMany(false); }},
                      {"btn_green", "f00013",
                       [this](MMSButton& button) {
                         if (!results_.empty()) return;  // the last ones are still being shown
                         if (count_->value() > 0) buy(button, count_->value());
                         else g_alertManager->popupMsg(getTxt("f00026"), C3_YELLOW);
                       },
                       used < max});
  }
  // Only the one-at-a-time view ends here. The view for several keeps its picker and disables the
  // green button instead.
  if (used >= max) return showExhausted(used, max);
  showTip(getTxt("f00020"), getTxt("f00021"), C3_YELLOW_GOLD);
  showTimes(used, max);
  showPrice(priceOf(1), COST_COIN_TYPE, int64_t(std::ceil(getAddGoldNum(used + 1))),
            used < nobleBonus(kNobleGold).times);
  Choice once{"btn_green", "f00023", [this](MMSButton& button) { buy(button, 1); }};
  // Below the unlocking VIP level the left button closes and the right one buys. From that level
  // on, buying once moves to the left and the right button opens the view for several.
  if (g_roleData->player.vip < g_dataManager->getVipUnlock(VipRow::ManyGoldPurchases, 0, 0))
    return setChoices(closes(), once);
  setChoices(once, {"btn_blue", "f00024", [this](MMSButton&) { digMany(true); }});
}

void DigUI::digMany(bool many) {
  isMulitUse_ = many;
  // The used count is clamped to 0 or more, so -1 never matches it and the next updateUI() in that
  // view proposes a fresh number.
  proposedAt_ = -1;
  updateUI();
}

// With 2 used and 3 times, this adds the prices of purchases 3, 4 and 5.
int64_t DigUI::priceOf(int times) const {
  int64_t diamonds = 0;
  for (int i = 1; i <= times; ++i) diamonds += getAddDiamondNum(goldSale().used + i);
  return diamonds;
}

void DigUI::updataMulitRelateNum() {
  int used = goldSale().used;
  double gold = 0;
  for (int number = used + 1; number <= used + count_->value(); ++number) gold += getAddGoldNum(number);
  // The fractions are added first and rounded up once: two purchases of 100.4 show 201, not 202.
  // The bonus colour goes by the first purchase of the batch alone.
  showPrice(priceOf(count_->value()), COST_COIN_TYPE, int64_t(std::ceil(gold)), used < nobleBonus(kNobleGold).times);
}

void DigUI::buy(MMSButton& button, int times) {
  proto::BuyGoldReq request;
  request.set_use_times(times);
  request.set_price(priceOf(times));
  // Taken when the request is made. The record may have moved on when the reply comes, and the
  // listed prices would then belong to later purchases.
  int first = goldSale().used + 1;
  spend<proto::BuyGoldRes>(button, request, this, [this, first](const proto::BuyGoldRes& reply) {
    // A result stays at the front of the queue while it is shown, so an empty queue means that no
    // showing is under way. Only then is a new chain started; a running one picks up the added
    // results by itself.
    bool idle = results_.empty();
    // The front entry is left alone, because the running chain lists it and pops it.
    while (results_.size() > 1) {  // those that still wait are listed at once
      addResult(results_[1]);
      results_.erase(results_.begin() + 1);
    }
    // A result without a crit of its own counts as 1. With first at 4, the entry at index 1 gets
    // the price of the fifth purchase.
    for (int i = 0; i < reply.gold_size(); ++i)
      results_.push_back({getAddDiamondNum(first + i), reply.gold(i), i < reply.crit_size() ? reply.crit(i) : 1});
    if (idle) performWithDelay([this] { showNextResult(); }, 0.5f);
  });
}

void DigUI::close() {
  stopAllActions();  // no result comes any more
  BuyUI::close();
}

void DigUI::showNextResult() {
  if (results_.empty()) return;
  Result result = results_.front();
  g_mediaManager->playEffect("diglater");
  floatGain(getTxt("f00015") + getShowNum(result.gold) + getTxt("f00025"), result.crit);
  addResult(result);
  performWithDelay(
      [this] {
        // Popped only after its half second, so that the buy button, which checks for an empty
        // queue, waits for the last result too.
        results_.pop_front();
        showNextResult();
      },
      0.5f);
}

void DigUI::addResult(const Result& result) {
  constexpr Size box{424, 300}, row{388, 36};
  if (!list_) {  // the window makes room for it
    auto frame = createScale9Sprite(g_load_ui + "bg/group_bg.png", {60, 60, 60, 60}, box, {0, 0.5f});
    // Anchored at its left edge, the frame overlaps the window by 2.
    frame->setPosition(kWindow.width - 2, kWindow.height / 2);
    // Keeps touches on the list from reaching the mask below, which would close the pop-up.
    frame->setTouchHandler(keepTouch);
    addChild(frame, -101);
    // The rows get 18 at each side, and the height of 248 shows not quite seven of them.
    list_ = createListView((box.width - row.width) / 2, 26, row.width, box.height - 52);
    list_->setCellSize(row);
    frame->addChild(list_);
    constexpr float lessThanBetweenButtons = 52;  // none comes under the finger that taps the other
    runAction(act::moveBy(0.3f, {-lessThanBetweenButtons, 0}));
  }
  auto picture = [](int type) {
    return ContentItem{.picture = ClientPlayer::getCostIcon(type), .scale = 0.6f, .gap = 2};
  };
  std::vector<ContentItem> items{{.text = getTxt("f00030"), .fontSize = 22, .gap = 2},
                                 picture(COST_CASH_TYPE),
                                 {.text = getShowNum(result.coin), .fontSize = 23, .gap = 6},
                                 {.text = getTxt("f00031"), .fontSize = 22, .gap = 2},
                                 picture(COST_COIN_TYPE),
                                 {.text = getShowNum(result.gold), .fontSize = 23, .gap = 6}};
  if (result.crit > 1)
    items.push_back({.text = getTxt("f00032") + toText(result.crit), .fontSize = 24, .color = C3_YELLOW_GOLD});
  list_->appendCell(createContentNode(items));
  list_->showCell(list_->count() - 1);
}

}  // namespace zaro
