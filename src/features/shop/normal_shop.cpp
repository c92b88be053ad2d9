/*
 * Runs a store's counter from opening to purchase. askForGoods requests the goods, the goodsTold
 * event leads to showGoods, and that copies them into shown_, from which the list, the balance and
 * the clicks work. A click opens ShopBuyPanel, whose answer comes back through buy. As a store can
 * be renewed while the player ponders, isOffered compares slot, goods and price with the stored
 * state before the question and again before the request.
 */
#include "features/shop/normal_shop.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/engine.h"
#include "features/shop/bargain_panel.h"
#include "features/shop/shop_buy_panel.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/guide/guide.h"
#include "shell/shortage.h"
#include "tables/price_list.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/scroll_arrows.h"
#include "widgets/spend.h"

namespace zaro {

constexpr float kFootY = 34;

void NormalShop::ctor(int shopType, int costType, const ShopStyle& style) {
  setContentSize({style.width, kHeight});
  shopType_ = shopType;
  curtain_ = style.curtain;
  storeInfoVo_ = g_dataManager->getRow("store_info", shopType, "entry");
  if (style.frame) {
    auto frame = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {width(), 450}, {0, 0});
    frame->setPosition(0, 70);
    addChild(frame);
  }
  list_ = make<NormalShopScrollPanel>(Size{width() - 20, 434}, style.ground, [this](int slot) { goodsClicked(slot); });
  list_->setPosition(10, 78);
  addChild(list_);
  addScrollArrows(*list_);
  emptyTip_ = add_txt(28, getTxt("f00126"), width() / 2, 295, this, {.color = C3_WHITE2});
  emptyTip_->setVisible(false);
  caption_ = add_txt(24, "", 34, kFootY, this, {.anchor = {0, 0.5f}});
  time_ = add_txt(24, "", 0, kFootY, this, {.anchor = {0, 0.5f}, .color = C3_GREEN});
  refreshBtn_ =
      add_btn(g_load_ui + "task_button_1.png", "btn_refresh", width() - 80, kFootY, this, getTxt("c00230"), 24);
  refreshBtn_->setOnClickHandlerWithSound([this] { refreshClicked(); });
  // Gold, diamonds and 0 get no balance here. For goods that are sold for a coin of their own,
  // showBalance adds one later.
  if (costType != COST_COIN_TYPE && costType != COST_CASH_TYPE && costType) {
    auto balance = make<CostNode>(costType);
    balance->setAnchor(0.5f, 0.5f);
    balance->setPosition(width() / 2 + 60, kFootY);
    addChild(balance);
  }
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &NormalShop::onPlayerChange);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &NormalShop::onItemChange);
  addEventListener(MERCHANT_CHANGE_EVENT, this, &NormalShop::onMerchantChange);
  refreshBtn_->setVisible(false);
  if (shopType == STORE_TYPE_TRIALS) addTab();
  goods_ = &g_normalShopData->of(shopType);
  addEventListener(goodsTold(shopType), this, &NormalShop::showGoods);
  // Merchants stay for a while with what they brought; other stores may have been renewed since.
  auto known = g_normalShopData->find(shopType);
  if (known) showGoods();
  if (!known || (!g_merchants->of(shopType) && known->isOutdated())) askForGoods();
}

// --- the list

void NormalShop::askForGoods() {
  goods_->ask({}, false, [] { g_alertManager->floatMsg(getTxt("c00063"), C3_YELLOW); });
}

void NormalShop::showGoods() {
  // After a paid refresh the list stays hidden for curtain_ seconds. The flag is cleared before
  // the delayed call, or that call would hide the list again and never get to the goods.
  if (std::exchange(isCurtainDrawn_, false)) {
    list_->setVisible(false);
    performWithDelay([this] { showGoods(); }, curtain_);
    return;
  }
  list_->setVisible(true);
  auto data = g_normalShopData->find(shopType_);
  if (!data) return;
  // Tabs count from 1; the second holds the stones that are not on sale.
  bool lookOnly = tabs_ && tabs_->getSelectIndex() == 2;
  auto before = std::exchange(shown_, lookOnly ? getUnLockAngel() : data->merchandise);
  auto isSame = [](auto& a, auto& b) { return a.merchandise == b.merchandise && a.isUnlock == b.isUnlock; };
  // The same goods in the same order keep their slots and are just updated, as when {5, 7} stays
  // {5, 7} with one sold. A change to {5, 9} or {5, 7, 8} rebuilds the list, since std::equal
  // compares the lengths too.
  if (std::equal(before.begin(), before.end(), shown_.begin(), shown_.end(), isSame)) list_->updateItems(shown_);
  else list_->updatePanelData(shown_);
  emptyTip_->setVisible(lookOnly && shown_.empty());
  // Ordinary stores offer the refresh. For a merchant the stored flag decides, and when it is not
  // set the last known value stays, false at first.
  mayRefresh_ = !g_merchants->of(shopType_) || data->isShowRefreshBtn.value_or(mayRefresh_);
  refreshBtn_->setVisible(!lookOnly && mayRefresh_);
  showTime(*data);
  showBalance();
  if (!hasOffered_ && shopType_ != STORE_TYPE_LEGENDS) showBargain();
}

