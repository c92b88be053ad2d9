/*
 * Checks what happens when a unit brings another into a running fight, beside itself or in its own
 * place. The fixture builds a small world and a fight of two against one; its helper makes the new
 * unit from the caller and lets it join, and the tests then read hp, energy, place, buffs and the
 * count of attackers. The last test leaves the helper out and reaches the same change through a
 * spell effect.
 */
#include <gtest/gtest.h>

#include "sim/sim_world.h"

namespace zaro {

using K = UnitKey;

class CallTest : public ::testing::Test {
 protected:
  void SetUp() override {
    world.buff(1, BattleBuffInfo::EFF_SHUXING, {{"args0", UNIT_ATTR_POWER}, {"args1", 1}});
    world.npc(2, {{"max_hp", 2000}, {"max_energy", 80}, {"power", 50}, {"skill0", 201}, {"skill1", 202}});
    // 210 and 220 are levels 1 and 2 of node 201. The fighters know 220, so a called npc whose
    // skill0 names 201 can come out with 220.
    for (int level = 1; level <= 2; ++level)
      world.spell(200 + level * 10, SPELL_TYPE_AUX, SPELL_TRIGGER_ROUND, {{"node", 201}, {"level", level}}, {});
    for (int entry : {201, 202}) world.spell(entry, SPELL_TYPE_AUX, SPELL_TRIGGER_ROUND, {}, {});
    auto unit = [](int place) { return fighter({.place = place, .hp = 1000, .spells = {220}}); };
    battle = &fight(world.engine(), {unit(1), unit(2)}, {unit(1)});
    caller = battle->team(SideAttacker).at(1);
    // 400 of 1000 hp and 50 of 100 energy: shares that can't be mistaken for full or empty values.
    caller->setValue(K::hp, 400);
    caller->setValue(K::energy, 50);
  }
  BattleUnit* call(BattleUnitCallArgs args) {
    args.npc = 2;
    if (!args.duration) args.duration = 3;
    auto made = caller->NewCallee(args);
    // The caller has to leave before its other form joins, or both would stand at one place. A
    // plain summons leaves the caller where it is.
    if (made && args.Type == UNIT_CALL_TYPE_MORPH) battle->war.leave(*caller);
    if (made) battle->war.join(*made);
    return made.get();
  }
  SimWorld world;
  Battle* battle = nullptr;
  BattleUnit* caller = nullptr;
};

TEST_F(CallTest, ASummonedUnitTakesAPlaceAndLivesByItsCaller) {
  BattleUnit* plain = call({.Type = UNIT_CALL_TYPE_CALL});
  ASSERT_TRUE(plain);
  EXPECT_EQ(plain->place(), 3);
  EXPECT_EQ(plain->getValue(K::hp), 2000);
  EXPECT_EQ(plain->getValue(K::energy), 0);
  EXPECT_EQ(plain->spells[1]->entry, 220);  // as well as its caller knows it
  // The npc's skill1 names 202, which the caller doesn't know.
  EXPECT_EQ(plain->spells[2], nullptr);
  BattleUnit* second = call({.Type = UNIT_CALL_TYPE_CALL,
                             .attr_dependence = true,
                             .state_dependence = true,
                             .attr_rates = {2, 1, 1},
                             .live_by_giver = true});
  EXPECT_EQ(second->getValue(K::max_hp), 2000);
  // The caller's shares of the new maxima: 0.4 x 2000 hp, and below 0.5 x 80 energy.
  EXPECT_EQ(second->getValue(K::hp), 800);
  EXPECT_EQ(second->getValue(K::energy), 40);

  second->AddDamageAndHeal(7, 0);
  EXPECT_EQ(caller->getValue(K::out_damage), 7);
  world.engine().Kill(*caller);
  EXPECT_TRUE(second->died(true));
  EXPECT_FALSE(plain->died(true));
  EXPECT_EQ(battle->attackers, 1);  // those called never counted

  plain->unit_call->delay = 0;
  battle->RemoveInvalidCallee();
  EXPECT_TRUE(plain->died(true));
}

TEST_F(CallTest, AnotherFormCarriesBuffsAndSharesOfHpThereAndBack) {
  caller->AddBuff(*world.prototype().GetBuffInfo(1), *battle->team(SideDefender).at(1), nullptr);
  BattleUnit* form = call({.Type = UNIT_CALL_TYPE_MORPH, .state_dependence = true, .live_by_giver = true});
  ASSERT_TRUE(form);
  EXPECT_EQ(form->place(), 1);
  EXPECT_EQ(form->getValue(K::hp), 800);
  // The buff doubles power and goes along with the change: 50 x 2 for the form, while the caller
  // drops to his bare 30 until he returns and has 60 again.
  EXPECT_EQ(form->EA(), 100);
  EXPECT_EQ(caller->EA(), 30);
  ASSERT_EQ(form->buffs.size(), 1u);
  EXPECT_EQ(form->buffs[0]->provider, form);
  form->setValue(K::hp, 200);
  form->RemoveCalleeSelf();
  EXPECT_TRUE(form->died(true));
  // The form left with 200 of 2000, a tenth, so the caller returns with a tenth of 1000.
  EXPECT_EQ(caller->getValue(K::hp), 100);
  EXPECT_EQ(caller->EA(), 60);
  EXPECT_EQ(battle->team(SideAttacker).at(1), caller);
  EXPECT_EQ(battle->attackers, 2);

  form = call({.Type = UNIT_CALL_TYPE_MORPH, .state_dependence = true, .live_by_giver = true});
  world.engine().Kill(*form);
  EXPECT_TRUE(caller->died(true));
  EXPECT_EQ(battle->attackers, 1);
}

TEST_F(CallTest, WhoeverWaitsForHisRevivalKeepsHisPlace) {
  auto fall = [&](BattleUnit& unit) {
    unit.setValue(K::state, UnitStateZombie);
    battle->war.leave(unit);
    battle->ICU.push_back({&unit, 100, 0, 1});
  };
  BattleUnit* second = battle->team(SideAttacker).at(2);
  fall(*second);
  // Taken off by hand for this one only, as he was counted from the start. His revival must add
  // him again, the summoned one's must not: 1 + 1 = 2.
  --battle->attackers;
  BattleUnit* called = call({.Type = UNIT_CALL_TYPE_CALL});
  EXPECT_EQ(called->place(), 3);
  fall(*called);  // he never counted
  battle->onafterround();
  EXPECT_EQ(battle->team(SideAttacker).at(2), second);
  EXPECT_EQ(battle->attackers, 2);
}

TEST_F(CallTest, WhatComesTooLateDoesNotBringHimBackBesideHisOtherForm) {
  world.buff(3, BattleBuffInfo::EFF_SHUXING, {{"args0", UNIT_ATTR_AGILITY}, {"args1", 1}});
  BattleUnit* form = call({.Type = UNIT_CALL_TYPE_MORPH, .state_dependence = true, .live_by_giver = true});
  // The caller is out of the battle now, and a late change to his agility must not put him back
  // in.
  caller->AddBuff(*world.prototype().GetBuffInfo(3), *caller, nullptr);
  EXPECT_EQ(battle->team(SideAttacker).at(1), form);
  EXPECT_FALSE(battle->has(*caller));
}

// Two hits that give a unit another form reach it in one tick: the second finds it gone.
TEST_F(CallTest, NobodyStandsThereInTwoForms) {
  BattleSpellInfo spell;
  BattleSpellInitiativeEffect change;
  change.Type = 62;
  change.args[12] = 2;
  change.si = &spell;
  change.flags = EffectFlagNoMiss;
  Ref<BattleCasting> cast = new BattleCasting(*battle, spell, *caller, nullptr);
  // The count has to be 1 after the first hit and still 1 after the second.
  for (int hits = 0; hits < 2; ++hits) {
    BattleEffect hit{.sie = &change, .target = caller};
    world.engine().apply(hit, *cast);
    auto& list = battle->war.list;
    EXPECT_EQ(std::count_if(list.begin(), list.end(), [](auto* unit) { return unit->GetCallType(); }), 1);
  }
}

}  // namespace zaro
