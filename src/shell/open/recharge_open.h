#pragma once

namespace zaro {

inline constexpr char UI_FIRST_RECHARGE[] = "FirstRechargeUI";
inline constexpr char UI_RECHARGE[] = "RechargeUI";

struct RechargeOpen {
  bool vipView = false;  // what the VIP levels give, instead of the products
};

}  // namespace zaro
