// What each kind of spell effect does, worked out by hand.
#include <gtest/gtest.h>

#include "sim/sim_world.h"

namespace zaro {

using K = UnitKey;

// Lets a cast run to its end, with nothing else happening.
static void play(Battle& battle, const Ref<BattleCasting>& cast) {
  // The caller's reference keeps the cast alive after the battle has dropped it, so its guid can
  // still be asked for. The limit of 1000 ticks turns a cast that never ends into a failed test
  // instead of a hanging one.
  for (int tick = 0; tick < 1000 && battle.getCast(cast->guid); ++tick) cast->Update();
  EXPECT_FALSE(battle.getCast(cast->guid));
}

struct EffectCase {
  // The name is shown with a failure. Changes left out are 0, so a case that lists none, such as
  // the unknown buff, expects that nothing happens at all.
  const char* name;
  SimWorld::Columns effect;
  double targetHp = 0, casterHp = 0, targetEnergy = 0, casterEnergy = 0;  // changes
};

// The caster attacks with 300 and stands at 6000 of 10000 hp, the target defends with 100 and stands there too, both
// with 50 of 100 energy: 300 - 100 = 200, x 1.5 + 100 = 400 by spell.
TEST(SpellEffectTest, ChangesHpAndEnergyByItsFormula) {
  // More of the sums. Energy: 10000 hp x 0.5 x 0.1 = 500 on top. Hp: 50 x 0.6 = 30. Cap: 300 x 1.2
  // = 360. Without defence: 300 x 1.5 + 100 = 550. Heal: 550, and 100 x the 0.4 that is missing.
  // Drain: half of 400, a hundredth of 10000, and 7. Growing: the second hit is 400 x 1.1 + 5 =
  // 445. Share of hp: 6000 x 0.1 = 600. Vampire: a tenth of 400 and of 445, the latter rounded up
  // to 45.
  const EffectCase cases[] = {
      {"hit", {{"arg0", 1}}, -400},
      {"three hits", {{"arg0", 3}}, -1200},
      {"more for energy", {{"arg1", 0.1}}, -400 - 10000 * 0.5 * 0.1},
      {"more for hp", {{"arg2", 50}}, -430},
      {"capped at attack x 1.2", {{"damage_limit", 1.2}}, -360},
      {"no defence", {{"options", "no_defence"}}, -550},
      {"heal", {{"effect_type", EFFECT_HEAL}, {"arg2", 100}}, 550 + 40},
      {"drain", {{"effect_type", EFFECT_DRAIN}, {"arg0", 0.5}, {"arg1", 0.01}, {"arg2", 7}}, -400, 200 + 100 + 7},
      {"take energy", {{"effect_type", EFFECT_ENERGY}, {"arg0", -30}}, 0, 0, -30},
      {"spread energy",
       {{"effect_type", EFFECT_SHARED_ENERGY}, {"arg0", 20}, {"arg1", 2104}, {"arg2", 0.5}},
       0,
       0,
       20,
       10},
      {"by power",
       {{"effect_type", EFFECT_DAMAGE_BY_ATTRIBUTE}, {"arg0", 2}, {"arg1", 0.1}, {"arg2", 0.5}},
       -(400 * 1.3 + 200 * 0.5)},
      {"growing", {{"effect_type", EFFECT_VOLLEY}, {"arg0", 2}, {"arg1", 0.1}, {"arg2", 5}}, -400 - 445},
      {"by own hp", {{"effect_type", EFFECT_DAMAGE_BY_OWN_HP}, {"arg0", 4}, {"arg1", 9}, {"arg2", 0.5}}, -600},
      {"by its hp", {{"effect_type", EFFECT_DAMAGE_BY_TARGET_HP}, {"arg0", 2}, {"arg1", 0.25}, {"arg2", 9}}, -500},
      {"share of hp",
       {{"effect_type", EFFECT_BARRAGE}, {"arg0", 1}, {"arg1", 1}, {"arg2", 0.1}, {"arg3", 0.2}},
       -400 - 600},
      {"vampire",
       {{"effect_type", EFFECT_CHAIN},
        {"arg0", 2},
        {"arg1", 0.1},
        {"arg2", 5},
        {"arg3", 0.1},
        {"arg4", 10},
        {"arg5", 0.5},
        {"arg6", 0.5}},
       -845,
       40 + 45,
       -25,
       5 + 8},
      {"first of three", {{"effect_type", EFFECT_ONE_OF_THREE}, {"arg0", 1}, {"arg1", 1}, {"arg2", 250}}, -250},
      {"second of three",
       {{"effect_type", EFFECT_ONE_OF_THREE}, {"arg0", 0}, {"arg3", 1}, {"arg4", 1}, {"arg5", 15}},
       0,
       0,
       -15},
      {"third of three", {{"effect_type", EFFECT_ONE_OF_THREE}, {"arg0", 0}, {"arg11", 1}, {"arg12", 50}}, -1000},
      {"buff", {{"effect_type", EFFECT_BUFF}, {"arg12", 50}}, -1000},
      {"unknown buff", {{"effect_type", EFFECT_BUFF}, {"arg12", 51}}},
      {"unknown type", {{"effect_type", 77}}},
  };
  SimWorld world;
  int entry = 200;
  for (auto& it : cases) {
    SimWorld::Columns effect = {{"spell_damage_add_scale", 1.5}, {"spell_damage_add_value", 100}};
    // The case's own columns go behind the two that all cases share.
    effect.insert(effect.end(), it.effect.begin(), it.effect.end());
    world.spell(++entry, SPELL_TYPE_INITIATIVE, SPELL_TRIGGER_INITIATIVE, {}, effect);
  }
  // Takes a tenth of the full 10000 hp, hence the -1000 of the cases that end in buff 50. No buff
  // 51 is made, which the unknown buff relies on.
  world.buff(50, BattleBuffInfo::EFF_HP_ONCE, {{"args0", -0.1}});
  // Both loops number the spells by counting up from 200, so they must go through the cases in the
  // same order.
  entry = 200;
  for (auto& it : cases) {
    SCOPED_TRACE(it.name);
    // A fresh battle for each case, so that no hp or energy is carried over. With each draw at 0
    // the outcome is fixed, and a chance of 0 still fails.
    Battle& battle = fight(world.engine(), {fighter({.hp = 10000, .power = 300, .spells = {++entry}})},
                           {fighter({.hp = 10000, .power = 100, .defence = 100})}, {.urandom = always(0)});
    BattleUnit &caster = *battle.team(SideAttacker).at(1), &target = *battle.team(SideDefender).at(1);
    for (auto* unit : {&caster, &target}) {
      // Set only now, since the hp given to the fighter is also its maximum, and the shares of hp
      // need 6000 of 10000.
      unit->setValue(K::hp, 6000);
      unit->setValue(K::energy, 50);
    }
    play(battle, world.engine().Action(*caster.spells[1], caster, nullptr));
    EXPECT_EQ(target.getValue(K::hp), 6000 + it.targetHp);
    EXPECT_EQ(caster.getValue(K::hp), 6000 + it.casterHp);
    EXPECT_EQ(target.getValue(K::energy), 50 + it.targetEnergy);
    EXPECT_EQ(caster.getValue(K::energy), 50 + it.casterEnergy);
  }
}

TEST(SpellEffectTest, RollsForCriticalHitsBlocksAndTheLastFactor) {
  SimWorld world;
  world.spell(201, SPELL_TYPE_INITIATIVE, SPELL_TRIGGER_INITIATIVE, {}, {{"spell_damage_add_value", 300}});
  world.row("angel_info", {{"entry", 9}, {"attack_type", 1}});
  struct {
    double crit, block;
    // The same number answers each draw of a case. 9999 lets only a certainty happen, 0 lets
    // anything happen that has a chance at all.
    uint32_t number;
    int draws;
    double damage;
  } cases[] = {
      // Aim, hit, critical, block, factor. Twice 0.8 is the most a block can have.
      {0, 0, 9999, 5, 200 + 300},
      {1, 0, 9999, 5, 500 * 1.5},
      {1, 5, 0, 5, 500 * 1.5 * 0.5},
      {0, 5, 9999, 5, 500},
  };
  for (auto& it : cases) {
    Battle& battle =
        fight(world.engine(),
              {fighter({.power = 200, .spells = {201}, .more = [&](auto& unit) { unit.crit_rate = it.crit; }})},
              {fighter({.hp = 10000, .more = [&](auto& unit) { unit.block_rate = it.block; }})},
              {.urandom = always(it.number)});
    BattleUnit& caster = *battle.team(SideAttacker).at(1);
    play(battle, world.engine().Action(*caster.spells[1], caster, nullptr));
    EXPECT_EQ(battle.team(SideDefender).at(1)->getValue(K::hp), 10000 - it.damage);
    // Five draws even where a critical hit or a block is impossible. A draw saved here would shift
    // all that follow in a fight.
    EXPECT_EQ(battle.algorithm.curRandom(), it.draws);
  }
  // An angel has no attack of its own, never misses and is never critical: 1 + 300, less a defence of 100.
  Battle& battle = fight(world.engine(), {fighter({}), angel(9, {201})}, {fighter({.hp = 1000, .defence = 100})});
  BattleUnit& caster = *battle.team(SideAttacker).at(0);
  play(battle, world.engine().Action(*caster.spells[1], caster, nullptr));
  EXPECT_EQ(battle.team(SideDefender).at(1)->getValue(K::hp), 1000 - 201);
  EXPECT_EQ(battle.algorithm.curRandom(), 2);  // aim and block
}

// A hit's place in time: flight from the caster's home, then the ticks of its repetition.
TEST(CastingTest, HitsLandWhenTheirFlightAndRepetitionSay) {
  struct {
    const char* name;
    SimWorld::Columns effect;
    // One entry for each hit: its journey in ticks, and the part of it that comes from repetition
    // alone.
    std::vector<int> delays, hidden;
  } cases[] = {
      {"by delay", {{"delay", 7}}, {7, 7}, {0, 0}},
      {"by speed", {{"speed", 2000}}, {2, 2}, {0, 0}},  // 3000 apart: 1.5 ticks
      {"repeated", {{"delay", 3}, {"arg0", 3}, {"arg3", 5}, {"arg4", 10}}, {3, 3, 8, 8, 13, 13}, {0, 0, 5, 5, 10, 10}},
      {"too often", {{"arg0", 14}}, std::vector<int>(24), std::vector<int>(24)},
      {"at random",
       {{"effect_type", EFFECT_BARRAGE}, {"arg0", 2}, {"arg1", 4}, {"arg4", 6}},
       {0, 0, 6, 6},
       {0, 0, 6, 6}},
      {"grid", {{"effect_type", EFFECT_CHAIN}, {"arg0", 2}, {"arg8", 3}, {"arg9", 1.5}}, {0, 1, 3, 4}, {0, 1, 3, 4}},
  };
  SimWorld world;
  int entry = 200;
  for (auto& it : cases) {
    // Both defenders are hit, so the lists above come in pairs. Fourteen repetitions would make 28
    // hits, but the list stops at 24. In the grid a repetition adds 3 ticks and a target 1.5, cut
    // to whole ticks: 0, 1.5, 3, 4.5 become 0, 1, 3, 4.
    SimWorld::Columns effect = {{"target", 999}};
    effect.insert(effect.end(), it.effect.begin(), it.effect.end());
    world.spell(++entry, SPELL_TYPE_INITIATIVE, SPELL_TRIGGER_INITIATIVE, {}, effect);
  }
  entry = 200;
  for (auto& it : cases) {
    SCOPED_TRACE(it.name);
    Battle& battle =
        fight(world.engine(), {fighter({.spells = {++entry}})},
              {fighter({.place = 1, .hp = 1e6}), fighter({.place = 2, .hp = 1e6})}, {.urandom = always(0)});
    BattleUnit& caster = *battle.team(SideAttacker).at(1);
    auto cast = world.engine().Action(*caster.spells[1], caster, nullptr);
    std::vector<int> delays, hidden;
    // These spells have no run and no wind-up, so the first tick already releases them and fills
    // the list of hits.
    cast->Update();
    for (auto& hit : cast->hits()) {
      delays.push_back(hit.journey);
      hidden.push_back(hit.hide);
    }
    EXPECT_EQ(delays, it.delays);
    EXPECT_EQ(hidden, it.hidden);
  }
}

// The states in which a cast ends each of its ticks: sprint 1, wind-up 2, cast 3, rest 4, walk home 5, idle 0.
static std::string states(Battle& battle, BattleCasting& cast, int interruptAt = -1, int kind = 0) {
  // The state before the first tick comes first, so the character at index n is the state after
  // tick n. An interruption strikes before that tick's update and shows at its own index.
  std::string text = std::to_string(cast.state());
  for (int tick = 1; tick < 60 && battle.getCast(cast.guid); ++tick) {
    if (tick == interruptAt) cast.Interrupt(kind);
    cast.Update();
    text += std::to_string(cast.state());
  }
  return text;
}

TEST(CastingTest, RunsWindsUpReleasesRestsAndWalksHome) {
  SimWorld world;
  // 1500 at 500 a tick there and back, 2 ticks of wind-up, a hit after 3, rest until 5 after the release.
  world.spell(201, SPELL_TYPE_INITIATIVE, SPELL_TRIGGER_INITIATIVE,
              {{"cast_style", 12}, {"speed", 500}, {"bar", 2}, {"aar", 5}}, {{"delay", 3}, {"live_by_giver", 1}});
  world.spell(202, SPELL_TYPE_INITIATIVE, SPELL_TRIGGER_INITIATIVE, {}, {});
  world.spell(203, SPELL_TYPE_AUX, SPELL_TRIGGER_ROUND, {{"wait", 2}, {"cast_style", 11}}, {});
  struct {
    const char* name;
    // Ticks count from 1, so -1 interrupts nothing.
    int spell, interruptAt, kind;
    // The whole cast: he arrives in tick 3, releases in tick 5, the hit lands in tick 8, he rests
    // until tick 10 and is home in tick 13.
    const char* states;
    // Home is at -1500. A stunned caster gets back there, but a killed one stays where he was:
    // after one step of 500 at -1000, after the release at 0.
    double x;  // where the caster ends
  } cases[] = {
      {"whole", 201, -1, 0, "11122333445550", -1500},
      {"at once", 202, -1, 0, "20", -1500},
      {"waits", 203, -1, 0, "110", -1500},
      {"hit on the run", 201, 2, INTERRUPT_STATE_NORMAL, "110", -1500},
      {"hit after the release", 201, 7, INTERRUPT_STATE_NORMAL, "11122333445550", -1500},
      {"stunned in the wind-up", 201, 4, INTERRUPT_STATE_FORCE_AND_RESET, "1112550", -1500},
      {"stunned after the release", 201, 7, INTERRUPT_STATE_FORCE_AND_RESET, "1112233550", -1500},
      {"killed on the run", 201, 2, INTERRUPT_STATE_FORCE, "110", -1000},
      {"killed after the release", 201, 7, INTERRUPT_STATE_FORCE, "11122330", 0},
  };
  for (auto& it : cases) {
    SCOPED_TRACE(it.name);
    Battle& battle = fight(world.engine(), {fighter({.spells = {it.spell}})}, {fighter({.hp = 1000})});
    BattleUnit& caster = *battle.team(SideAttacker).at(1);
    auto cast = world.engine().Action(*caster.spells[1], caster, nullptr);
    EXPECT_EQ(states(battle, *cast, it.interruptAt, it.kind), it.states);
    EXPECT_EQ(caster.getValue(K::px), it.x);
    // However the cast ended, the caster must be free for his next one.
    EXPECT_EQ(caster.getValue(K::cur_casting), 0);
  }
}

TEST(CastingTest, AHitPacesItsVisual) {
  BattleEffect hit;
  hit.journey = 8;
  hit.hide = 5;
  std::vector<double> rates;
  // The visual stays at 0 for the 5 hidden ticks and then covers the remaining 8 - 5 = 3 evenly: a
  // third at 6, two thirds at 7, all at 8.
  for (hit.progress = 4; hit.progress <= 8; ++hit.progress) rates.push_back(std::round(hit.getRate() * 100));
  EXPECT_EQ(rates, (std::vector<double>{0, 0, 33, 67, 100}));
}

}  // namespace zaro
