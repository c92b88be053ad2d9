// What a reward is called: an asset, an item, a hero or an angel.
#pragma once
#include <string>

#include "services/colors.h"

namespace zaro {

struct RewardName {
  std::string text;  // "" for what the tables don't know
  Color color = C3_WHITE;
};
RewardName getitemstring(int64_t category, int64_t refer);

}  // namespace zaro
