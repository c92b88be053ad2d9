// The first battle of every player shows its lessons in the order of the guide's steps.
#include <gtest/gtest.h>

#include "fights/fighters.h"
#include "sim/battle_engine.h"
#include "tables/sql_manager.h"

namespace zaro::server {
namespace {

// Fixed numbers make the battle run the same each time. They are scaled to whole numbers by
// rounding: 0.7215823 becomes 7216.
constexpr double kRandom[] = {
    0.7215823,  0.29837742, 0.1996355,  0.32528868, 0.77689976, 0.2903963,  0.54654425, 0.88976204,
    0.66599685, 0.77919334, 0.89821255, 0.47004664, 0.22805099, 0.30194414, 0.2560161,  0.54221606,
    0.8086896,  0.17247531, 0.6550823,  0.43333352, 0.34161347, 0.9209657,  0.68439615, 0.49774626,
    0.45286807, 0.23439597, 0.23742582, 0.24602649, 0.15627562, 0.47441795, 0.7135519,  0.2663647,
    0.48157725, 0.03157643, 0.08140627, 0.25198036, 0.47783983, 0.74184316, 0.5525458,  0.39768347,
    0.17352319, 0.81513184, 0.42936927, 0.8346907,  0.79541415, 0.30100152, 0.9503231,  0.07424873,
    0.356327,   0.2965886,  0.908678,   0.23360692, 0.14403689, 0.4694443,  0.8088406,  0.29518327,
    0.5770673,  0.02234451, 0.4015525,  0.10977075, 0.7986356,  0.56928796, 0.8507679,  0.7173818};

// Hears who first has the energy for a skill, as the player's screen would.
struct Lessons : BattleBridge {
  // This runs on through all three waves, so the order is checked over the whole battle.
  std::vector<std::string> heard;
  // The player's own units that can use their skill now, each listed once until the test takes the
  // list away.
  std::vector<const BattleUnit*> ready;
  void onEnergyChange(const BattleUnit& unit) override {
    // spells[1] is the skill that costs energy; a unit may have none there.
    auto* spell = unit.spells[1];
    if (!spell || unit.getValue(UnitKey::energy) < spell->energy) return;
    // Of the monsters one entry counts, the boss; the others teach nothing.
    if (unit.side() == SideDefender) {
      if (unit.getValue(UnitKey::entry) == 1991020) hear("boss");
    } else if (!std::count(ready.begin(), ready.end(), &unit)) {
      ready.push_back(&unit);
      hear(unit.isAngel() ? "angel" : "hero");
    }
  }
  void hear(const char* lesson) {
    // "hero" is taken twice and the other lessons once. A third hero who gets ready changes
    // nothing.
    if (std::count(heard.begin(), heard.end(), lesson) < (lesson == std::string("hero") ? 2 : 1))
      heard.push_back(lesson);
  }
};

TEST(GuideFight, TeachesInTheOrderOfItsSteps) {
  SqlManager tables;
  ASSERT_TRUE(tables.openDB("res/data/split"));
  BattlePrototype prototype(tables);
  BattleEngine engine(prototype);
  Lessons lessons;
  Ref<BattleTeam> own = new BattleTeam("player", 1);
  // The unit at place 0 is of type 4, the five others are of type 3.
  for (auto [place, entry] :
       {std::pair{1, 1991001}, {2, 1991002}, {3, 1991003}, {4, 1991005}, {5, 1991004}, {0, 5000000}})
    own->add(engine.newUnit({.type = place ? 3 : 4, .refer = entry, .position = place}, SideAttacker));
  for (int wave = 1; wave <= 3; ++wave) {
    Ref<BattleTeam> monsters = new BattleTeam("monsters", 1);
    for (auto& unit : groupFighters(tables, 10000 + wave)) monsters->add(engine.newUnit(unit, SideDefender));
    BattleOptions options;
    for (double value : kRandom) options.urandom.push_back(uint32_t(value * 10000 + 0.5));
    // The same team goes through all waves, and from the second on this option is set for it.
    options.attacker_save_hp = wave > 1;
    options.mode = MODE_GLOBAL_MANUAL;
    ASSERT_EQ(engine.fight(own, monsters, options, &lessons), "");
    engine.battle()->changeAuto(false);
    // The list is emptied before the skills are used. Using one changes energy and may report
    // units again; these go into the new list for the next round, not into the one being walked
    // through.
    while (engine.fightProgress())
      for (auto* unit : std::exchange(lessons.ready, {}))
        engine.battle()->manualSi(const_cast<BattleUnit&>(*unit), *unit->spells[1]);
    // A lost wave would end the guide early, and the later lessons could not be heard.
    ASSERT_TRUE(engine.result().attackerWin) << "wave " << wave;
  }
  EXPECT_EQ(lessons.heard, (std::vector<std::string>{"hero", "hero", "angel", "boss"}));
}

}  // namespace
}  // namespace zaro::server
