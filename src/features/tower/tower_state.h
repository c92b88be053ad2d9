// Where the player stands in the tower, as the server has told it: floor, groups, cards and chest are fields of his
// record; resets, sweeps and their prices are answers of their own. Screens look and listen.
#pragma once
#include "model/role_data.h"
#include "model/told.h"
#include "proto/battle.pb.h"
#include "proto/trials.pb.h"

namespace zaro {

inline constexpr Event<> TOWER_TOLD{"TOWER_TOLD"};
inline constexpr Event<> TOWER_RESETS_TOLD{"TOWER_RESETS_TOLD"};
inline constexpr Event<> TOWER_SWEEPS_TOLD{"TOWER_SWEEPS_TOLD"};

class TowerState : public EventTarget {
 public:
  TowerState();

  // Until then the team rests from its last fight.
  int64_t restUntil = 0;

  Told<proto::TowerInfoReq, proto::TowerInfoRes> floor{TOWER_TOLD};
  Told<proto::TowerResetPriceReq, proto::TowerResetPriceRes> resets{TOWER_RESETS_TOLD};
  Told<proto::TowerSweepInfoReq, proto::TowerSweepInfoRes> sweeps{TOWER_SWEEPS_TOLD};

 private:
  void onFloor();
  void onPlayerChange(const FieldChanges& changes);
};

extern TowerState* g_tower;  // from login to logout

// The last group of a floor is beaten: three cards wait, and the player stands on the next floor.
bool isFloorCleared(const FieldChanges& changes);

}  // namespace zaro
