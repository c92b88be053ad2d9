// Levels: what each asks and allows.
#include <cmath>

#include "pack/rules/rules.h"

namespace zaro::pack {

// Experience that a player has gathered when reaching a level: some 4,000 a day come from energy. The first levels come
// quickly: who has won a chapter once can go on with the next.
static double gathered(int level) {
  double more = level - 1;
  return 53 * std::pow(more, 1.2) + 1.17 * std::pow(more, 3);
}

void makeLevels(const World&, TableRows& tables) {
  for (int level = 1; level <= kTopLevel; ++level) {
    int64_t need = int64_t(std::ceil((gathered(level + 1) - gathered(level)) / 5)) * 5;
    tables.add("xp_for_level", {{"lvl", level},
                                {"player_xp_for_next_level", need},
                                {"hero_xp_for_next_level", need + level},
                                {"angel_xp_for_next_level", need + level},
                                {"hero_max_level", level},
                                {"growth", levelGrowth(level)}});
    tables.add("spell_level_up",
               {{"level", level}, {"spell0", level}, {"spell1", level}, {"spell2", level}, {"spell3", level}});
  }
}

}  // namespace zaro::pack
