/*
 * Picks which rows of the table mall are on sale and turns one into the order for the SDK. Both
 * start from channels, whose rows adjust price limits, product names and the name of the month
 * card. The player's own state adds the switched-off functions and the number of earlier
 * purchases.
 */
#include "features/recharge/products.h"

#include <algorithm>

#include "base/text.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/recharge_open.h"
#include "tables/store.h"

namespace zaro {

// The rows of pay_channel_info that this package's store answers to.
static RowList channels() {
  // A row stays if the SDK parameter named in its setting equals its id; a missing parameter reads
  // as "0".
  RowList own = g_dataManager->getWholeTable("pay_channel_info");
  std::erase_if(own,
                [](auto& row) { return g_sdkManager->getConfigParam(row.text("setting"), "0") != row.text("id"); });
  return own;
}

RowList listedProducts() {
  RowList products = g_dataManager->getWholeTable("mall");
  for (auto& channel : channels()) {
    // A ceiling of 0 means no limit. The ceiling itself is already too dear: at 100, a price of 99
    // stays and 100 goes.
    if (int64_t ceiling = channel.integer("ceiling"))
      std::erase_if(products, [&](auto& row) { return row.integer("price") >= ceiling; });
  }
  if (g_roleData->isFunctionBlack(Recharge_Moon_Card))
    std::erase_if(products, [](auto& row) { return row.integer("entry") == kMonthCard; });
  return products;
}

// The count is read at each call, so the result changes as soon as a purchase is counted.
int64_t getRebate(const Row& product) {
  return rebateOf(product, g_roleData->getProductBuyTimes(int(product.integer("entry"))),
                  !g_roleData->isFunctionBlack(Recharge_Reward_One), !g_roleData->isFunctionBlack(Recharge_Reward_Two));
}

StorePurchase purchaseOf(const Row& product) {
  StorePurchase purchase{product.integer("price"), product.text("product_id"), product.text("name"), getTxt("d00245")};
  RowList all = g_dataManager->getWholeTable("mall");
  // The place is counted in the whole table, not in listedProducts, because hidden rows would
  // shift the names below.
  size_t place = 0;
  while (place < all.size() && all[place].text("entry") != product.text("entry")) ++place;
  for (auto& channel : channels()) {
    std::string point = channel.text("month_point"), products = channel.text("products");
    if (product.integer("entry") == kMonthCard && !point.empty()) purchase.pointName = point;
    if (products.empty()) continue;
    auto names = split(products, "|");
    // Names go by place, and the last one serves all places beyond: with "a|b|c" place 1 gives b
    // and place 5 gives c. If several channels name products, the last wins.
    purchase.productId = names[std::min(place, names.size() - 1)];
  }
  return purchase;
}

}  // namespace zaro
