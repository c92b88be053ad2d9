#include "shell/merchants.h"

#include "base/text.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/server_time.h"
#include "shell/rpg_game.h"
#include "shell/screen_names.h"

namespace zaro {

Merchants* g_merchants = nullptr;

static std::string key(Merchant::Kind kind, Merchant::Mark mark) {
  constexpr const char* names[] = {"isCome", "isMeet", "isShouldGo", "isShow", "isFirstClick"};
  return format("merchant%d_%s_%lld_%lld", kind, names[mark], (long long)g_roleData->player.id,
                (long long)g_roleData->player.district);
}

static bool cityIsOpen() { return !g_RPGGame->getFirstUI() && g_RPGGame->sceneName() == SCENE_MAIN; }

bool Merchant::is(Mark mark) const { return engine().store().getBool(key(kind, mark), mark == IsFirstClick); }

void Merchant::set(Mark mark, bool on) {
  engine().store().setBool(key(kind, mark), on);
  engine().store().flush();
}

void Merchant::gone() {
  for (Mark mark : {IsCome, IsMeet, IsShouldGo, IsShow}) set(mark, false);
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
  merchant->set(Merchant::IsCome, true);
  merchant->set(Merchant::IsMeet, !merchant->byEnergy);
  merchant->set(Merchant::IsShouldGo, false);
  merchant->set(Merchant::IsShow, cityIsOpen());
  merchant->set(Merchant::IsFirstClick, true);
  qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, merchant);
}

void Merchants::onGo(const proto::MerchantGoNtf& message) {
  Merchant* merchant = of(message.store());
  if (!merchant) return;
  if (merchant->is(Merchant::IsCome)) merchant->set(Merchant::IsShouldGo, true);
  qx_eventManager->dispatchEvent(MERCHANT_CHANGE_EVENT, merchant);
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
