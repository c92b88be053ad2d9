/*
 * Ties the tower's answers to the replies that change them, times the team's rest, and raises the
 * stored walk flag when a floor is cleared.
 */
#include "features/tower/tower_state.h"

#include "features/tower/tower_place.h"
#include "services/server_time.h"

namespace zaro {

TowerState* g_tower = nullptr;

TowerState::TowerState() {
  floor.changedBy<proto::TowerResetRes, proto::TowerBuyResetRes, proto::GodPveOutRes>();
  resets.changedBy<proto::TowerBuyResetRes>();
  sweeps.changedBy<proto::TowerBuySweepRes, proto::TowerSweepRes>();
  qx_eventManager->addEventListener(TOWER_TOLD, this, &TowerState::onFloor);
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_PLAYER, this, &TowerState::onPlayerChange);
}

// The answer gives a span, not a moment: told 300 at time 1000, the team rests until 1300.
void TowerState::onFloor() { restUntil = g_timeManager->getTime() + floor->cd_time(); }

bool isFloorCleared(const FieldChanges& changes) {
  constexpr int allCards = 0b111;
  return changes.get("is_draw") == allCards;
}

void TowerState::onPlayerChange(const FieldChanges& changes) {
  if (isFloorCleared(changes) && changes.has("last_god_level")) setWalkPending(true);
}

}  // namespace zaro
