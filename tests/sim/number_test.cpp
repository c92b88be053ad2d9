/*
 * Pins down the arithmetic and the reading of tables that a fight rests on. The first tests cover
 * narrowing, rounding and the circle of given numbers from which draws are taken; the later ones
 * cover how spells, buffs, orders of turns and units are made from rows and records, and when they
 * are refused. Many expected values keep the quirks of floating point, since a tidier result would
 * change the course of fights.
 */
#include <gtest/gtest.h>

#include <limits>

#include "sim/sim_world.h"

namespace zaro {

TEST(BattleNumberTest, NarrowsAndRoundsAsServersDo) {
  EXPECT_EQ(ToInt(-2.7), -2);
  EXPECT_EQ(ToInt(-0.5), 0);
  EXPECT_EQ(ToUint32(2.7), 2u);
  // Wraps round after the cut to a whole number: 70000 - 65536 = 4464, and below 300 - 256 = 44.
  EXPECT_EQ(ToUint16(70000), 4464);
  EXPECT_EQ(ToUint16(65535.9), 65535);
  EXPECT_EQ(ToUint8(300.9), 44);
  // Halves go away from zero.
  EXPECT_EQ(RoundX(-2.5), -3);
  EXPECT_EQ(RoundX(0.5), 1);
  EXPECT_EQ(Truncate(1.23455), 1.2346);
  EXPECT_EQ(Truncate(0.00015), 0.0001);  // the product lies just under a half
  EXPECT_EQ(Truncate(1.00015), 1.0002);
  EXPECT_EQ(delayToTime(3), 100);
  // Three ticks give 100, yet ten times as many give more than 1000, so one result can't be scaled
  // up to get another.
  EXPECT_GT(delayToTime(30), 1000);
  // In C++ the plain conversion of such a value to an integer is undefined, so the helpers have to
  // catch it themselves.
  for (double absurd : {1e300, -1e300, std::numeric_limits<double>::infinity(), std::nan("")}) {
    EXPECT_EQ(ToUint8(absurd), 0);
    EXPECT_LE(toCount(absurd, 0, 9), 9);
  }
}

TEST(BattleAlthmTest, ReadsItsNumbersInACircle) {
  std::vector<uint32_t> numbers(64);
  for (uint32_t i = 0; i < 64; ++i) numbers[i] = i;
  BattleAlthm algorithm(numbers);
  for (int i = 0; i < 64; ++i) EXPECT_EQ(algorithm.Random(), i / 10000.0);
  EXPECT_EQ(algorithm.Random(), 0);
  // The position in the circle, not a total: the 65th draw has read the first number again.
  EXPECT_EQ(algorithm.curRandom(), 1);
  EXPECT_FALSE(BattleAlthm::valid({1, 2}));
  // The first number too large: as a fraction it would be 1.
  numbers[9] = 10000;
  EXPECT_FALSE(BattleAlthm::valid(numbers));
  EXPECT_TRUE(BattleAlthm::valid(BattleAlthm::Urandom()));
}

TEST(BattleAlthmTest, DrawsWithTheRoundingOfItsFractions) {
  auto with = [](uint32_t number) { return BattleAlthm(always(number)); };
  // 3 / 10000 x 10000 falls just short of 3 and is cut to 2; 0.58 x 50 likewise gives 28, not 29.
  EXPECT_EQ(with(3).Intn(10000), 2);
  EXPECT_EQ(with(5800).Intn(50), 28);
  EXPECT_EQ(with(5000).Intn(3), 1);
  EXPECT_TRUE(with(5698).Happen(0.57));
  EXPECT_FALSE(with(5699).Happen(0.57));  // 10000 x 0.57 lies just under 5700
  EXPECT_TRUE(with(9999).Happen(1));
  EXPECT_FALSE(with(0).Happen(0));
  struct {
    std::vector<double> weights;
    uint32_t number;
    int position, draws;
  } cases[] = {
      {{}, 0, -1, 0}, {{1, -1}, 0, -1, 0}, {{0, 0}, 0, -1, 1}, {{0.01, 0.01}, 4900, 0, 1}, {{0.01, 0.01}, 9999, 1, 1}};
  for (auto& it : cases) {
    BattleAlthm algorithm = with(it.number);
    EXPECT_EQ(algorithm.ChoiceWeight(it.weights), it.position);
    EXPECT_EQ(algorithm.curRandom(), it.draws);
  }
}

TEST(BattlePrototypeTest, ReadsSpellsBuffsAndConstants) {
  SimWorld world;
  struct {
    const char* options;
    int type, flags;
  } options[] = {
      {"no_defence,no_crit", 1, 5}, {"no_tenacity", 1, 1}, {"", 2, 11}, {"no_crit", 2, 15}, {" no_miss", 1, 0}};
  int entry = 10;
  for (auto& it : options)
    world.spell(++entry, SPELL_TYPE_AUX, SPELL_TRIGGER_ROUND, {}, {{"options", it.options}, {"effect_type", it.type}});
  world.spell(30, SPELL_TYPE_AUX, SPELL_TRIGGER_ROUND, {{"node", 7}, {"level", 2}, {"frequency", 3}, {"offset", 0}},
              {});
  world.effect(4, 30, {});
  world.effect(1000, 30, {});
  world.buff(5, BattleBuffInfo::EFF_SHUXING, {{"args0", 0.123456}, {"debuff", 1}});
  BattlePrototype& prototype = world.prototype();
  entry = 10;
  for (auto& it : options) EXPECT_EQ(prototype.GetSpellInfo(++entry)->effects[0].flags, it.flags) << it.options;

  auto* spell = prototype.GetSpellInfoByClassLevel(7, 2);
  ASSERT_TRUE(spell);
  // An offset of 0 is read as the whole frequency.
  EXPECT_EQ(spell->offset, 3);
  ASSERT_EQ(spell->effects.size(), 3u);
  // Sorted by number: as text, 1000 would come before 4.
  EXPECT_EQ(spell->effects[0].entry, 4);
  EXPECT_EQ(spell->effects[2].entry, 1000);
  EXPECT_EQ(spell->effects[2].index, 2);
  EXPECT_EQ(spell->effects[2].si, spell);
  EXPECT_EQ(prototype.GetSpellInfoByClassLevel(7, 3), nullptr);
  EXPECT_EQ(prototype.GetBuffInfo(5)->args[0], 0.1235);
  EXPECT_EQ(prototype.GetBuffInfo(6), nullptr);
}

TEST(BattlePrototypeTest, ReadsTheOrderOfTurns) {
  using Order = std::vector<int>;
  // 1, a gap, a number out of range and a letter all turn into 5, the slot of the strike. A single
  // number makes no order at all.
  EXPECT_EQ(ParseSkillOrder("2,3,1"), (Order{2, 3, 5}));
  EXPECT_EQ(ParseSkillOrder("2,,7"), (Order{2, 5, 5}));
  EXPECT_EQ(ParseSkillOrder("2,x"), (Order{2, 5}));
  for (const char* none : {"", "0", "3"}) EXPECT_EQ(ParseSkillOrder(none), Order()) << none;
}

TEST(BattleUnitTest, SpellsFillTheirSlotsAndTheStrikeItsOwn) {
  SimWorld world;
  for (int entry = 201; entry <= 205; ++entry) world.spell(entry, SPELL_TYPE_AUX, entry == 203 ? 6 : 4, {}, {});
  world.row("angel_info", {{"entry", 9}, {"angel_entry", 3}, {"star", 2}});
  BattleEngine& engine = world.engine();
  auto unit = engine.newUnit(fighter({.spells = {0, 202, 0, 204, 205}}), SideAttacker);
  EXPECT_FALSE(unit->spells[1]);
  EXPECT_EQ(unit->spells[4]->entry, 204);
  // The fifth slot belongs to the strike, so 205 is not put there.
  EXPECT_EQ(unit->spells[5]->entry, 100);
  EXPECT_STREQ(unit->getSkillAction(204), "skill1");
  EXPECT_STREQ(unit->getSkillAction(100), "attack");

  ServerFightUnit record = angel(3, {201, 0, 203, 204, 203, 204});
  record.type = FIGHTER_ANGEL;
  record.star = 2;
  auto made = engine.newUnit(record, SideDefender);
  ASSERT_TRUE(made);
  // The first two entries are no auras; the rest are kept in order, with repeats.
  EXPECT_EQ(made->auras, (std::vector<int>{203, 204, 203, 204}));
  EXPECT_EQ(made->getAngelMainAura(), made->spells[5]);

  // Each has one thing wrong: an unknown npc, an unknown spell, a place outside the team, a power
  // that is no number, and a star without a row.
  ServerFightUnit unknown[5] = {fighter({.npc = 77}), fighter({.spells = {999}}), fighter({.place = 7}), fighter({}),
                                record};
  unknown[3].unit->power = std::nan("");
  unknown[4].star = 3;
  for (auto& it : unknown) EXPECT_FALSE(engine.newUnit(it, SideAttacker)) << it.refer;
}

}  // namespace zaro
