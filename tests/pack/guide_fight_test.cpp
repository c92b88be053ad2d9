// The first battle of every player shows its lessons in the order of the guide's steps.
#include "fights/guide_fight.h"

#include <gtest/gtest.h>

#include "fights/fighters.h"
#include "sim/battle_engine.h"
#include "tables/sql_manager.h"

namespace zaro::pack {
namespace {

// Hears who first has the energy for a skill, as the player's screen would.
struct Lessons : BattleBridge {
  std::vector<std::string> heard;
  std::vector<const BattleUnit*> ready;
  void onEnergyChange(const BattleUnit& unit) override {
    // A unit without a spell in this slot, or with less energy than that spell costs, teaches
    // nothing yet.
    auto* spell = unit.spells[1];
    if (!spell || unit.getValue(UnitKey::energy) < spell->energy) return;
    if (unit.side() == SideDefender) {
      // Of the other side only the boss counts. Its units never get into ready, so the loop below
      // casts for the player's side alone.
      if (unit.getValue(UnitKey::entry) == kGuideBoss) hear("boss");
    } else if (!std::count(ready.begin(), ready.end(), &unit)) {
      // A unit stands here once until the loop takes the list away, however often its energy
      // changes meanwhile.
      ready.push_back(&unit);
      hear(unit.isAngel() ? "angel" : "hero");
    }
  }
  void hear(const char* lesson) {
    // Two heroes are noted, but one angel and one boss, so a third hero with enough energy adds
    // nothing. The std::string makes this compare letters and not two addresses.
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
  // One team goes through all three waves, while each wave gets monsters of its own.
  Ref<BattleTeam> own = new BattleTeam("player", 1);
  for (auto [place, entry] :
       {std::pair{1, 1991001}, {2, 1991002}, {3, 1991003}, {4, 1991005}, {5, 1991004}, {0, 5000000}})
    own->add(engine.newUnit({.type = place ? 3 : 4, .refer = entry, .position = place}, SideAttacker));
  for (int wave = 1; wave <= 3; ++wave) {
    Ref<BattleTeam> monsters = new BattleTeam("monsters", 1);
    for (auto& unit : groupFighters(tables, 10000 + wave)) monsters->add(engine.newUnit(unit, SideDefender));
    BattleOptions options = guideFightOptions();
    // Off for the first wave, on for the second and third, where the same fighters go on.
    options.attacker_save_hp = wave > 1;
    ASSERT_EQ(engine.fight(own, monsters, options, &lessons), "");
    // From here on the loop below casts the skills, through manualSi.
    engine.battle()->changeAuto(false);
    while (engine.fightProgress()) {
      // The exchange empties ready before the first cast. Whoever gains energy through a cast goes
      // into the new list, and the one being walked through stays as it is.
      for (auto* unit : std::exchange(lessons.ready, {}))
        engine.battle()->manualSi(const_cast<BattleUnit&>(*unit), *unit->spells[1]);
    }
    // A lost wave ends the test here, for the next one needs the team that won.
    ASSERT_TRUE(engine.result().attackerWin) << "wave " << wave;
  }
  EXPECT_EQ(lessons.heard, (std::vector<std::string>{"hero", "hero", "angel", "boss"}));
}

}  // namespace
}  // namespace zaro::pack
