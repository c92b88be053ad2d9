/*
 * Hooks the shop into the shell: data kept for the session, screens, pop-ups, and the routes that
 * open them. The merchants' shops and the two sales are asked for first and opened from the
 * callback, so they start with data at hand. The plain store opens directly.
 */
#include "features/shop/buy_ui.h"
#include "features/shop/goods.h"
#include "features/shop/merchant_panels.h"
#include "features/shop/store_ui.h"
#include "services/config.h"
#include "services/language_manager.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/merchants.h"
#include "shell/open/store_open.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

// A merchant's shop opens with what he brought, unless he has gone.
static void openMerchant(Merchant::Kind kind, const char* screen) {
  // The reference may outlive this call: the stores sit in a std::map, whose entries don't move
  // when others are added.
  StoreGoods& goods = g_normalShopData->of(kind);
  goods.ask([&goods, screen] {
    if (goods->store().merchandise_size() > 0) g_systemEventManager->openUI(screen);
    else g_alertManager->floatMsg(getTxt("d00165"), C3_YELLOW);
  });
}

// A package under a store's review sells neither gold nor energy.
static bool mayBuy(const char* refusal) {
  // The refusal is shown here, so a caller only has to stop on false.
  if (g_config.IS_APP_PACK) g_alertManager->popupMsg(getTxt(refusal));
  return !g_config.IS_APP_PACK;
}

void registerShop(FeatureRegistry& it) {
  it.session(g_normalShopData);
  it.session(g_energySale);
  it.session(g_goldSale);
  it.session(g_merchantNews);
  it.screen<StoreUI>(UI_STORE);
  it.screen<MysteryUI>(UI_MYSTERY);
  it.screen<LegendsUI>(UI_LEGENDS);
  it.popup<PurchasePanel>(UI_CALL_MERCHANT);
  it.popup<DigUI>(UI_DIG);
  it.popup<StrengthUI>(UI_Strength);
  it.route(FunctionType::STORE_TYPE, UI_STORE);
  it.route(FunctionType::MYSTERYSTORE_TYPE, [](const OpenArgs&) { openMerchant(Merchant::Mystery, UI_MYSTERY); });
  it.route(FunctionType::LEGENDS_TYPE, [](const OpenArgs&) { openMerchant(Merchant::Legends, UI_LEGENDS); });
  it.route(FunctionType::DIG_TYPE, [](const OpenArgs&) {
    // With the sale known before the pop-up is made, DigUI draws itself in its ctor instead of
    // standing empty.
    if (mayBuy("d00181")) g_goldSale->ask([] { g_systemEventManager->openUI(UI_DIG); });
  });
  it.route(FunctionType::STRENGTHUI_TYPE, [](const OpenArgs&) {
    if (mayBuy("all10001")) g_energySale->ask([] { g_systemEventManager->openUI(UI_Strength); });
  });
}

}  // namespace zaro
