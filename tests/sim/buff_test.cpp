// What buffs do to those who carry them, worked out by hand.
#include <gtest/gtest.h>

#include "sim/sim_world.h"

namespace zaro {

using K = UnitKey;
using Info = BattleBuffInfo;
constexpr int kNoEffect = 9;  // a type of buff that does nothing

// Two heroes of 1000 hp and 100 energy face each other; each has an ally at place 2.
class BuffTest : public ::testing::Test {
 protected:
  // Begins a new fight and points own and other at its heroes, so it can be called again within a
  // test; pointers taken before that belong to the old fight. Every draw gives the same number,
  // and a chance succeeds when the number is below it in ten-thousandths. So 9999 lets a chance of
  // a half fail, 0 lets it succeed, and 5000 just misses it. Rows added to the world stay for all
  // the fights.
  void start(uint32_t number = 9999) {
    auto unit = [](int place) { return fighter({.place = place, .hp = 1000, .power = 100, .level = 10}); };
    battle = &fight(world.engine(), {unit(1), unit(2)}, {unit(1), unit(2)}, {.urandom = always(number)});
    own = battle->team(SideAttacker).at(1);
    other = battle->team(SideDefender).at(1);
  }
  // Without a giver the unit gives the buff to itself, which counts as coming from its own side.
  void add(BattleUnit* unit, int entry, BattleUnit* giver = nullptr) {
    unit->AddBuff(*world.prototype().GetBuffInfo(entry), giver ? *giver : *unit, nullptr);
  }
  // Damage or healing from the other side's buff.
  double change(BattleUnit* unit, double amount) {
    // A made-up buff stands in as the source, so the amount comes through without the factors of a
    // strike. It lives only for this call. What comes back is the change that was really made:
    // -5000 on a hero with 1000 hp gives -1000.
    BattleBuffInfo info{.Type = 99};
    BattleBuff blow{.bi = &info, .provider = other};
    return world.engine().update(*unit, UNIT_ATTR_HP, amount, nullptr, nullptr, &blow);
  }
  SimWorld world;
  Battle* battle = nullptr;
  BattleUnit *own = nullptr, *other = nullptr;
};

TEST_F(BuffTest, OneFamilyReplacesOrStacks) {
  world.buff(1, kNoEffect, {{"node", 7}, {"max_stack", 3}, {"per_stack", 2}});
  world.buff(2, kNoEffect, {{"node", 7}, {"level", 2}});
  world.buff(3, kNoEffect, {{"node", 7}, {"level", 1}});
  struct {
    std::vector<int> added;
    size_t count;
    // The first buff counts as one, and each further one adds per_stack up to max_stack: 1, 1 + 2
    // = 3, then still 3. A higher level of the family clears the whole stack, a lower one is
    // turned away, and a buff without a stack is there once however often it is given.
    int entry;
  } cases[] = {{{1}, 1, 1}, {{1, 1}, 3, 1}, {{1, 1, 1}, 3, 1}, {{1, 1, 2}, 1, 2}, {{2, 1}, 1, 2}, {{3, 3}, 1, 3}};
  for (auto& it : cases) {
    start();
    for (int entry : it.added) add(own, entry);
    ASSERT_EQ(own->buffs.size(), it.count);
    EXPECT_EQ(own->buffs[0]->bi->entry, it.entry);
  }
}

TEST_F(BuffTest, ControlIsBlockedMissedAndCleared) {
  world.buff(1, Info::EFF_XUANYUN, {{"debuff", 1}, {"control", 1}});
  world.buff(2, Info::EFF_MIANYI, {{"args0", 2}});
  world.buff(3, Info::EFF_MIANYI, {});
  world.buff(4, Info::EFF_SHUXING, {{"args0", RULE_RESISTS_CONTROL}, {"args1", 0.5}});
  world.buff(5, Info::EFF_XUANYUN, {{"debuff", 1}, {"control", 1}, {"hit_correct", 1}, {"can_cleanup", 1}});
  start();
  // This immunity is good for two attempts, and each control that it blocks uses up one. The third
  // attempt below therefore gets through.
  add(own, 2);
  add(own, 1);
  EXPECT_FALSE(own->IsControlled(nullptr));
  add(own, 1);
  EXPECT_TRUE(own->buffs.empty());  // the immunity is used up
  add(own, 1);
  EXPECT_TRUE(own->IsControlled(nullptr));
  add(own, 3);
  EXPECT_FALSE(own->IsControlled(nullptr));  // a new one clears what is there

  // A draw of 0 lets the resistance of 0.5 succeed.
  start(0);
  add(own, 4);
  add(own, 1);
  EXPECT_FALSE(own->isWeak());
  // Ten levels below its target: half a chance. From the same side it needs no luck.
  start(5000);
  own->setValue(K::level, 20);
  add(own, 5, other);
  EXPECT_FALSE(own->isWeak());
  EXPECT_EQ(battle->algorithm.curRandom(), 1);
  add(own, 5);
  EXPECT_TRUE(own->isWeak());
  // The buff that came from the hero's own side drew no number, so the second draw counted below
  // belongs to this call.
  own->ClearBuffs(3, 2);
  EXPECT_TRUE(own->buffs.empty());
  EXPECT_EQ(battle->algorithm.curRandom(), 2);  // drawn although all are gone
}

TEST_F(BuffTest, MaximumHpTakesHpAlong) {
  world.buff(1, Info::EFF_SHUXING, {{"args0", UNIT_ATTR_MAX_HP}, {"args1", 0.1}});
  world.buff(2, Info::EFF_HEALED_BY, {{"args0", 0.5}});
  struct {
    double before;
    bool halved;
    // A tenth more maximum is 100, and hp rise with it from 600 to 700. When the buff goes they
    // lose the same again, but never fall below 1: 700 - 650 = 50 can't pay 100. The gain counts
    // as healing, so if that is halved only 50 come, and only 50 are taken back.
    double added, lostThen, after;
  } cases[] = {{600, false, 700, 0, 600}, {600, false, 700, 650, 1}, {600, true, 650, 0, 600}};
  for (auto& it : cases) {
    start();
    own->setValue(K::hp, it.before);
    if (it.halved) add(own, 2);
    add(own, 1);
    EXPECT_EQ(own->getValue(K::hp), it.added);
    EXPECT_EQ(own->getValue(K::hp_limit), 1100);
    own->addValue(K::hp, -it.lostThen);
    own->RemoveBuffByClass(1);
    EXPECT_EQ(own->getValue(K::hp), it.after);
    EXPECT_EQ(own->getValue(K::hp_limit), 1000);
  }
}

TEST_F(BuffTest, TheFirstReplacementHoldsAndTakesAllAlong) {
  world.buff(1, Info::EFF_CHANGE_SPELL, {{"args0", 100}, {"args1", 20}, {"args5", 313}});
  world.buff(2, Info::EFF_CHANGE_SPELL, {{"args0", 100}, {"args1", 20}, {"args5", 999}});
  world.buff(3, Info::EFF_CHANGE_SPELL, {{"args0", 100}, {"args1", 100}, {"args2", 0.5}, {"args3", 2}});
  start();
  // A reference to the row of the strike itself. The row isn't changed by the buffs: getSieField
  // works out what holds for this one hero.
  auto& strike = own->getNormalAttackSkill()->effects[0];
  for (int entry : {1, 2, 3}) add(own, entry);
  // Buffs 1 and 2 both replace the target, and the one that came first holds. Buff 3 changes the
  // first argument of the same effect by a share and a flat amount.
  EXPECT_EQ(own->getSieField(strike, SIE_TARGET), 313);
  EXPECT_EQ(own->getSieField(strike, SIE_ARGS, 0), 1 * 1.5 + 2);
  // Removing one replacement puts the effect back to its row, although buffs 1 and 3 are still
  // carried: the target is 105 again and the argument 1.
  own->RemoveBuffByClass(2);
  EXPECT_EQ(own->getSieField(strike, SIE_TARGET), 105);
  EXPECT_EQ(own->getSieField(strike, SIE_ARGS, 0), 1);
  // A change is undone by applying its opposite. Since the argument was already back at 1, it ends
  // at 1 * (1 - 0.5) - 2 = -1.5.
  own->RemoveBuffByClass(3);
  EXPECT_EQ(own->getSieField(strike, SIE_ARGS, 0), 1 * 0.5 - 2);
}

TEST_F(BuffTest, DamageAndHealingAreChanged) {
  struct {
    const char* name;
    int type;
    SimWorld::Columns args;
    // What is sent and what arrives. A fifth and 5 less turn 100 into 100 * 0.8 - 5 = 75. A blow
    // is large from a tenth of the maximum, so 300 is halved and 90 isn't. The shield of 120 takes
    // in all of the first 100 and 20 of the second, which leaves 80, and is then gone.
    std::vector<double> blows, changes;
  } cases[] = {
      {"none", kNoEffect, {}, {-100, 50}, {-100, 50}},
      {"invincible twice", Info::EFF_WUDI, {{"args0", 2}}, {-100, -100, -100}, {0, 0, -100}},
      {"immune to power", Info::EFF_IMMUNE, {{"args0", DAMAGE_TYPE_POWER}}, {-100}, {0}},
      {"immune to magic", Info::EFF_IMMUNE, {{"args0", DAMAGE_TYPE_MAGIC}}, {-100}, {-100}},
      {"sheep", Info::EFF_BIANYANG, {}, {-100}, {0}},
      {"takes a fifth less",
       Info::EFF_SHUXING,
       {{"args0", RULE_LESS_DAMAGE}, {"args1", 0.2}, {"args2", 5}},
       {-100},
       {-75}},
      {"takes more the weaker",
       Info::EFF_SHUXING,
       {{"args0", RULE_MORE_WHEN_HURT}, {"args3", 1}},
       {-500, -100},
       {-500, -150}},
      {"large hits halved",
       Info::EFF_SHUXING,
       {{"args0", RULE_SOFTENS_HEAVY_BLOWS}, {"args1", 0.5}, {"args3", 0.1}},
       {-300, -90},
       {-150, -90}},
      {"shield", Info::EFF_HUDUN, {{"args1", 120}}, {-100, -100, -100}, {0, -80, -100}},
      {"shield that turns damage", Info::EFF_HUDUN, {{"args1", 100}, {"args2", 0.5}}, {-150, -50}, {0, -50}},
      {"heals doubled", Info::EFF_HEALED_BY, {{"args0", 2}}, {-500, 100}, {-500, 200}},
      {"heals by rule", Info::EFF_SHUXING, {{"args0", RULE_HEALING_TAKEN}, {"args1", -0.5}}, {-500, 100}, {-500, 50}},
      {"weak below half",
       Info::EFF_WEAK_UNDER,
       {{"args0", UNIT_ATTR_HP}, {"args1", 0.5}, {"args3", 0.5}},
       {-600, -100},
       {-600, -150}},
  };
  int entry = 0;
  for (auto& it : cases) world.buff(++entry, it.type, it.args);
  entry = 0;
  for (auto& it : cases) {
    SCOPED_TRACE(it.name);
    start();
    add(own, ++entry);
    std::vector<double> changes;
    // All blows fall on the same hero, so the hp lost to one count for the next. At half its hp
    // the hero that takes more the weaker it is gets 100 * 1.5 = 150. The cases of healing begin
    // with a loss to make room for it.
    for (double blow : it.blows) changes.push_back(change(own, blow));
    EXPECT_EQ(changes, it.changes);
  }
}

TEST_F(BuffTest, ActAtTheEndOfTurnsAndRunOut) {
  struct {
    const char* name;
    int type;
    SimWorld::Columns args;
    // The damage acts in turns 1 and 3 and grows by 10 each time: 500 - 100 = 400, then 400 - 110
    // = 290, and after three turns it is over. The healing is half of an attack of 100, once.
    // Energy comes for two turns, and without a period not at all.
    std::vector<double> hp, energy;  // after each turn
  } cases[] = {
      {"every second turn, growing",
       Info::EFF_DAMAGE,
       {{"duration", 3}, {"args1", 100}, {"args4", 10}, {"args5", 2}},
       {400, 400, 290, 290},
       {0, 0, 0, 0}},
      {"heals by its giver's attack", Info::EFF_HEAL, {{"duration", 1}, {"args2", 0.5}}, {550, 550}, {0, 0}},
      {"energy", Info::EFF_NUQI, {{"duration", 2}, {"args0", 30}, {"args1", 1}}, {500, 500, 500}, {30, 60, 60}},
      {"energy without a period", Info::EFF_NUQI, {{"args0", 30}}, {500}, {0}},
  };
  int entry = 0;
  for (auto& it : cases) world.buff(++entry, it.type, it.args);
  entry = 0;
  for (auto& it : cases) {
    SCOPED_TRACE(it.name);
    start();
    own->setValue(K::hp, 500);
    // The hero is its own giver, so the healing is reckoned from its own attack of 100.
    add(own, ++entry, own);
    std::vector<double> hp, energy;
    for (size_t turn = 0; turn < it.hp.size(); ++turn) {
      own->onafterround();
      hp.push_back(own->getValue(K::hp));
      energy.push_back(own->getValue(K::energy));
    }
    EXPECT_EQ(hp, it.hp);
    EXPECT_EQ(energy, it.energy);
  }
}

TEST_F(BuffTest, DeathIsPutOffOrTakesNeighboursAlong) {
  world.buff(1, Info::EFF_FUHUO, {{"args0", 1}, {"args1", 2}, {"args2", 0.3}, {"args4", 40}});
  world.buff(2, Info::EFF_EXPLODE, {{"args0", 0.5}, {"args1", 10}});
  world.buff(3, kNoEffect, {{"live_by_giver", 1}});
  start();
  add(own, 1);
  add(own, 2);
  add(other, 3, own);
  // Only the hp that were there are taken, but the hero counts as dead from now on.
  EXPECT_EQ(change(own, -5000), -1000);
  EXPECT_TRUE(own->died(false));
  // With true the death is settled, and here the revival steps in: the hero leaves the count of
  // the attackers and waits in ICU for two rounds. The buff that lives by its giver goes from the
  // other hero at the same moment.
  EXPECT_FALSE(own->died(true));
  EXPECT_EQ(battle->attackers, 1);
  EXPECT_EQ(battle->ICU.size(), 1u);
  EXPECT_TRUE(other->buffs.empty());
  EXPECT_EQ(own->buffs.size(), 1u);  // what no spell of the fight gave stays
  battle->onafterround();
  EXPECT_TRUE(own->died(false));
  battle->onafterround();
  // Back after the second round with 0.3 of 1000 hp and the 40 energy that the buff names, and
  // counted among the attackers again.
  EXPECT_EQ(own->getValue(K::hp), 300);
  EXPECT_EQ(own->getValue(K::energy), 40);
  EXPECT_EQ(battle->attackers, 2);

  change(own, -5000);
  // The revival is used up, so this death is final. The explosion takes half of the fallen hero's
  // maximum and 10 more, 510, from the ally, and the team lets go of the unit, so nothing after
  // this reads own.
  EXPECT_TRUE(own->died(true));
  EXPECT_EQ(battle->team(SideAttacker).at(2)->getValue(K::hp), 1000 - 510);
  EXPECT_EQ(battle->team(SideAttacker).at(1), nullptr);
}

// Two broken shields that strike back at each other must not do so for ever.
TEST_F(BuffTest, BrokenShieldsStrikeBackOnce) {
  world.buff(1, Info::EFF_HUDUN, {{"args1", 10}});
  world.buff(2, Info::EFF_SHUXING, {{"args0", RULE_SHIELD_STRIKES_BACK}, {"args2", 20}});
  start();
  for (auto* unit : {own, other})
    for (int entry : {1, 2}) add(unit, entry);
  // The blow of 10 breaks the first shield, which strikes back with 20. The other shield takes in
  // 10 of that and breaks, 10 go through, and its own 20 come back to a hero without a shield.
  // There it ends, as no shield is left to break.
  change(own, -10);
  EXPECT_EQ(own->getValue(K::hp), 1000 - 20);
  EXPECT_EQ(other->getValue(K::hp), 1000 - 10);
}

TEST_F(BuffTest, GivenToOthersRoundByRound) {
  world.buff(1, BUFF_TYPE_DELEGATE, {{"duration", 6}, {"args0", 2}, {"args1", 3}, {"args2", 2999}, {"args3", 2}});
  // Stacks one by one, so that the size of the ally's list tells how often the buff was handed
  // over.
  world.buff(2, kNoEffect, {{"max_stack", 9}, {"per_stack", 1}});
  start();
  add(own, 1);
  std::vector<size_t> counts;
  for (int round = 2; round <= 9; ++round) {
    // The round is set by hand and only the start of a round is run, so no strikes get in the way.
    // The ally gets the buff in rounds 2 and 5, three apart; in round 8 nothing more comes.
    battle->rounds.round = round;
    battle->onbeforeround();
    counts.push_back(battle->team(SideAttacker).at(2)->buffs.size());
  }
  EXPECT_EQ(counts, (std::vector<size_t>{1, 1, 1, 2, 2, 2, 2, 2}));
}

}  // namespace zaro
