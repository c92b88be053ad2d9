#include "features/recharge/products.h"

#include <algorithm>

#include "base/text.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"

namespace zaro {

// The settings of the store's edition, then those of its operator.
static RowList channelRows() {
  RowList rows;
  for (const char* key : {"sdkId", "opid"}) {
    std::string id = g_sdkManager->getConfigParam(key, "0");
    if (Row row = g_dataManager->getTableByConTwo("pay_channel", "channel", key, "id", id)) rows.push_back(row);
  }
  return rows;
}

RowList listedProducts() {
  RowList products = g_dataManager->getWholeTable("mall");
  for (auto& channel : channelRows())
    if (int64_t ceiling = channel.integer("price_ceiling"))
      std::erase_if(products, [&](auto& row) { return row.integer("price") >= ceiling; });
  if (g_roleData->isFunctionBlack(FunctionType::Recharge_Moon_Card))
    std::erase_if(products, [](auto& row) { return row.integer("entry") == kMonthCard; });
  return products;
}

int64_t getRebate(const Row& product) {
  int bought = g_roleData->getProductBuyTimes(int(product.integer("entry")));
  if (bought == 0 && !g_roleData->isFunctionBlack(FunctionType::Recharge_Reward_One)) return product.integer("first_rebates");
  if (bought <= 1 && !g_roleData->isFunctionBlack(FunctionType::Recharge_Reward_Two)) return product.integer("second_rebates");
  return product.integer("rebates");
}

StorePurchase purchaseOf(const Row& product) {
  StorePurchase purchase{product.integer("price"), product.text("product_id"), product.text("name"), getTxt("d00245")};
  RowList all = g_dataManager->getWholeTable("mall");
  size_t place = 0;
  while (place < all.size() && all[place].text("entry") != product.text("entry")) ++place;
  for (auto& channel : channelRows()) {
    if (product.integer("entry") == kMonthCard && !channel.text("month_point").empty()) purchase.pointName = channel.text("month_point");
    if (channel.text("products").empty()) continue;
    auto names = split(channel.text("products"), "|");  // one for all, or one each
    purchase.productId = names[std::min(place, names.size() - 1)];
  }
  return purchase;
}

}  // namespace zaro
