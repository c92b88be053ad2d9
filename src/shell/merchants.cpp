#include "shell/merchants.h"

#include <algorithm>

#include "engine/engine.h"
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
  qx_eventManager->addEventListener(MYSTERY_IS_COME_EVENT, this, &Merchants::checkArrivals);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &Merchants::onRecord);
}

Merchant* Merchants::of(int storeType) {
  return storeType == Merchant::Mystery ? &mystery : storeType == Merchant::Legends ? &legends : nullptr;
}

void Merchants::onCome(const proto::MerchantComeNtf& message) {
  if (Merchant* merchant = of(message.store().store())) welcome(*merchant, message.store(), message.onenergycost());
}

void Merchants::welcome(Merchant& merchant, const proto::StoreRecord& store, bool byEnergy) {
  merchant.byEnergy = byEnergy;
  merchant.appearTime = store.lastappear();
  merchant.stayTime = store.stay_time();
  merchant.item = store.item();
  merchant.visit = byEnergy ? Merchant::Visit::Waits : Merchant::Visit::Here;
  merchant.known = isCityOpen();
  merchant.met = false;
  if (merchant.stayTime > 0) waitForEnd(merchant, merchant.remaining());
  qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, &merchant);
}

void Merchants::onGo(const proto::MerchantGoNtf& message) {
  if (Merchant* merchant = of(message.store())) sendAway(*merchant);
}

void Merchants::waitForEnd(Merchant& merchant, int64_t seconds) {
  merchant.endOfStay_ =
      engine().scheduler().after(float(std::max<int64_t>(seconds, 0)), [this, &merchant] { askForEnd(merchant); });
}

// The server ends the visit when it is asked for the store after his time.
void Merchants::askForEnd(Merchant& merchant) {
  constexpr int64_t soon = 10;  // by its clock he has some moments left
  ask(
      merchant, [this, &merchant](const proto::StoreRecord&) { waitForEnd(merchant, soon); },
      [this, &merchant] { sendAway(merchant); });
}

// While the link was broken one may have come.
void Merchants::onRecord() {
  for (Merchant* merchant : {&mystery, &legends})
    ask(*merchant, [this, merchant](const proto::StoreRecord& store) {
      if (merchant->visit == Merchant::Visit::Away) welcome(*merchant, store, false);
    });
}

void Merchants::ask(const Merchant& merchant, std::function<void(const proto::StoreRecord&)> here,
                    std::function<void()> failed) {
  proto::StoreReq request;
  request.set_op(1);
  request.set_type(merchant.kind);
  g_socketManager->request<proto::StoreRes>(
      request, this,
      [here](const proto::StoreRes& reply) {
        if (reply.store().merchandise_size() > 0) here(reply.store());
      },
      [failed](const RequestFailure&) {
        if (failed) failed();
      },
      {.noWait = true, .ownErrors = true, .safeToRepeat = true});
}

// Once a visit, however often it is said. Whom nobody has met leaves without a word.
void Merchants::sendAway(Merchant& merchant) {
  merchant.endOfStay_.cancel();
  merchant.stayTime = 0;
  using enum Merchant::Visit;
  if (merchant.visit == Away || merchant.visit == Leaves) return;
  merchant.visit = merchant.visit == Here ? Leaves : Away;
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
