#include <gtest/gtest.h>

#include <bit>
#include <chrono>

#include "base/log.h"
#include "sim/random_fights.h"

namespace zaro {

static uint64_t mix(uint64_t digest, uint64_t value) { return (digest ^ value) * 0x100000001b3; }

static uint64_t digestOf(const BattleEngine& engine) {
  BattleResult result = engine.result();
  uint64_t digest = 0xcbf29ce484222325;
  for (uint64_t value : {uint64_t(result.attackerWin), uint64_t(result.score), uint64_t(result.ticks),
                         uint64_t(result.round), uint64_t(engine.battle()->algorithm.curRandom())})
    digest = mix(digest, value);
  for (uint32_t code : result.commands) digest = mix(digest, code);
  for (int side : {SideAttacker, SideDefender}) {
    for (auto& unit : engine.battle()->team(side).units) {
      for (UnitKey key : {UnitKey::hp, UnitKey::energy, UnitKey::out_damage, UnitKey::out_heal})
        if (unit) digest = mix(digest, std::bit_cast<uint64_t>(unit->getValue(key)));
    }
  }
  return digest;
}

// Servers run the same fights and compare. A change of this number is a change of the rules: every server must follow.
// Where another one would most easily differ:
//  - A record decides what the player decides: hand casts, and when the heroes fight by themselves. All else that it
//    names must be what comes next anyway, or the replay ends.
//  - Who is called as number 256 or later acts by himself, since a record has no room for him.
//  - Nobody takes another form while he has one.
//  - Hits, counter-blows and changes of speed that come after somebody has changed his form pass him by: three rules.
//  - Who waits for his revival keeps his place; nobody who is summoned gets it.
//  - A summoned one who revives doesn't count among those whose fall decides the fight.
//  - Who falls while a spell cast by hand has the stage does so at once.
TEST(ManyFightsTest, EndTheSameOnEveryCompilerAndOptimisation) {
  SimWorld world;
  fillWorld(world);
  Dice dice(2);
  uint64_t digest = 0;
  for (int i = 0; i < 1000; ++i) {
    RandomFight random = randomFight(dice);
    fight(world.engine(), random.attackers, random.defenders, random.options);
    EXPECT_EQ(world.engine().run().error, "");
    digest = mix(digest, digestOf(world.engine()));
  }
  EXPECT_EQ(digest, 0x73806411535943eeu);
}

// Whatever summons, forms and revivals meet: whoever acts lives, and stands alone at his place, where he can be hit.
TEST(ManyFightsTest, NobodyActsFromNowhere) {
  SimWorld world;
  fillWorld(world);
  Dice dice(5);
  for (int i = 0; i < 500; ++i) {
    RandomFight random = randomFight(dice);
    Battle& battle = fight(world.engine(), random.attackers, random.defenders, random.options);
    while (world.engine().fightProgress() && !battle.done) {
      for (auto* unit : battle.war.list) {
        ASSERT_TRUE(unit->isAlive() && battle.has(*unit) && battle.team(unit->side()).at(unit->place()) == unit)
            << "fight " << i << ", tick " << battle.ticks << ", unit " << unit->guid();
      }
    }
  }
}

TEST(ManyFightsTest, ReplaysEndLikeTheirOriginals) {
  SimWorld world;
  fillWorld(world);
  Dice dice(3);
  BattleEngine& engine = world.engine();
  for (int i = 0; i < 200; ++i) {
    RandomFight random = randomFight(dice);
    random.options.mode = MODE_GLOBAL_MANUAL;
    Battle& battle = fight(engine, random.attackers, random.defenders, random.options);
    while (engine.fightProgress()) {
      if (dice.chance(1)) battle.changeAuto(dice.chance(50));
      if (!dice.chance(5) || battle.done) continue;
      BattleUnit* unit = battle.team(SideAttacker).at(dice.roll(0, 6));
      if (unit && unit->spells[1] && unit->getValue(UnitKey::energy) >= unit->spells[1]->energy)
        battle.manualSi(*unit, *unit->spells[1]);
    }
    BattleResult first = engine.result();
    uint64_t digest = digestOf(engine);
    random.options.with_reporter = true;
    random.options.commands = first.commands;
    fight(engine, random.attackers, random.defenders, random.options);
    BattleResult again = engine.run();
    ASSERT_EQ(again.replayError, "") << i;
    ASSERT_EQ(digestOf(engine), digest) << i;
  }
}

// Damaged and hostile records: refused with a reason, or fought to an end. SIM_FUZZ=<seconds> looks further.
TEST(ManyFightsTest, NoRecordCrashesABattleOrKeepsItRunning) {
  SimWorld world;
  fillWorld(world);
  const char* seconds = getenv("SIM_FUZZ");
  const char* seed = getenv("SIM_SEED");
  Dice dice(seed ? uint64_t(atoll(seed)) : 4);
  auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? atoi(seconds) : 0);
  BattleEngine& engine = world.engine();
  int fought = 0, refused = 0, failed = 0, left = 0;
  for (int i = 0; i < 500 || std::chrono::steady_clock::now() < end; ++i) {
    RandomFight random = spoiledFight(dice);
    auto field = [&](int side, const std::vector<ServerFightUnit>& fighters) {
      Ref<BattleTeam> team = new BattleTeam;
      for (auto& it : fighters)
        if (auto unit = engine.newUnit(it, side)) team->add(unit);
      return team;
    };
    auto attackers = field(SideAttacker, random.attackers), defenders = field(SideDefender, random.defenders);
    if (!engine.fight(attackers, defenders, random.options).empty()) {
      ++refused;
      continue;
    }
    BattleResult result = engine.run();
    ++fought;
    failed += !result.error.empty();
    left += !result.replayError.empty();
  }
  trace("%d fought (%d failed, %d left their record), %d refused", fought, failed, left, refused);
  EXPECT_GT(fought, 100);
}

}  // namespace zaro
