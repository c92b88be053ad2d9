#include "shell/merchants.h"

#include <algorithm>

#include "base/text.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/shop.pb.h"
#include "services/server_time.h"
#include "shell/main_screen_events.h"

namespace zaro {

Merchants* g_merchants = nullptr;

int64_t Merchant::remaining() const { return appearTime + stayTime - g_timeManager->getTime(); }

Merchants::Merchants() {
  g_socketListener->addEventListener<proto::MerchantComeNtf>(this, &Merchants::onCome);
  g_socketListener->addEventListener<proto::MerchantGoNtf>(this, &Merchants::onGo);
  g_socketListener->addEventListener<proto::StoreRes>(this, &Merchants::onStore);
  qx_eventManager->addEventListener(MYSTERY_IS_COME_EVENT, this, &Merchants::checkArrivals);
  qx_eventManager->addEventListener<bool>(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, this, [this](const bool& closed) {
    if (!closed) playerIsBack();
  });
}

Merchant* Merchants::of(int storeType) {
  return storeType == Merchant::Mystery ? &mystery : storeType == Merchant::Legends ? &legends : nullptr;
}

// Where the device keeps that a merchant was called in, so that he doesn't wait again after a new start.
static std::string calledInKey(const Merchant& merchant) {
  return format("isMeet%d_%lld_%lld", int(merchant.kind), (long long)g_roleData->player.id,
                (long long)g_roleData->player.district);
}

// The server tells who is in town with each record of the player's, too.
void Merchants::onCome(const proto::MerchantComeNtf& message) {
  Merchant* merchant = of(message.store().store());
  if (!merchant) return;
  using enum Merchant::Visit;
  bool isSame = merchant->visit != Away && merchant->appearTime == message.store().lastappear();
  stay(*merchant, message.store());
  if (isSame) return;
  bool waits =
      message.onenergycost() && engine().store().getString(calledInKey(*merchant)) != toText(merchant->appearTime);
  merchant->byEnergy = message.onenergycost();
  merchant->visit = waits ? Waits : Here;
  merchant->known = isCityOpen();
  merchant->met = merchant->farewell = false;
  qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, merchant);
}

void Merchants::onGo(const proto::MerchantGoNtf& message) {
  if (Merchant* merchant = of(message.store())) sendAway(*merchant);
}

void Merchants::stay(Merchant& merchant, const proto::StoreRecord& store) {
  constexpr int64_t soon = 10;  // seconds until the next question, as the server's clock may be behind
  bool isAsked = merchant.appearTime == store.lastappear() && merchant.remaining() <= 0;
  merchant.appearTime = store.lastappear();
  merchant.stayTime = store.stay_time();
  merchant.item = store.item();
  merchant.endOfStay_.cancel();
  if (merchant.stayTime > 0) {
    merchant.endOfStay_ = engine().scheduler().after(float(std::max<int64_t>(merchant.remaining(), isAsked ? soon : 0)),
                                                     [this, &merchant] { ask(merchant); });
  }
}

// The server ends a visit when it is asked for the store after his time.
void Merchants::ask(Merchant& merchant) {
  proto::StoreReq request;
  request.set_op(proto::StoreReq::ASK);
  request.set_type(merchant.kind);
  auto unanswered = [this, &merchant](const RequestFailure&) {
    if (merchant.stayTime) sendAway(merchant);  // without one he still waits for the player
  };
  g_socketManager->request<proto::StoreRes>(request, this, {}, unanswered,
                                            {.noWait = true, .ownErrors = true, .safeToRepeat = true});
}

// Hears each answer about a shop, whoever asked. The stay of a merchant who came while the player was away begins with
// the first one, and he says again what he brought.
void Merchants::onStore(const proto::StoreRes& reply) {
  Merchant* merchant = of(reply.store().store());
  if (!merchant || merchant->visit == Merchant::Visit::Away || !reply.store().merchandise_size()) return;
  bool begins = !merchant->stayTime && reply.store().stay_time();
  stay(*merchant, reply.store());
  if (begins) qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, merchant);
}

void Merchants::playerIsBack() {
  for (Merchant* merchant : {&mystery, &legends})
    if (merchant->visit != Merchant::Visit::Away && !merchant->stayTime) ask(*merchant);
}

void Merchants::callIn(Merchant& merchant) {
  merchant.visit = Merchant::Visit::Here;
  engine().store().setString(calledInKey(merchant), toText(merchant.appearTime));
}

// Further calls for the same visit do nothing. A merchant who still waits to be called in leaves without a farewell.
void Merchants::sendAway(Merchant& merchant) {
  merchant.endOfStay_.cancel();
  merchant.stayTime = 0;
  using enum Merchant::Visit;
  if (merchant.visit == Away) return;
  merchant.farewell = merchant.visit == Here;
  merchant.visit = Away;
  qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, &merchant);
}

void Merchants::checkArrivals() {
  for (Merchant* merchant : {&legends, &mystery}) {
    if (merchant->visit == Merchant::Visit::Away || merchant->known) continue;
    if (isCityOpen()) merchant->known = true;
    else if (merchant->kind == Merchant::Legends || merchant->byEnergy)
      qx_eventManager->dispatchEvent(MERCHANT_ANNOUNCE_EVENT, merchant);
    qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, merchant);
  }
}

}  // namespace zaro
