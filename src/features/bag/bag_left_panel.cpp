/*
 * Shows the item chosen in the bag, with its price, text and time left, and the buttons to sell
 * it, look up its sources or use it. updatePanelData() throws the old content away and builds it
 * anew, and addButtons() picks the buttons by the item's row and class. Selling, and using things
 * that go many at a time, open BagAmountPanel first; its callback leads to sendSell() or
 * sendUse(). The replies don't redraw the panel, so its owner must call updatePanelData() when the
 * stack changes.
 */
#include "features/bag/bag_left_panel.h"

#include "features/bag/bag_info_panel.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/bag.pb.h"
#include "services/config.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "shell/open/level_open.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/dialog.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/item_attributes.h"
#include "widgets/number_picker.h"
#include "widgets/reward_panel.h"

namespace zaro {
namespace {

// What using an item does, by its class.
enum class Use { None, Opens, One, Many };

// Both addButtons() and use() go by this result, so a class added here gets its button and its
// action together. One added under Opens also needs a look at openFeatureOf(), whose last branch
// sends every class it doesn't name to the hero cards.
Use useOf(int itemClass) {
  switch (itemClass) {
    case ItemClass::TrainingScroll:
    case ItemClass::RuneStone:
    case ItemClass::SweepTicket:
    case ItemClass::TavernTicket: return Use::Opens;
    case ItemClass::Present:
    case ItemClass::Parcel:
    case ItemClass::Chest: return Use::One;
    case ItemClass::Purse:
    case ItemClass::Provisions: return Use::Many;
    default: return Use::None;
  }
}

void openFeatureOf(int itemClass) {
  // Sweep tickets open a screen directly; the others go by a function id.
  if (itemClass == ItemClass::SweepTicket) return g_systemEventManager->openUI(UI_LEVEL_ITEM_SWEEP);
  g_functionType->openUIById(itemClass == ItemClass::TrainingScroll ? FunctionType::TRAIN_TYPE
                             : itemClass == ItemClass::RuneStone    ? FunctionType::RUNE
                                                                    : FunctionType::GET_HERO_CARD_TYPE);
}

// How many of a stack to sell or to use.
class BagAmountPanel : public MMDialog {
 public:
  // The amount can be chosen from 1 to `most`, which may be less than the stack. A price of 0
  // leaves out the line with the total, and done runs only when the choice is confirmed.
  void ctor(const ClientStock& stock, int64_t most, const char* countKey, int64_t price,
            std::function<void(int amount)> done) {
    constexpr Size size{510, 400};
    MMDialog::ctor(size, "", {.closeButton = false});
    auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, stock.entry});
    icon->setPosition(44, 250);
    addChild(icon);
    add_txt(28, stock.itemVo.text("name"), 172, 330, this,
            {.anchor = {0, 0.5f}, .color = getQualityColor(stock.quality), .maxWidth = 270});
    add_txt(24, getTxt("d00035") + " " + toText(stock.amount) + " " + getTxt("d00036"), 172, 284, this,
            {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
    add_txt(24, getTxt(countKey), 44, 200, this, {.anchor = {0, 0.5f}});
    Ref<ResIconNum> total;
    if (price > 0) {
      add_txt(24, getTxt("d00119"), 44, 142, this, {.anchor = {0, 0.5f}});
      total = make<ResIconNum>(COST_COIN_TYPE, price, 26.f);
      // The label beside it is centred on 142, so half the height is taken off to bring the two
      // level.
      total->setPosition(172, 142 - total->height() / 2);
      addChild(total);
    }
    // The picker holds a plain pointer to the total, null if there is no price. Both nodes are
    // children of this dialog. At a price of 50, an amount of 3 shows 150.
    auto count = make<NumberPicker>(1, 1, int(most), [total = total.get(), price](int amount) {
      if (total) total->updateNum(price * amount);
    });
    count->setPosition(270, 200);
    addChild(count);
    // The stack may shrink meanwhile.
    qx_eventManager->addEventListener<ItemChange>(
        INFO_CHANGE_NTF_ITEM, this, [this, entry = stock.entry, most, count = count.get()](const ItemChange&) {
          // The limit follows the stack down but doesn't rise above `most`: with `most` at 100 and
          // 40 left, the picker ends at 40. With none left there is nothing to choose, and the
          // dialog closes.
          int64_t left = std::min(most, g_roleData->getItemNum(entry));
          if (left > 0) count->setLimits(1, int(left));
          else close();
        });
    add_btn(g_load_ui + "btn/btn_max.png", "btn_max", 436, 200, this, getTxt("c00030"), 22)
        ->setOnClickHandlerWithSound([count = count.get(), most = int(most)] { count->setValue(most); });
    add_btn(g_load_ui + "btn/btn_green.png", "btn_ok", size.width / 2, 70, this, getTxt("c00031"))
        ->setOnClickHandlerWithSound([this, count = count.get(), done = std::move(done)] {
          int amount = count->value();
          // close() may free the dialog, and with it the button and this handler with its
          // captures. The amount and the callback are therefore taken out first, and nothing of
          // the dialog is touched afterwards.
          auto answer = done;
          close();
          answer(amount);
        });
  }
};

}  // namespace

void BagLeftPanel::ctor(Node& screen) {
  screen_ = &screen;
  setContentSize(kSize);
  auto ground = createScale9Sprite(g_load_ui + "bg/group_bg.png", {60, 60, 60, 60}, kSize, {0, 0});
  ground->setTouchHandler(keepTouch);
  addChild(ground);
}

void BagLeftPanel::updatePanelData(const ClientStock& stock) {
  // Everything that depends on the item hangs on content_, so one removal clears it while the
  // ground from ctor() stays.
  if (content_) content_->removeFromParent();
  content_ = make<MMNode>();
  addChild(content_);
  const Row& item = stock.itemVo;
  auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, stock.entry}, DropItemStyle{.tips = false});
  icon->setPosition(24, kSize.height - 28 - MMDropItem::kSize);
  content_->addChild(icon);
  float x = 144, top = kSize.height - 28;
  add_txt(24, item.text("name"), x, top - 26, content_.get(),
          {.anchor = {0, 0.5f}, .color = getQualityColor(stock.quality), .maxWidth = 185});
  add_txt(22, getTxt("d00035") + " " + toText(stock.amount) + " " + getTxt("d00036"), x, top - 60, content_.get(),
          {.anchor = {0, 0.5f}, .color = C3_PURPLE_BLUE});
  int64_t expires = item.integer("expire_time");
  // There are three cases. An expire_time of 0 sets no limit; one still ahead makes isExpiring
  // true; one that has passed leaves it false with expires above 0. The last case shows the fixed
  // red line, allows a sale and takes away the use button.
  bool isExpiring = expires > g_timeManager->getTime();
  // The price appears under the same condition as the sell button in addButtons(), so the two must
  // be changed together.
  if (item.integer("price") > 0 && !isExpiring) {
    auto price = make<ResIconNum>(COST_COIN_TYPE, item.integer("price"), 22.f);
    price->setPosition(x, top - 104);
    content_->addChild(price);
  }
  addText(item);
  if (expires > 0) {
    auto line = add_txt(22, getTxt("f00169"), kSize.width / 2, 112, content_.get(),
                        {.color = C3_RED1, .maxWidth = kSize.width - 40});
    if (isExpiring) {
      line->countDown(expires, {.format = [](int64_t seconds) { return getTxt("f00168", getBagPeridTime(seconds)); },
                                .finished =
                                    [this, entry = stock.entry] {
                                      // The stack is looked up again by entry, as its amount may
                                      // have changed during the countdown. If it is gone, nothing
                                      // is redrawn.
                                      if (auto* expired = g_roleData->getItemDataById(entry)) updatePanelData(*expired);
                                    }});
    }
  }
  addButtons(stock, isExpiring);
}

