/*
 * Compares the player's record from the moment an answer was lost with a later one, and reports
 * the difference as gains. UnheardAnswer takes the snapshot in lost(), compares when a record
 * arrives, and reports when it is destroyed.
 */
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

std::vector<proto::Drop> MissedGains::in(const RoleData& now) const {
  // At least 1, because the next step divides by it.
  int64_t cycle = std::max<int64_t>(1, g_dataManager->getVariableInt("PLAYER_ENERGY_RECOVER_CYCLE"));
  int64_t recovered =
      (g_timeManager->getTime() - lostAt_) / cycle * g_dataManager->getVariableInt("PLAYER_ENERGY_RECOVER");
  return gainsBetween(*before_, now.record(), recovered);
}

void tellMissed(const std::vector<proto::Drop>& gains) {
  if (!gains.empty()) qx_eventManager->dispatchEvent(REWARDS_MISSED, gains);
}

UnheardAnswer::UnheardAnswer() {
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &UnheardAnswer::onRecord);
}

UnheardAnswer::~UnheardAnswer() {
  // Without role data there is nothing to report.
  if (!g_roleData) return;
  if (before_) qx_eventManager->dispatchEvent(ANSWER_LOST);  // the next record tells what was gained
  tellMissed(gains_);
}

void UnheardAnswer::lost() {
  // A repeated loss keeps the earliest snapshot, so gains since the first one still count.
  if (!before_) before_ = std::make_unique<MissedGains>(*g_roleData);
}

void UnheardAnswer::heard() {
  before_.reset();
  gains_.clear();
}

void UnheardAnswer::onRecord() {
  // Emptying before_ keeps a later record from counting the same gains twice.
  if (auto before = std::exchange(before_, nullptr))
    for (auto& gain : before->in(*g_roleData)) gains_.push_back(gain);
}

}  // namespace zaro
