#include "features/shop/goods.h"

#include "base/text.h"
#include "model/role_data.h"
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
  if (shopVo) itemVo = g_dataManager->getItemData(shopVo.text("item"));
}

int64_t NormalShopItemData::price() const {
  if (!shopVo) return kNoPrice;
  int64_t price = shopVo.integer("price");
  if (specialEntry) {
    int64_t worth = g_dataManager->getRow("item_diamond_info", specialEntry, "entry").integer("diamond");
    return worth > 0 ? (price + worth - 1) / worth : kNoPrice;
  }
  return discount > 0 ? price * discount / 100 : price;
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
    : store(record.store()),
      lastupdate(record.lastupdate()),
      specialEntry(record.item()),
      isShowRefreshBtn(record.currency_refresh()) {
  for (auto& good : record.merchandise()) {
    if (!good.merchandise()) break;
    merchandise.emplace_back(good, specialEntry);
  }
}

static std::vector<std::string> refreshTimes(int store) {
  std::string times = g_dataManager->getRow("store_info", store, "entry").text("refresh_time");
  return times.empty() ? std::vector<std::string>() : split(times, ",");
}

static int64_t minuteOf(const std::string& time) {
  auto parts = split(time, ":");
  return toInt(parts[0]) * 60 + (parts.size() > 1 ? toInt(parts[1]) : 0);
}

std::string NormalShopAllItemData::nextRefresh(int store) {
  auto times = refreshTimes(store);
  if (times.empty()) return "";
  auto now = g_timeManager->getDate();
  for (auto& time : times)
    if (minuteOf(time) > now.hour * 60 + now.min) return getTxt("d00166") + time;
  return getTxt("d00167") + times[0];
}

bool NormalShopAllItemData::isOutdated() const {
  auto now = g_timeManager->getDate();
  int64_t second = (now.hour * 60 + now.min) * 60 + now.sec, midnight = g_timeManager->getTime() - second;
  for (auto& time : refreshTimes(store)) {
    int64_t at = minuteOf(time) * 60;
    if (at <= second && lastupdate < midnight + at) return true;
  }
  return false;
}

NormalShopAllItemData* NormalShopData::find(int store) {
  auto at = lists_.find(store);
  return at == lists_.end() ? nullptr : &at->second;
}

NormalShopAllItemData* NormalShopData::updateData(const proto::StoreRecord& record) {
  return &lists_.insert_or_assign(record.store(), NormalShopAllItemData(record)).first->second;
}

}  // namespace zaro