void NormalShop::showTime(const NormalShopAllItemData& data) {
  Merchant* merchant = g_merchants->of(shopType_);
  if (merchant && merchant->stayTime > 0) {
    caption_->setText(getTxt("f00034"));
    time_->countDown(merchant->appearTime + merchant->stayTime,
                     {.format = [](int64_t seconds) { return formatSecondsText(seconds, true); }});
  } else {
    bool isScheduled = shopType_ != STORE_TYPE_LEGENDS;
    caption_->setText(getTxt(isScheduled ? "d00168" : "f00034"));
    time_->setText(isScheduled ? NormalShopAllItemData::nextRefresh(shopType_) : "");
  }
  // Must follow the caption's text, whose width decides where the time begins.
  time_->setX(caption_->x() + caption_->width() + 6);
  int64_t next = merchant ? 0 : NormalShopAllItemData::renewal(data.store).next;
  // showGoods can run many times, so the old timer goes before a new one is set and at most one is
  // waiting. The extra second lets the renewal pass first: with `next` 60 s away, the request goes
  // out after 61 s.
  renewal_.cancel();
  if (next)
    renewal_ = engine().scheduler().after(float(next - g_timeManager->getTime() + 1), [this] { askForGoods(); });
}

// A merchant has come with other goods; when he goes, his screen closes.
void NormalShop::onMerchantChange(Merchant* const& merchant) {
  if (merchant == g_merchants->of(shopType_) && merchant->stayTime > 0) askForGoods();
}

// What the player has changes what he can afford.
void NormalShop::onBalance() {
  showBalance();
  list_->updateItems(shown_);
}

void NormalShop::showBalance() {
  // The first of the goods speaks for the whole store's coin. When it differs from the last one,
  // label and icon go, and the empty stock_ tells the block below to build new ones.
  int coin = shown_.empty() ? 0 : shown_.front().specialEntry;
  if (stock_ && coin != coin_) {
    stock_->removeFromParent();
    stockIcon_->removeFromParent();
    stock_ = nullptr;
  }
  coin_ = coin;
  if (coin) {
    if (!stock_) {
      stockIcon_ = add_img(dropPicture({ITEM_TYPE, coin}), "", width() / 2 + 46, kFootY, this);
      if (stockIcon_->height() > 0) stockIcon_->setScale(50 / stockIcon_->height());
      stock_ = add_txt(26, "", width() / 2 + 80, kFootY, this, {.anchor = {0, 0.5f}});
    }
    stock_->setText("x" + toText(g_roleData->getItemNum(coin)));
  }
}

void NormalShop::showBargain() {
  auto stocks = getBargainStocks();
  // hasOffered_ is still false on this way out, so a later showGoods can make the offer once the
  // lesson is over or there are stocks.
  if (stocks.empty() || g_guide->isInLesson()) return;
  hasOffered_ = true;
  make<BargainPanel>(stocks)->show(*this);
}

// --- the angels of the trial: their stones that are not on sale now can be looked at

void NormalShop::addTab() {
  tabs_ = make<MMSTabGroup>(0.f, 0.f, [this](int, int) { showGoods(); });
  for (int i = 0; i < 2; ++i) {
    tabs_->addTab(createButton(g_load_ui + "btn/btn_right_un.png", "", {}, "btn_tab", getTxt(i ? "f00125" : "f00124"),
                               24, g_load_ui + "btn/btn_right.png"),
                  -72, 430 - 150 * float(i));
  }
  tabs_->setSelectIndex(1, true);
  addChild(tabs_);
}

std::vector<NormalShopItemData> NormalShop::getUnLockAngel() const {
  std::vector<NormalShopItemData> locked;
  // Reads the store without a check, so its goods must be known; showGoods returns early when they
  // are not.
  auto onSale = g_normalShopData->find(shopType_)->merchandise;
  for (auto& item : g_dataManager->getTableData("item_info", ItemClass::AngelStone, "class")) {
    bool sold = std::any_of(onSale.begin(), onSale.end(), [&](auto& goods) {
      return goods.itemVo && goods.itemVo.text("entry") == item.text("entry");
    });
    // `sold` means on sale now. Such stones get an empty row and are skipped by the same check as
    // those without a merchandise row.
    Row row = sold ? Row() : g_dataManager->getRow("merchandise_info", item.text("entry"), "item");
    if (!row) continue;
    proto::StoreGood good;
    good.set_merchandise(int(row.integer("entry")));
    locked.emplace_back(good).isUnlock = true;
  }
  std::sort(locked.begin(), locked.end(), [](auto& a, auto& b) { return a.merchandise < b.merchandise; });
  return locked;
}

