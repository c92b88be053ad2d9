// How artifacts and runes grow with what they are fed. The server counts by it, and screens show beforehand what comes.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "base/text.h"
#include "tables/row.h"

namespace zaro {

struct LevelGain {
  int level = 0;
  int64_t exp = 0;             // within that level
  int64_t taken = 0;           // of what was added; the rest would be lost
  std::vector<int64_t> parts;  // of that, what each level took, from the first one on
};

// Adds experience. `need(level)` fills a level, 0 is the last one. At the level `top` it fills up, but doesn't rise.
template <class Need>
LevelGain gainLevels(int level, int64_t exp, int64_t added, int top, const Need& need) {
  LevelGain gain{level, exp, 0, {}};
  for (;; ++gain.level, gain.exp = 0) {
    int64_t filled = need(gain.level), room = std::max<int64_t>(filled - gain.exp, 0);
    int64_t part = std::min(added - gain.taken, room);
    gain.parts.push_back(part);
    gain.exp += part;
    gain.taken += part;
    if (part < room || gain.level >= top || filled <= 0) return gain;
  }
}

// All that has been fed to what stands at a level, with so much towards the next one.
template <class Need>
int64_t fedExp(int level, int64_t exp, const Need& need) {
  for (int below = 1; below < level; ++below) exp += need(below);
  return exp;
}

// How much more a set gives at an advance, in percent. `steps` is ARTIFACT_SET_ADVANCE_DESCRIPTION: "3|10,6|20".
inline int64_t setPercent(const std::string& steps, int64_t advance) {
  int64_t percent = 0;
  for (auto& step : split(steps, ","))
    if (auto pair = split(step, "|"); toInt(pair.front()) <= advance) percent = toInt(pair.back());
  return percent;
}

// What an attribute slot of an artifact (0 to 7) gives, by the artifact's row in artifact_info.
inline int64_t artifactAttribute(const Row& row, int slot, int64_t level) {
  std::string end = std::to_string(slot);
  return row.integer("basic_value" + end) + row.integer("grow_value" + end) * level;
}

// How much an attribute weighs in an artifact's power.
constexpr double attributeWeight(int attribute) {
  if (attribute == 1) return 0.1;
  if (attribute >= 2 && attribute <= 6) return 0.5;
  return (attribute >= 8 && attribute <= 14) || attribute == 16 ? 1 : 0;
}

}  // namespace zaro
