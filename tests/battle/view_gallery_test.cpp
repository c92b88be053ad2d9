// Real fights, seen from beginning to end. With ZARO_GALLERY set they leave pictures in build/gallery/, to be looked
// at.
#include "battle/view/buff_effects.h"
#include "battle/view_stage.h"

namespace zaro {

// Runs whole fights on the bare stage and saves a picture at chosen ticks. Without the environment
// variable there is no video and save does nothing, yet the fights still run and the expectations
// still hold. Most line-ups are written out by hand, while the last two tests take their buffs and
// spells from the tables, so new rows are covered by themselves.
class ViewGallery : public ViewStage {
 protected:
  ViewGallery() : ViewStage(std::getenv("ZARO_GALLERY") != nullptr) {}
};

TEST_F(ViewGallery, SixAgainstSix) {
  fight({hero(100000, 1), hero(104000, 2), hero(210000, 3), hero(207000, 4), hero(300000, 5), hero(302000, 6),
         angel(500000)},
        {hero(101000, 1), hero(105000, 2), hero(208000, 3), hero(303000, 4), hero(305000, 5), hero(209000, 6),
         angel(702000)});
  for (int tick = 1; step(); ++tick)
    if (tick % 40 == 0) save("six_" + std::to_string(tick));
}

TEST_F(ViewGallery, AStrikeStepByStep) {
  fight({hero(100000, 1)}, {hero(105000, 1)});
  for (int tick = 1; tick < 60; ++tick) {
    step();
    if (tick % 3 == 0) save("strike_" + std::to_string(tick));
  }
}

// Helpers, other forms, piglets, and skills that follow others.
TEST_F(ViewGallery, RareRules) {
  // The 5 at the end is the seed, which decides how this fight goes.
  fight({hero(312000, 4), hero(314000, 2), hero(202000, 5), hero(203000, 6), hero(313000, 1)},
        {hero(101000, 2), hero(105000, 1), hero(108000, 3), hero(309000, 4), hero(208000, 5)}, 5);
  // Adding 1000 gives all numbers four digits, so the pictures sort by time: rare_1025 comes
  // before rare_1100.
  for (int tick = 1; tick < 900 && step(); ++tick)
    if (tick % 25 == 0) save("rare_" + std::to_string(1000 + tick));
}

// Late monsters have skills of their own.
TEST_F(ViewGallery, MonstersAndTheirSkills) {
  for (int boss : {2194000, 2680000, 2690000, 2700000}) {
    fight({hero(101000, 2, 50), hero(105000, 1, 50), hero(209000, 5, 50)},
          {{.type = FIGHTER_NPC_HERO, .refer = boss, .position = 2}});
    for (int tick = 1; tick < 700 && step(); ++tick)
      if (tick % 20 == 0) save("boss_" + std::to_string(boss) + "_" + std::to_string(1000 + tick));
    // The stage is used again for the next boss, and fight only adds figures.
    endFight();
  }
}

// Every light that a buff of the tables can have, one on each figure.
TEST_F(ViewGallery, EveryBuff) {
  RowList rows;
  // One buff for each display, the one with the lowest entry.
  sql_.getSqlRecords("buff_info", "select min(entry) as entry from buff_info where displayid > 0 group by displayid",
                     rows);
  std::vector<ServerFightUnit> sides[2];
  // Heroes 101000 to 106000 stand at places 1 to 6 on both sides, twelve figures in all.
  for (int place = 1; place <= 6; ++place)
    for (auto& side : sides) side.push_back(hero(100000 + 1000 * place, place));
  fight(sides[0], sides[1]);
  for (size_t i = 0; i < rows.size(); ++i) {
    auto* info = prototype_.GetBuffInfo(rows[i].integer("entry"));
    // Starts over at the first figure when there are more buffs than figures.
    auto& role = *roles_[i % roles_.size()];
    EXPECT_TRUE(createBattleBuffEffect({.bi = info}, role)) << info->entry;
    make<BattleDataTextEffect>(std::to_string(info->displayid))->show(role);
  }
  for (int i = 0; i < 10; ++i) frame();
  save("buffs");
}

// One caster shows each of the ways in which spells move.
TEST_F(ViewGallery, EveryKindOfSpell) {
  RowList effects;
  sql_.getSqlRecords("spell_initiative_effect",
                     "select animation_type, min(spell) as spell from spell_initiative_effect where animation_type > 0 "
                     "group by animation_type",
                     effects);
  // Guards against a query that finds next to nothing, with which the loop below would prove
  // little.
  ASSERT_GT(effects.size(), 20u);
  for (auto& row : effects) {
    int spell = int(row.integer("spell"));
    auto* info = prototype_.GetSpellInfo(spell);
    auto caster = hero(210000, 5);
    // An initiative spell belongs in the first slot, any other in the second.
    caster.spells = info->Type == SPELL_TYPE_INITIATIVE ? std::vector{spell, 0, 0, 0} : std::vector{0, spell, 0, 0};
    caster.energy = 1000;
    std::vector<ServerFightUnit> defenders;
    for (int place = 1; place <= 6; ++place) {
      defenders.push_back(hero(100000 + 1000 * place, place));
      // The loop below knows a cast by its spell alone, not by its side, so defenders go without
      // spells.
      defenders.back().spells = {};
    }
    fight({caster}, defenders);
    size_t shots = 0;
    for (int tick = 0; tick < 600 && shots < 3; ++tick) {
      ASSERT_TRUE(step());
      for (auto& cast : sim_.battle()->pending) {
        // Shares of the cast's way at which a picture is due. With a way of 20 they fall at
        // progress 4, 11 and 18.
        constexpr double kParts[] = {0.2, 0.55, 0.9};
        // Several casts may be pending in one tick, so the count is checked here too, before it is
        // used as an index into kParts.
        if (cast->si->entry != spell || cast->state() != UnitStateCast || shots == 3) continue;
        if (cast->getValue(CastKey::progress) >= kParts[shots] * cast->curJurney)
          save("type_" + row.text("animation_type") + "_" + std::to_string(++shots));
      }
    }
    // Holds without video as well, because shots is raised while the name is put together, before
    // save decides to do nothing.
    EXPECT_EQ(shots, 3u) << "animation " << row.text("animation_type") << " of spell " << spell;
    endFight();
  }
}

}  // namespace zaro