// --- buying

void NormalShop::goodsClicked(int slot) {
  if (slot >= int(shown_.size())) return;
  const NormalShopItemData& goods = shown_[size_t(slot)];
  if (!goods.isUnlock) {
    if (!isOffered(slot, goods)) return askForGoods();
    // A limit of 0 means none. With a limit of 99 and 10 to a purchase, 89 owned still passes and
    // 90 is refused.
    int64_t most = goods.itemVo.integer("stackable");
    if (most > 0 &&
        g_roleData->getItemNum(int(goods.itemVo.integer("entry"))) + goods.shopVo.integer("amount") > most) {
      g_alertManager->popupMsg(getTxt("c00244"), C3_YELLOW);
      return;
    }
    if (goods.specialEntry && !goods.isAffordable()) {
      g_alertManager->popupMsg(getTxt("f00121"), C3_YELLOW);
      return;
    }
    int64_t type = goods.shopVo.integer("price_type");
    // canPay is asked for gold and diamonds; a store's own currency gets past here and is checked
    // by ShopBuyPanel when the player says yes.
    if (!goods.specialEntry && (type == COST_COIN_TYPE || type == COST_CASH_TYPE) && !canPay(int(type), goods.price()))
      return;
  }
  // The lambda copies the goods, since `goods` refers into shown_, which a renewal can replace
  // while the question is open.
  make<ShopBuyPanel>(goods, [this, slot, goods] { buy(slot, goods); })->show(*this);
}

// The slots mean other goods after each renewal.
bool NormalShop::isOffered(int slot, const NormalShopItemData& goods) const {
  auto data = g_normalShopData->find(shopType_);
  // Merchants are exempt from the age check. Goods seen at 50 that now cost 40 count as no longer
  // offered, so the price asked is the one the player saw.
  if (!data || slot >= int(data->merchandise.size()) || (!g_merchants->of(shopType_) && data->isOutdated()))
    return false;
  const NormalShopItemData& now = data->merchandise[size_t(slot)];
  return now.merchandise == goods.merchandise && now.price() == goods.price();
}

void NormalShop::buy(int slot, const NormalShopItemData& goods) {
  if (!isOffered(slot, goods)) {
    g_alertManager->floatMsg(getTxt("d00164"), C3_YELLOW);
    return askForGoods();
  }
  proto::BuyGoodsReq request;
  request.set_type(shopType_);
  request.set_index(slot);
  request.set_merchandise(goods.merchandise);
  request.set_price(goods.price());
  goods_->onPurchase();
  g_socketManager->request<proto::BuyGoodsRes>(request, this, [this, slot, goods](const proto::BuyGoodsRes&) {
    goods_->onSold(slot, goods.merchandise);
    g_alertManager->floatMsg(getTxt("d00171"), C3_YELLOW);
    // Calls a copy, which lives on even if the handler replaces bought_ or ends this node.
    if (auto bought = bought_) bought();
  });
}

void NormalShop::refreshClicked() {
  int type = int(storeInfoVo_.integer("refresh_cost_type"));
  // The price depends on how many refreshes were made. It is fixed here, so the question, the
  // check and the request all use the same sum.
  int64_t cost = getCostNum(storeInfoVo_.text("refresh_cost"), (*goods_)->refreshed());
  auto refresh = [this, type, cost] {
    if (!canPay(type, cost)) return;
    proto::StoreReq request;
    request.set_op(proto::StoreReq::RENEW);
    request.set_type(shopType_);
    request.set_price(cost);
    // Set before the request, so that showGoods finds it however early the new goods come. A
    // failure takes it back, or the next ordinary update would hide the list for nothing.
    isCurtainDrawn_ = curtain_ > 0;
    spend<proto::StoreRes>(
        *refreshBtn_, request, this,
        [this](const proto::StoreRes&) {
          g_alertManager->floatMsg(getTxt("d00170"), C3_YELLOW);
          if (auto refreshed = refreshed_) refreshed();
        },
        [this](const RequestFailure& failure) {
          isCurtainDrawn_ = false;
          if (failure.lost) g_alertManager->floatMsg(getTxt("c00063"), C3_YELLOW);
        });
  };
  MMAlert::show(getTxt("d00169", toText(cost) + ClientPlayer::getAssetName(type)),
                {.ok = refresh, .isCancel = true, .target = this});
}

}  // namespace zaro
