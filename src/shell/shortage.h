// Before something is paid: does the player have enough, and if not, where is more?
//
//   if (!canPay(COST_COIN_TYPE, price)) return;
#pragma once
#include <cstdint>

namespace zaro {

// When it is too little the player hears so. Gold and energy can be bought then, and diamonds in the store.
bool canPay(int costType, int64_t price);

}  // namespace zaro
