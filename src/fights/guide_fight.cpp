/*
 * Builds battle options with a fixed list of random numbers, manual mode and a special rule for
 * the energy of a kill. With the chance taken out, the same inputs lead to the same battle.
 */
#include "fights/guide_fight.h"

#include "sim/battle_unit.h"

namespace zaro {

constexpr double kRandoms[] = {
    0.7215823,  0.29837742, 0.1996355,  0.32528868, 0.77689976, 0.2903963,  0.54654425, 0.88976204,
    0.66599685, 0.77919334, 0.89821255, 0.47004664, 0.22805099, 0.30194414, 0.2560161,  0.54221606,
    0.8086896,  0.17247531, 0.6550823,  0.43333352, 0.34161347, 0.9209657,  0.68439615, 0.49774626,
    0.45286807, 0.23439597, 0.23742582, 0.24602649, 0.15627562, 0.47441795, 0.7135519,  0.2663647,
    0.48157725, 0.03157643, 0.08140627, 0.25198036, 0.47783983, 0.74184316, 0.5525458,  0.39768347,
    0.17352319, 0.81513184, 0.42936927, 0.8346907,  0.79541415, 0.30100152, 0.9503231,  0.07424873,
    0.356327,   0.2965886,  0.908678,   0.23360692, 0.14403689, 0.4694443,  0.8088406,  0.29518327,
    0.5770673,  0.02234451, 0.4015525,  0.10977075, 0.7986356,  0.56928796, 0.8507679,  0.7173818};

BattleOptions guideFightOptions() {
  BattleOptions options;
  // Stored as whole ten-thousandths; the 0.5 rounds to the nearest, so 0.7215823 becomes 7216 and
  // not 7215.
  for (double value : kRandoms) options.urandom.push_back(uint32_t(value * 10000 + 0.5));
  options.mode = MODE_GLOBAL_MANUAL;
  // Only the boss gets nothing for a kill; for other killers the given energy passes unchanged.
  options.killEnergy = [](const BattleUnit& killer, double energy) {
    return killer.getValue(UnitKey::entry) == kGuideBoss ? 0 : energy;
  };
  return options;
}

}  // namespace zaro
