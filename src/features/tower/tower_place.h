// Where the player stands in the tower.
#pragma once
#include "model/level_manager.h"

namespace zaro {

struct TowerPlace {
  Stage* floor = nullptr;    // the one to climb; null without a tower
  Stage* cleared = nullptr;  // the one below, as long as the player hasn't walked on from it
  bool atTop = false;        // the last floor is done
};
TowerPlace towerPlace();

int groupCount(const Stage& floor);
bool hasChest(const Stage& floor);

// Whether the player still has to walk on from a floor that he has cleared; kept on this device.
void setWalkPending(bool pending);

}  // namespace zaro
