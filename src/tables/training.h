// What a training slot gives, by its quality and the player's level.
#pragma once
#include <algorithm>

#include "tables/row.h"

namespace zaro {

// Experience an hour. `quality` is the slot's row of train_quality, `bonus` the one of train_level_xp, and `period` the
// seconds from gain to gain.
inline double trainedInAnHour(const Row& quality, const Row& bonus, int64_t period) {
  double gains = 3600 / double(std::max<int64_t>(1, period));
  return quality.number("exp_up") * gains * (1 + bonus.number("rate")) + bonus.number("base");
}

}  // namespace zaro
