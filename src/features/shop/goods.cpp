/*
 * Joins the server's store lists with the tables and keeps the last list of each store. A
 * StoreGoods asks for its store, takes in new lists, and marks a slot as sold ahead of the server;
 * NormalShopData owns them all. Views call find(), which builds fresh item records from the kept
 * list, so a change to the list shows only after another find().
 */
#include "features/shop/goods.h"

#include "base/text.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "widgets/drop.h"

namespace zaro {

NormalShopData* g_normalShopData = nullptr;

NormalShopItemData::NormalShopItemData(const proto::StoreGood& good, int specialEntry)
    : merchandise(good.merchandise()),
      buy(good.buy() == 1),
      discount(good.discount()),
      shopVo(g_dataManager->getRow("merchandise_info", merchandise, "entry")),
      specialEntry(specialEntry) {
  // For goods without a table row itemVo stays empty too, which the goods list shows as a locked
  // slot.
  if (shopVo) itemVo = g_dataManager->getItemData(shopVo.text("item"));
}

int64_t NormalShopItemData::price() const {
  Row coin = specialEntry ? g_dataManager->getRow("item_diamond_info", specialEntry, "entry") : Row();
  // A null coin tells goodsPrice that the goods aren't paid for with a special item.
  return goodsPrice(shopVo, discount, specialEntry ? &coin : nullptr);
}

int64_t NormalShopItemData::owned() const {
  if (specialEntry) return g_roleData->getItemNum(specialEntry);
  return shopVo ? g_roleData->player.getAssetNum(shopVo.integer("price_type")) : 0;
}

std::string NormalShopItemData::costPicture() const {
  return specialEntry ? dropPicture({ITEM_TYPE, specialEntry})
                      : ClientPlayer::getCostIcon(shopVo.integer("price_type"));
}

NormalShopAllItemData::NormalShopAllItemData(const proto::StoreRecord& record)
    : store(record.store()), lastupdate(record.lastupdate()), specialEntry(record.item()) {
  if (record.has_currency_refresh()) isShowRefreshBtn = record.currency_refresh();
  for (auto& good : record.merchandise()) {
    // The index in the vector is the server's slot, so an empty slot is never skipped. Goods 7, 0,
    // 9 give three entries for the two exempt store types and one entry for the others.
    if (!good.merchandise() && store != STORE_TYPE_RANDOM && store != STORE_TYPE_LEGENDS) break;
    merchandise.emplace_back(good, specialEntry);
  }
}

Renewal NormalShopAllItemData::renewal(int store) {
  auto now = g_timeManager->getDate();
  // At 12:01:05 second is 43265, and time - second is the midnight that began the day.
  int64_t time = g_timeManager->getTime(), second = (now.hour * 60 + now.min) * 60 + now.sec;
  return {g_dataManager->getRow("store_info", store, "entry").text("refresh_time"), time - second, time};
}

std::string NormalShopAllItemData::nextRefresh(int store) {
  Renewal renewal = NormalShopAllItemData::renewal(store);
  if (renewal.clock.empty()) return "";
  auto day = [](int64_t time) { return g_timeManager->getDateBySec(time).day; };
  return getTxt(day(renewal.next) == day(g_timeManager->getTime()) ? "d00166" : "d00167") + renewal.clock;
}

// --- what the server has told

Event<> goodsTold(int store) {
  // The event gets a bare character pointer. Entries of this map are never erased or moved, so the
  // pointer stays valid.
  static std::map<int, std::string> names;
  return {names.try_emplace(store, "GOODS_TOLD_" + toText(store)).first->second.c_str()};
}

static proto::StoreReq questionFor(int store) {
  proto::StoreReq question;
  question.set_op(proto::StoreReq::ASK);
  question.set_type(store);
  return question;
}

StoreGoods::StoreGoods(int store) : Told(goodsTold(store), questionFor(store)), store_(store) {
  g_socketListener->addEventListener(this, &StoreGoods::onList);
  g_socketListener->addEventListener(proto::BuyGoodsRes::descriptor(), this, [this](const Message&, int) {
    // Each store hears of every purchase; one that has none pending ignores the answer.
    if (purchases_ > 0) {
      --purchases_;
      renew();
    }
  });
}

// Marks the goods as sold at once, before the server's new list is here.
void StoreGoods::onSold(int slot, int merchandise) {
  proto::StoreRes now = **this;
  auto& goods = *now.mutable_store()->mutable_merchandise();
  // The list may have been renewed since the tap, so the slot must still hold the same goods.
  if (!*this || slot >= goods.size() || goods[slot].merchandise() != merchandise) return;
  goods[slot].set_buy(1);
  keep(now);
}

// A paid refresh is answered with the new list.
void StoreGoods::onList(const proto::StoreRes& reply) {
  // All stores hear each list, hence the check of the number. A list equal to the kept one is
  // dropped.
  if (reply.store().store() == store_ && reply.SerializeAsString() != (**this).SerializeAsString()) keep(reply);
}

NormalShopData::NormalShopData() {
  for (auto& row : g_dataManager->getWholeTable("store_info")) of(int(row.integer("entry")));
}

std::optional<NormalShopAllItemData> NormalShopData::find(int store) {
  StoreGoods& goods = of(store);
  if (!goods) return {};
  return NormalShopAllItemData(goods->store());
}

}  // namespace zaro
