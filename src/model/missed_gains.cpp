#include "model/missed_gains.h"

#include <algorithm>

#include "net/net_manager.h"
#include "proto/player.pb.h"
#include "proto/player_record.h"
#include "services/data_manager.h"
#include "services/server_time.h"

namespace zaro {

MissedGains::MissedGains(const RoleData& role)
    : before_(std::make_unique<proto::PlayerRes>(role.record())), lostAt_(g_timeManager->getTime()) {}

MissedGains::~MissedGains() = default;

void MissedGains::tell(const RoleData& now) const {
  int64_t cycle = std::max<int64_t>(1, g_dataManager->getVariableInt("PLAYER_ENERGY_RECOVER_CYCLE"));
  int64_t recovered =
      (g_timeManager->getTime() - lostAt_) / cycle * g_dataManager->getVariableInt("PLAYER_ENERGY_RECOVER");
  if (auto gains = gainsBetween(*before_, now.record(), recovered); !gains.empty())
    qx_eventManager->dispatchEvent(REWARDS_MISSED, gains);
}

UnheardAnswer::UnheardAnswer() : before_(std::make_unique<MissedGains>(*g_roleData)) {
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &UnheardAnswer::onRecord);
}

UnheardAnswer::~UnheardAnswer() {
  if (!before_ || !g_roleData) return;
  if (!isKnown_) qx_eventManager->dispatchEvent(ANSWER_LOST);  // the record that comes tells it
  else if (g_socketManager->isConnected(MMNetManager::SERVER_GAME)) before_->tell(*g_roleData);
}

}  // namespace zaro
