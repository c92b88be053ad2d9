/*
 * Compares a price with what the player owns and, if that is too little, points to a way of
 * getting more.
 */
#include "shell/shortage.h"

#include "model/role_data.h"
#include "services/config.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "widgets/alert_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

// A function closed to the player gets only the message of `closedKey`; otherwise OK in the
// question opens it.
static void offer(int function, const char* questionKey, const char* buttonKey, const char* closedKey) {
  bool isReviewed = g_config.IS_APP_PACK && function == FunctionType::DIG_TYPE;  // a package in a store's review
  if (isReviewed || g_roleData->isFunctionBlack(function)) {
    g_alertManager->popupMsg(getTxt(closedKey), C3_YELLOW);
    return;
  }
  MMAlert::show(getTxt(questionKey), {.ok = [function] { g_functionType->openUIById(function); },
                                      .isCancel = true,
                                      .okBtnStr = getTxt(buttonKey),
                                      .cancelStr = getTxt("d00175"),
                                      .target = nullptr});
}

// Takes nothing away, and having exactly the price is enough. The result is false even if the
// player goes on to buy more, so the caller has to be started again. Energy opens its screen
// without a question; types without a case get a short message.
bool canPay(int costType, int64_t price) {
  if (g_roleData->player.getAssetNum(costType) >= price) return true;
  switch (costType) {
    case COST_COIN_TYPE: offer(FunctionType::DIG_TYPE, "d00172", "d00173", "d00181"); break;
    case COST_CASH_TYPE: offer(FunctionType::CHARGE_TYPE, "d00174", "d00176", "all10003"); break;
    case COST_SPRITE_TYPE: g_functionType->openUIById(FunctionType::STRENGTHUI_TYPE); break;
    default: g_alertManager->floatMsg(ClientPlayer::getAssetName(costType) + getTxt("d00178"), C3_YELLOW);
  }
  return false;
}

}  // namespace zaro
