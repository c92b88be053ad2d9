// A group of enemies, by its row of npc_group_info.
#pragma once
#include <array>
#include <string>

#include "tables/row.h"

namespace zaro {

// Who stands on its six places: entries of npc_info, 0 where nobody does.
inline std::array<int, 6> unitsOf(const Row& group) {
  std::array<int, 6> units{};
  for (size_t i = 0; group && i < units.size(); ++i) units[i] = int(group.integer("npc" + std::to_string(i)));
  return units;
}

}  // namespace zaro
