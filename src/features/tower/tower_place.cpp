/*
 * Works out from the player's record and one flag kept on the device which tower floor he faces,
 * and whether the one below still counts as in view.
 */
#include "features/tower/tower_place.h"

#include "base/text.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "model/role_data.h"
#include "tables/row_kinds.h"

namespace zaro {

static std::string walkKey() {
  auto& player = g_roleData->player;
  return format("%lld_%lld_ENTER_NEXT_LEVEL", (long long)player.id, (long long)player.district);
}

void setWalkPending(bool pending) {
  auto& store = engine().store();
  store.setBool(walkKey(), pending);
  store.flush();
}

int groupCount(const Stage& floor) {
  int count = 0;
  for (const char* column : {"group0", "group1", "group2"}) count += floor.info.integer(column) > 0;
  return count;
}

bool hasChest(const Stage& floor) { return floor.info.integer("flags") > 0; }

TowerPlace towerPlace() {
  auto& player = g_roleData->player;
  auto [floor, previous, next] = g_levelManager->getLevelData(int(player.last_god_level), kTowerChapters);
  if (!floor) return {};
  // The mask must be full, one bit for each group: with two groups (1 << 2) - 1 = 3, so
  // fight_status 1 or 2 is not yet the top.
  TowerPlace place{.floor = floor, .atTop = !next && player.fight_status == (1 << groupCount(*floor)) - 1};
  bool waits = player.needShowDraw() || player.last_god_chest > 0 || engine().store().getBool(walkKey());
  if (!place.atTop && waits) place.cleared = previous;
  return place;
}

}  // namespace zaro
