// Levels: what each asks and allows.
#include <algorithm>
#include <cmath>

#include "pack/rules/rules.h"

namespace zaro::pack {

// Experience that a player has gathered when reaching a level: some 6,000 a day come from energy and tasks. Levels
// that open most of the game take some days more than the later ones' growth says.
static double gathered(int level) {
  double more = level - 1, opening = std::max(0, level - 6);
  return 53 * std::pow(more, 1.2) + 1.17 * std::pow(more, 3) + 20000 * (1 - std::exp(-opening / 10));
}

// The first five levels come quickly: who has won a chapter once can go on with the next. The sixth takes a few fights
// more, and each one then a few more, until all take their time.
static int64_t neededAt(int level) {
  if (level >= 6 && level <= 20) return std::min(600 + 400 * (level - 6), 1950);
  return int64_t(std::ceil((gathered(level + 1) - gathered(level)) / 5)) * 5;
}

void makeLevels(const World&, TableRows& tables) {
  for (int level = 1; level <= kTopLevel; ++level) {
    int64_t need = neededAt(level), ofUnits = level < kTopLevel ? need + level : 0;  // who is at the top learns no more
    tables.add("xp_for_level", {{"lvl", level},
                                {"player_xp_for_next_level", need},
                                {"hero_xp_for_next_level", ofUnits},
                                {"angel_xp_for_next_level", ofUnits},
                                {"hero_max_level", level},
                                {"growth", levelGrowth(level)}});
    tables.add("spell_level_up",
               {{"level", level}, {"spell0", level}, {"spell1", level}, {"spell2", level}, {"spell3", level}});
  }
}

}  // namespace zaro::pack
