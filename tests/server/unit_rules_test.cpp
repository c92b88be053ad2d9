// Heroes grow with everything that the player gives them.
#include "server/rules/unit_rules.h"

#include <gtest/gtest.h>

#include "proto/fight.pb.h"
#include "proto/units.pb.h"
#include "tables/sql_manager.h"

namespace zaro::server {
namespace {

class UnitRulesTest : public testing::Test {
 protected:
  // The tables are read once for all tests of this suite. The rules are built on them, so they are
  // deleted first.
  static void SetUpTestSuite() {
    sql = new SqlManager;
    ASSERT_TRUE(sql->openDB("res/data/split"));
    rules = new UnitRules(*sql);
  }
  static void TearDownTestSuite() {
    delete rules;
    delete sql;
  }
  static inline SqlManager* sql;
  static inline UnitRules* rules;
};

TEST_F(UnitRulesTest, EveryStepUpMakesAHeroStronger) {
  RowList heroes, qualities;
  sql->getTable("hero_info", heroes);
  for (auto& row : heroes) {
    auto hero = rules->makeHero(int(row.integer("entry")));
    int power = 0;
    // Works the hero out again and compares with the step before, so each step must add something,
    // not just the whole way.
    auto stronger = [&](const char* after) {
      rules->update(hero);
      EXPECT_GT(hero.ability(), power) << row.text("name") << " after " << after << ", quality " << hero.quality();
      power = hero.ability();
    };
    stronger("joining");
    EXPECT_EQ(hero.spells(0) != 0, true);
    // The list is used again for each hero and must not hold the rows of the one before.
    qualities.clear();
    sql->getRecords("hero_quality", "hero", row.text("entry"), qualities);
    for (auto& quality : qualities) {
      hero.set_level(hero.level() + 3);
      stronger("a level");
      // The six items are put on one at a time, and each has to count by itself.
      for (int i = 0; i < 6; ++i) {
        hero.set_items(i, int(quality.integer("item" + std::to_string(i))));
        stronger("equipment");
      }
      if (!quality.integer("next")) break;
      hero.set_quality(int(quality.integer("next")));
      // Advancing takes all six items away, so the new quality must be worth more than they were.
      for (int i = 0; i < 6; ++i) hero.set_items(i, 0);
      stronger("advancing");
    }
    hero.set_star(5);
    stronger("stars");
    EXPECT_NE(hero.spells(3), 0);
  }
}

TEST_F(UnitRulesTest, ExperienceRaisesLevelsAndStopsAtTheHighest) {
  auto grown = rules->grow(UnitRules::Grows::Player, {1, 0}, 100000, 80);
  EXPECT_GT(grown.level, 20);
  EXPECT_LT(grown.level, 80);
  // A billion points against a limit of 7: the level stops there, and the experience stays one
  // point short of the next. With the limit at 8 a single point is then enough.
  auto capped = rules->grow(UnitRules::Grows::Hero, {1, 0}, 1000000000, 7);
  EXPECT_EQ(capped.level, 7);
  EXPECT_EQ(rules->grow(UnitRules::Grows::Hero, {capped.level, capped.xp}, 1, 8).level, 8) << "one more and it rises";
}

TEST_F(UnitRulesTest, AngelsOpenAnAuraWithEachStar) {
  for (int star = 1; star <= 5; ++star) {
    auto angel = rules->makeAngel(500000, star, 10);
    int open = 0;
    // Auras that are still closed are zeros in the list, so the others are counted.
    for (int aura : angel.auras()) open += aura != 0;
    EXPECT_EQ(open, star);
    EXPECT_EQ(rules->fighter(angel).spells_size(), 8);
  }
}

}  // namespace
}  // namespace zaro::server
