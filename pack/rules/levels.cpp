// Levels: what each asks and allows.
#include <cmath>

#include "pack/rules/rules.h"

namespace zaro::pack {

// Experience that a player has gathered when reaching a level: some 4,000 a day come from energy.
static double gathered(int level) { return 4000 * std::pow((level - 1) / 9.0, 2.2); }

void makeLevels(const World&, TableRows& tables) {
  for (int level = 1; level <= kTopLevel; ++level) {
    int64_t need = int64_t(std::ceil((gathered(level + 1) - gathered(level)) / 5)) * 5 + 10;
    tables.add("xp_for_level", {{"lvl", level},
                                {"player_xp_for_next_level", need},
                                {"hero_xp_for_next_level", need + level},
                                {"angel_xp_for_next_level", need + level},
                                {"hero_max_level", level},
                                {"growth", levelGrowth(level)}});
    tables.add("spell_level_up", {{"level", level}, {"spell0", level}, {"spell1", level}, {"spell2", level}, {"spell3", level}});
  }
}

}  // namespace zaro::pack
