#pragma once

namespace zaro {

struct RechargeOpen {
  bool vipView = false;  // what the VIP levels give, instead of the products
};

}  // namespace zaro
