/*
 * Registers the store and the first payment window as screens and routes the functions CHARGE_TYPE
 * and First_Recharge_Reward to them.
 */
#include "features/recharge/first_recharge_ui.h"
#include "features/recharge/recharge_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/recharge_open.h"

namespace zaro {

void registerRecharge(FeatureRegistry& it) {
  it.screen<RechargeUI>(UI_RECHARGE);
  it.screen<FirstRechargeUI>(UI_FIRST_RECHARGE);
  it.route(FunctionType::CHARGE_TYPE, UI_RECHARGE);
  it.route(FunctionType::First_Recharge_Reward, UI_FIRST_RECHARGE);
}

}  // namespace zaro
