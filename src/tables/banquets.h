// What a guild's banquet brings: its window shows it all the time, the server pays it at the end.
#pragma once
#include "tables/row.h"

namespace zaro {

// `mode` is the banquet's row of guild_picnic_info, `research` what the guild has learned to add to an ingredient.
inline int64_t energyOfIngredient(const Row& mode, int64_t research) { return mode.integer("gain_energy") + research; }
inline int64_t energyOfBanquet(const Row& mode, bool host, int64_t ingredients, int64_t research) {
  return mode.integer(host ? "cooking_effect_host" : "cooking_effect_guest") +
         ingredients * energyOfIngredient(mode, research);
}

}  // namespace zaro
