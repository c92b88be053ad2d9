// What new levels bring a player, as the server gives it and the client tells it.
#pragma once
#include <cstdint>

#include "tables/row.h"

namespace zaro {

inline constexpr int kEnergyOfLevel = 5;  // that each of them gives

// Whether a feature, a row of functions, opens on the way from one level to another.
inline bool opensBetween(const Row& feature, int64_t from, int64_t to) {
  int64_t level = feature.integer("unlock_level");
  return level > from && level <= to;
}

}  // namespace zaro
