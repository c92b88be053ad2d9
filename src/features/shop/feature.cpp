#include "features/shop/buy_ui.h"
#include "features/shop/merchant_panels.h"
#include "features/shop/store_ui.h"
#include "proto/shop.pb.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/merchants.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"

namespace zaro {

// A merchant's shop opens with what he brought, unless he has gone.
static void openMerchant(Merchant::Kind kind, const char* screen) {
  proto::StoreReq request;
  request.set_op(1);
  request.set_type(kind);
  FeatureRegistry::ask<proto::StoreRes>(request, [kind, screen](const proto::StoreRes& reply) {
    if (reply.store().merchandise_size() > 0) g_systemEventManager->openUI(screen, reply);
  });
}

void registerShop(FeatureRegistry& it) {
  it.session(g_normalShopData);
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
  it.route<proto::QueryBuyGoldReq, proto::QueryBuyGoldRes>(FunctionType::DIG_TYPE, UI_DIG);
  it.route<proto::QueryBuyEnergyReq, proto::QueryBuyEnergyRes>(FunctionType::STRENGTHUI_TYPE, UI_Strength);
}

}  // namespace zaro
