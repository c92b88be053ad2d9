#pragma once

namespace zaro {

inline constexpr int Recharge_Reward_One = 10101;
inline constexpr int Recharge_Reward_Two = 10102;
inline constexpr int Recharge_Moon_Card = 10103;

inline constexpr char UI_FIRST_RECHARGE[] = "FirstRechargeUI";
inline constexpr char UI_RECHARGE[] = "RechargeUI";

struct RechargeOpen {
  bool vipView = false;  // what the VIP levels give, instead of the products
};

}  // namespace zaro
