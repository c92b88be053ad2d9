#include "features/recharge/products.h"

#include <algorithm>

#include "base/text.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/recharge_open.h"

namespace zaro {

// What some stores do their way: which prices they take (below the ceiling; 0: any), what the month card's money is
// called, and the products' names there: one for all, or one each in the order of the table mall.
struct Channel {
  const char *key, *id;  // a store's edition, or its operator
  int64_t ceiling;
  const char *monthPoint, *products;
};
constexpr Channel kChannels[] = {
    {"sdkId", "9101", 0, "月卡", ""},
    {"opid", "9001", 0, "", "1|2|3|4|5|6|7"},
    {"opid", "9002", 0, "", "100000|101000|101100|101200|101300|101400|101500"},
    {"opid", "9003", 100, "", "zaro_any"},
    {"opid", "9004", 0, "", "MC30|G060|G300|G980|G198|G328|G648"},
};

static std::vector<Channel> channels() {
  std::vector<Channel> own;
  for (auto& channel : kChannels)
    if (g_sdkManager->getConfigParam(channel.key, "0") == channel.id) own.push_back(channel);
  return own;
}

RowList listedProducts() {
  RowList products = g_dataManager->getWholeTable("mall");
  for (auto& channel : channels())
    if (channel.ceiling) std::erase_if(products, [&](auto& row) { return row.integer("price") >= channel.ceiling; });
  if (g_roleData->isFunctionBlack(Recharge_Moon_Card))
    std::erase_if(products, [](auto& row) { return row.integer("entry") == kMonthCard; });
  return products;
}

int64_t getRebate(const Row& product) {
  int bought = g_roleData->getProductBuyTimes(int(product.integer("entry")));
  if (bought == 0 && !g_roleData->isFunctionBlack(Recharge_Reward_One)) return product.integer("first_rebates");
  if (bought <= 1 && !g_roleData->isFunctionBlack(Recharge_Reward_Two)) return product.integer("second_rebates");
  return product.integer("rebates");
}

StorePurchase purchaseOf(const Row& product) {
  StorePurchase purchase{product.integer("price"), product.text("product_id"), product.text("name"), getTxt("d00245")};
  RowList all = g_dataManager->getWholeTable("mall");
  size_t place = 0;
  while (place < all.size() && all[place].text("entry") != product.text("entry")) ++place;
  for (auto& channel : channels()) {
    if (product.integer("entry") == kMonthCard && *channel.monthPoint) purchase.pointName = channel.monthPoint;
    if (!*channel.products) continue;
    auto names = split(channel.products, "|");
    purchase.productId = names[std::min(place, names.size() - 1)];
  }
  return purchase;
}

}  // namespace zaro
