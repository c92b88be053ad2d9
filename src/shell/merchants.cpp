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
#include "shell/rpg_game.h"
#include "shell/scene_names.h"

namespace zaro {

Merchants* g_merchants = nullptr;

static std::string key(Merchant::Kind kind, Merchant::Mark mark) {
  constexpr const char* names[] = {"isCome", "isMeet", "isShouldGo", "isShow", "isFirstClick"};
  return format("merchant%d_%s_%lld_%lld", kind, names[mark], (long long)g_roleData->player.id,
                (long long)g_roleData->player.district);
}

static bool cityIsOpen() { return !g_RPGGame->getFirstUI() && g_RPGGame->sceneName() == SCENE_MAIN; }

bool Merchant::is(Mark mark) const { return engine().store().getBool(key(kind, mark), mark == IsFirstClick); }

void Merchant::keep(Mark mark, bool on) const { engine().store().setBool(key(kind, mark), on); }

void Merchant::set(Mark mark, bool on) {
  keep(mark, on);
  engine().store().flush();
}

void Merchant::gone() {
  for (Mark mark : {IsCome, IsMeet, IsShouldGo}) keep(mark, false);
  set(IsShow, false);
}

int64_t Merchant::remaining() const { return appearTime + stayTime - g_timeManager->getTime(); }

Merchants::Merchants() {
  g_socketListener->addEventListener<proto::MerchantComeNtf>(this, &Merchants::onCome);
  g_socketListener->addEventListener<proto::MerchantGoNtf>(this, &Merchants::onGo);
  qx_eventManager->addEventListener(MYSTERY_IS_COME_EVENT, this, &Merchants::checkArrivals);
}

Merchant* Merchants::of(int storeType) {
  return storeType == Merchant::Mystery ? &mystery : storeType == Merchant::Legends ? &legends : nullptr;
}

void Merchants::onCome(const proto::MerchantComeNtf& message) {
  Merchant* merchant = of(message.store().store());
  if (!merchant) return;
  merchant->byEnergy = message.onenergycost();
  merchant->appearTime = message.store().lastappear();
  merchant->stayTime = message.store().stay_time();
  merchant->item = message.store().item();
  merchant->keep(Merchant::IsCome, true);
  merchant->keep(Merchant::IsMeet, !merchant->byEnergy);
  merchant->keep(Merchant::IsShouldGo, false);
  merchant->keep(Merchant::IsShow, cityIsOpen());
  merchant->set(Merchant::IsFirstClick, true);
  if (merchant->stayTime > 0) waitForEnd(*merchant, merchant->remaining());
  qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, merchant);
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
  constexpr int64_t soon = 10;
  proto::StoreReq request;
  request.set_op(1);
  request.set_type(merchant.kind);
  g_socketManager->request<proto::StoreRes>(
      request, this,
      [this, &merchant, soon](const proto::StoreRes& reply) {
        // By its clock he has some moments left.
        if (reply.store().merchandise_size() > 0) waitForEnd(merchant, soon);
      },
      [this, &merchant](const RequestFailure&) { sendAway(merchant); }, {.noWait = true, .safeToRepeat = true});
}

// Once a visit, however often it is said.
void Merchants::sendAway(Merchant& merchant) {
  merchant.endOfStay_.cancel();
  merchant.stayTime = 0;
  if (!merchant.is(Merchant::IsCome) || merchant.is(Merchant::IsShouldGo)) return;
  merchant.set(Merchant::IsShouldGo, true);
  qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, &merchant);
}

void Merchants::checkArrivals() {
  for (Merchant* merchant : {&legends, &mystery}) {
    if (!merchant->is(Merchant::IsCome) || merchant->is(Merchant::IsShow)) continue;
    if (cityIsOpen()) merchant->set(Merchant::IsShow, true);
    else if (merchant->kind == Merchant::Legends || merchant->byEnergy)
      qx_eventManager->dispatchEvent(MERCHANT_ANNOUNCE_EVENT, merchant);
    qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, merchant);
  }
}

}  // namespace zaro