void BagLeftPanel::addText(const Row& item) {
  const float low = item.integer("expire_time") > 0 ? 136 : 104;  // below it stands how long the item lasts
  // The upper edge stays at 386 in both cases: the box is 250 high above the line about time and
  // 282 high without it.
  const Size box{kSize.width - 44, 386 - low};
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, box, {0, 0});
  ground->setPosition(22, low);
  content_->addChild(ground);
  auto text = make<MMScrollPanel>(36.f, low + 10, box.width - 28, box.height - 20);
  content_->addChild(text);
  addItemText(*text, item, "description1");
}

void BagLeftPanel::addButtons(const ClientStock& stock, bool isExpiring) {
  struct Choice {
    const char *name, *titleKey, *picture;
    std::function<void()> click;
  };
  // The choices are collected before a button is made, because their number decides where the
  // first one stands.
  std::vector<Choice> choices;
  int64_t tag = stock.itemVo.integer("tag"), expires = stock.itemVo.integer("expire_time");
  // The handlers keep their own copy of the stock, since the reference passed in need not last
  // until the click.
  if (stock.itemVo.integer("price") > 0 && !isExpiring)
    choices.push_back({"btn_sell", "d00160", "btn_red", [this, stock] { sell(stock); }});
  bool hasSources = tag == ItemTag::Equipment || tag == ItemTag::Stone || stock.itemClass == ItemClass::Pattern;
  // Sources are offered only for equipment, stones and patterns, and not if IS_APP_PACK is set or
  // the row's arg1 is "1".
  if (hasSources && !g_config.IS_APP_PACK && stock.itemVo.text("arg1") != "1")
    choices.push_back({"btn_more", "c00225", "btn_blue", [this, stock] { openItemInfo(stock, *screen_); }});
  // An item with a time limit can be used only until that time; one without a limit can be used
  // whenever its class allows.
  if (useOf(stock.itemClass) != Use::None && (expires <= 0 || isExpiring))
    choices.push_back({"btn_use", "f00023", "btn_green", [this, stock] { use(stock); }});
  // Centres the row: three buttons stand 156 left of the middle, on it and 156 right of it, and a
  // single one stands on it. With no choices the size minus one wraps around, but then the loop
  // doesn't run and x isn't used.
  float step = 156, x = kSize.width / 2 - step * float(choices.size() - 1) / 2;
  for (auto& choice : choices) {
    auto button = add_btn(g_load_ui + "btn/" + choice.picture + ".png", choice.name, x, 62, content_.get(),
                          getTxt(choice.titleKey), 26);
    button->setScale(0.86f);
    button->setOnClickHandlerWithSound(choice.click);
    x += step;
  }
}

