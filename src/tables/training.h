// Training slots: who can have one, and what it gives by its quality and the player's level.
#pragma once
#include <algorithm>

#include "tables/row.h"

namespace zaro {

// Slots of train_info: some come with a title of nobility, the others are opened.
inline bool isNobleSlot(const Row& slot) { return slot.integer("train_type") == 2; }

enum class SlotLacks { Nothing, Title, Level, Vip };
inline SlotLacks slotLacks(const Row& slot, int64_t level, int64_t vip, int64_t title) {
  if (isNobleSlot(slot)) return title < slot.integer("unlock_nobility_level") ? SlotLacks::Title : SlotLacks::Nothing;
  if (level < slot.integer("level_need")) return SlotLacks::Level;
  return vip < slot.integer("vip_need") ? SlotLacks::Vip : SlotLacks::Nothing;
}

// Experience an hour. `quality` is the slot's row of train_quality, `bonus` the one of train_level_xp, and `period` the
// seconds from gain to gain.
inline double trainedInAnHour(const Row& quality, const Row& bonus, int64_t period) {
  double gains = 3600 / double(std::max<int64_t>(1, period));
  return quality.number("exp_up") * gains * (1 + bonus.number("rate")) + bonus.number("base");
}

}  // namespace zaro
