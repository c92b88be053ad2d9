// What the store sells, and how each store names it.
#pragma once
#include "services/sdk_manager.h"
#include "tables/row.h"
#include "tables/row_kinds.h"

namespace zaro {

inline constexpr int kRenewalDays = 5;  // the month card can be bought again when no more are left

RowList listedProducts();  // rows of the table mall
// What the next purchase brings on top: more for the first and the second one of a product.
int64_t getRebate(const Row& product);
StorePurchase purchaseOf(const Row& product);

}  // namespace zaro