void BagLeftPanel::use(const ClientStock& stock) {
  switch (useOf(stock.itemClass)) {
    case Use::Opens: return openFeatureOf(stock.itemClass);
    case Use::One: return sendUse(stock.entry, 1);
    case Use::Many:
      // The picker stops at the stack or at kMostUsedAtOnce, whichever is smaller. The price of 0
      // keeps the line with the total out of the dialog.
      make<BagAmountPanel>(stock, std::min<int64_t>(stock.amount, kMostUsedAtOnce), "c00032", 0,
                           [this, entry = stock.entry](int amount) { sendUse(entry, amount); })
          ->show(*screen_);
      return;
    case Use::None: return;
  }
}

void BagLeftPanel::sell(const ClientStock& stock) {
  // Unlike using, selling has no cap of its own, so the whole stack can go at once.
  make<BagAmountPanel>(stock, stock.amount, "d00118", stock.itemVo.integer("price"),
                       [this, entry = stock.entry](int amount) { sendSell(entry, amount); })
      ->show(*screen_);
}

void BagLeftPanel::sendSell(int entry, int amount) {
  proto::SellItemReq request;
  request.set_item(entry);
  request.set_amount(amount);
  g_socketManager->request<proto::SellItemRes>(request, this,
                                               [](auto&) { g_alertManager->floatMsg(getTxt("d00117"), C3_YELLOW); });
}

void BagLeftPanel::sendUse(int entry, int amount) {
  proto::UseItemReq request;
  request.set_item(entry);
  request.set_amount(amount);
  g_socketManager->request<proto::UseItemRes>(request, this, [](const proto::UseItemRes& reply) {
    bool brings = reply.prizes_size() > 0;
    // Stays empty when the item brings nothing, and the message then appears where floatMsg() puts
    // it by itself. With prizes it moves up by 195 to stay clear of them.
    std::optional<Vec2> place;
    if (brings) place = g_gameManager->screenCenter() + Vec2{0, 195};  // what it has brought is shown below
    g_alertManager->floatMsg(getTxt("c00025"), C3_YELLOW, place);
    if (brings) showRewards(reply.prizes());
  });
}

}  // namespace zaro
