/*
 * Runs whole fights in a small made-up world and checks their outcome, record, log and view
 * against numbers worked out by hand. A test fills a SimWorld with rows for spells, buffs and
 * heroes and hands two teams and the options to its engine. Then it lets run() finish the fight,
 * or steps it with fightProgress() so that it can step in between ticks. The result carries the
 * commands of the fight, which the tests read by slot, guid and tick or feed back as a record to
 * be repeated.
 */
#include <gtest/gtest.h>

#include "sim/random_fights.h"

namespace zaro {

using K = UnitKey;

// Packs a command as the fight records it: the slot less one from bit 24 up, the guid in bits 16
// to 23, the tick in the low 16. Bit 31 stays clear, as it marks a switch to automatic play. op(5,
// 1, 6) is 4 << 24 | 1 << 16 | 6 = 67174406, the last number in the log line expected below. Slot
// 5 is the plain strike.
static uint32_t op(int slot, int guid, int tick) {
  return uint32_t(slot - 1) << 24 | uint32_t(guid) << 16 | uint32_t(tick);
}

// Worked out by hand. The faster hero (guid 1) strikes at ticks 0 and 6, the other (guid 2) at tick 3: each wind-up of
// 2 ticks and flight of 1 ends 3 ticks later, and nobody acts while he is attacked. 100 hp less twice 60 is a death at
// tick 9.
TEST(BattleTest, TwoHeroesStrikeInTurn) {
  SimWorld world;
  BattleLog log;
  log.battleLogFile = false;
  log.battleLogMemery = true;
  world.engine().log = &log;
  Battle& battle = fight(world.engine(), {fighter({.power = 60, .agility = 20})}, {fighter({.power = 30})});
  BattleResult result = world.engine().run();
  EXPECT_EQ(result.error, "");
  EXPECT_TRUE(result.attackerWin);
  EXPECT_EQ(result.score, 3);
  // Ticks count from 0, so a death at tick 9 makes ten of them.
  EXPECT_EQ(result.ticks, 10);
  EXPECT_EQ(result.round, 2);
  EXPECT_EQ(result.commands, (std::vector{op(5, 1, 0), op(5, 2, 3), op(5, 1, 6)}));
  // One number a tick, one to aim each strike, four for each that landed: hit, critical, block and the last factor.
  EXPECT_EQ(battle.algorithm.curRandom(), 10 + 3 + 3 * 4);
  EXPECT_EQ(battle.team(SideAttacker).at(1)->getValue(K::hp), 70);
  // Only hp really taken count: 60 from the first strike, but 40 from the second, as no more was
  // left.
  EXPECT_EQ(battle.team(SideAttacker).at(1)->getValue(K::out_damage), 100);

  log.close();
  // The pieces are joined before the search, so that a line split between two of them is still
  // found.
  std::string text;
  for (auto& piece : log.battleMemery) text += piece;
  for (const char* line : {"name = npc,level = 1.000000,star = 0.000000,place = 1.000000",
                           "update: target=2.000000, attr=90.000000 -60.000000 hp=40.000000/100.000000\n",
                           "KILLED: unit=2.000000, killer=1.000000\n", "attacker win 3\n",
                           "stats[1]:hp=0.000000,energy=0.000000,out_damage=30.000000,out_heal=0.000000\n",
                           "op=[67174400 67239939 67174406]\n"})
    EXPECT_NE(text.find(line), std::string::npos) << line;
}

// Which spells a hero casts in its turns, as slots in the order of its commands.
static std::string slots(const BattleResult& result, int guid) {
  std::string text;
  // The record holds the commands of both sides and the switches to automatic play, so both the
  // flag and the guid have to match.
  for (uint32_t code : result.commands)
    if (BattleOp it{code}; it.Flag() == OP_FLAG_SPELL && it.GUID() == guid) text += std::to_string(it.Spell());
  return text;
}

// A hero makes one cast a turn, so a digit of the expected text is a turn. By frequency, slot 2 is
// due in turns 1, 3, 5 and 7 and slot 3 in turns 3 and 6; turn 3 goes to slot 3, and a turn with
// nothing due is a plain strike, hence 25352325. A hero with a skill_order walks through it
// instead, one step a turn, whatever the frequencies say: 2, 3, then slot 1, which is empty here
// and becomes a strike.
TEST(BattleTest, SpellsComeInTheirRoundsAndOrder) {
  SimWorld world;
  world.spell(202, SPELL_TYPE_AUX, SPELL_TRIGGER_ROUND, {{"frequency", 2}, {"offset", 1}},
              {{"effect_type", EFFECT_ENERGY}});
  world.spell(203, SPELL_TYPE_AUX, SPELL_TRIGGER_ROUND, {{"frequency", 3}}, {{"effect_type", EFFECT_ENERGY}});
  world.spell(204, SPELL_TYPE_AUX, SPELL_TRIGGER_ROUND, {{"frequency", 1}, {"chance", 0.5}},
              {{"effect_type", EFFECT_ENERGY}});
  world.spell(201, SPELL_TYPE_INITIATIVE, SPELL_TRIGGER_INITIATIVE, {{"energy", 60}},
              {{"effect_type", EFFECT_ENERGY}, {"target", 2104}, {"arg0", 20}});
  world.npc(2, {{"skill_order", "2,3,1"}});
  struct {
    const char* name;
    std::vector<int> spells;
    int npc;
    const char* slots;
  } cases[] = {
      {"strikes", {}, 1, "555555"},
      {"by frequency", {0, 202, 203}, 1, "25352325"},  // slot 3 goes before slot 2
      {"by order", {0, 202, 203}, 2, "23523523"},
      {"fails and strikes, but stands in the record", {0, 0, 0, 204}, 1, "444444"},
      {"with all its energy", {201}, 1, "1555555"},
  };
  for (auto& it : cases) {
    SCOPED_TRACE(it.name);
    ServerFightUnit hero = fighter({.hp = 1000, .power = 10, .spells = it.spells, .npc = it.npc});
    // Just what spell 201 costs, so it is cast in the first turn and strikes follow. The other
    // cases have no spell that asks for energy.
    hero.energy = 60;
    // With attacker_save_hp the attackers keep the hp and energy they come with. Both sides have
    // far more hp than 34 ticks of blows of 10 can take, so time alone sets the number of turns.
    fight(world.engine(), {hero}, {fighter({.hp = 1000, .power = 10})}, {.attacker_save_hp = true, .max_tick = 34});
    EXPECT_EQ(slots(world.engine().run(), 1), it.slots);
  }
}

// Spells that a strike or an initiative spell sets off: each takes 1 hp for its own digit of the damage.
TEST(BattleTest, SpellsSetOffOthers) {
  SimWorld world;
  int entry = 200;
  struct {
    const char* name;
    int trigger, frequency;
    // A strike takes 10 and the spell 100, so the totals show when the spell came. With frequency
    // 3, riding along makes the third strike cost 110 (20 to 130), while following already adds
    // its 100 to the second (10 to 120). The replacement takes 100 instead of 10 from the second
    // strike on. The last spell waits for an initiative spell, and as only strikes are made here
    // it stays silent.
    std::vector<double> lost;  // after each strike
  } cases[] = {{"rides along", SPELL_TRIGGER_BY_STRIKE_NO_ACTION, 3, {10, 20, 130, 140}},
               {"follows", SPELL_TRIGGER_BY_STRIKE_ACTION, 3, {10, 120, 130, 140}},
               {"replaces this and all later ones", SPELL_TRIGGER_BY_STRIKE_REPLACE, 2, {10, 110, 210, 310}},
               {"rides along with others", SPELL_TRIGGER_BY_INITIATIVE_NO_ACTION, 0, {10, 20, 30, 40}}};
  for (auto& it : cases) {
    world.spell(++entry, SPELL_TYPE_AUX, it.trigger, {{"frequency", it.frequency}},
                {{"effect_type", EFFECT_ONE_OF_THREE}, {"arg0", 1}, {"arg1", 1}, {"arg2", 100}});
  }
  // The count starts over, so that each case finds the spell that the loop above stored for it,
  // from 201 on.
  entry = 200;
  for (auto& it : cases) {
    SCOPED_TRACE(it.name);
    Battle& battle = fight(world.engine(), {fighter({.power = 10, .spells = {0, ++entry}})}, {fighter({.hp = 1000})});
    BattleUnit &hero = *battle.team(SideAttacker).at(1), &target = *battle.team(SideDefender).at(1);
    std::vector<double> lost;
    for (size_t strike = 0; strike < it.lost.size(); ++strike) {
      // The strike is started directly and the casts are moved on by hand, without the fight's own
      // ticks. So nobody strikes back, and the turns of the hero play no part.
      world.engine().Action(*hero.getNormalAttackSkill(), hero, nullptr);
      // Twenty updates are enough for a strike and whatever it sets off. The loop runs over a copy
      // of the list, because an update may add casts to it or take them out, and the Refs in the
      // copy keep each cast alive meanwhile.
      for (int tick = 0; tick < 20; ++tick)
        for (auto& cast : std::vector<Ref<BattleCasting>>(battle.pending)) cast->Update();
      lost.push_back(1000 - target.getValue(K::hp));
    }
    EXPECT_EQ(lost, it.lost);
  }
}

TEST(BattleTest, APlayerCastsByHandAndARecordRepeatsIt) {
  SimWorld world;
  world.spell(201, SPELL_TYPE_INITIATIVE, SPELL_TRIGGER_INITIATIVE, {{"energy", 50}, {"bar", 5}},
              {{"target", 999}, {"spell_damage_add_scale", 2}});
  std::vector<ServerFightUnit> attackers = {fighter({.hp = 500, .power = 20, .spells = {201}}),
                                            fighter({.place = 2, .hp = 500, .power = 20})};
  std::vector<ServerFightUnit> defenders = {fighter({.hp = 600, .power = 20}),
                                            fighter({.place = 2, .hp = 600, .power = 20})};
  attackers[0].energy = 100;
  // In this mode the initiative spell waits for the player, though the hero has its energy from
  // the start.
  BattleOptions options{.mode = MODE_GLOBAL_MANUAL, .attacker_save_hp = true};
  Battle& battle = fight(world.engine(), attackers, defenders, options);
  BattleUnit& hero = *battle.team(SideAttacker).at(1);
  bool held = false;
  while (world.engine().fightProgress()) {
    // Steps in between two ticks, as a player would. The cast is only asked for here, and
    // hasManualSi tells that the wish is noted.
    if (battle.ticks == 20) {
      battle.manualSi(hero, *hero.spells[1]);
      EXPECT_TRUE(battle.hasManualSi(hero));
    }
    // Seen once is enough, as the pause lasts for a few ticks only and is over long before the
    // fight ends.
    held |= battle.team(SideDefender).units[0] == nullptr && battle.team(SideDefender).at(2) &&
            battle.team(SideDefender).at(2)->getValue(K::pauseState);
    if (battle.ticks == 60) battle.changeAuto(true);
  }
  EXPECT_TRUE(held);  // the others waited while the spell had the stage
  BattleResult first = world.engine().result();
  EXPECT_EQ(slots(first, 1).substr(0, 4).find('1') != std::string::npos, true);
  // The cast by hand is recorded once, with the tick at which it was asked for. The switch to
  // automatic play is recorded as bit 31 with its tick, 60, in the low bits.
  EXPECT_EQ(std::count(first.commands.begin(), first.commands.end(), op(1, 1, 20)), 1);
  EXPECT_EQ(std::count(first.commands.begin(), first.commands.end(), 1u << 31 | 60), 1);

  options.with_reporter = true;
  options.commands = first.commands;
  // Nobody touches this fight: the cast at tick 20 and the switch at tick 60 have to come from the
  // record alone. Teams and options must be those of the first fight, or the commands wouldn't fit
  // any more.
  fight(world.engine(), attackers, defenders, options);
  BattleResult again = world.engine().run();
  EXPECT_EQ(again.replayError, "");
  EXPECT_EQ(again.commands, first.commands);
  EXPECT_EQ(again.ticks, first.ticks);
  EXPECT_EQ(again.score, first.score);

  // Nor can a record give one side the turns of the other.
  options.commands = first.commands;
  // The two attackers have guids 1 and 2, so this is the first command of a defender. It is turned
  // into a strike of the first attacker at the same tick, a command that is well formed but comes
  // from the wrong side.
  auto other = std::find_if(options.commands.begin(), options.commands.end(),
                            [](uint32_t code) { return code >> 31 == 0 && BattleOp{code}.GUID() > 2; });
  *other = op(5, 1, BattleOp{*other}.Tick());
  fight(world.engine(), attackers, defenders, options);
  EXPECT_NE(world.engine().run().replayError, "");

  // A record that doesn't fit is left, and the fight goes on by itself.
  for (uint32_t wrong : {op(1, 9, 3), op(2, 1, 3), op(1, 2, 0), 0u}) {
    // In turn: a guid that none of the four fighters has, a slot in which hero 1 has no spell, a
    // spell of hero 2, who was given none, and guid 0. The first command fits, so the error comes
    // from the second.
    options.commands = {op(5, 1, 0), wrong};
    fight(world.engine(), attackers, defenders, options);
    EXPECT_NE(world.engine().run().replayError, "") << wrong;
  }
  // A switch to automatic play leaves the bits of the guid empty. With a 7 there the whole run is
  // refused through error, while a command that merely doesn't fit is told through replayError.
  options.commands = {1u << 31 | 7u << 16};
  fight(world.engine(), attackers, defenders, options);
  EXPECT_EQ(world.engine().run().error, "invalid op seq");
}

// Though the next spell cast by hand has the stage already, and everybody else waits.
TEST(BattleTest, WhoeverFallsDoesSoAtOnce) {
  SimWorld world;
  for (int spell : {201, 202}) {
    // The first spell holds the stage for a short time and the second for a long one, so the
    // second still has it when the first one's victim falls. The scale of 9 is enough to kill the
    // first defender, while the 100000 hp of the other keep the fight going.
    world.spell(spell, SPELL_TYPE_INITIATIVE, SPELL_TRIGGER_INITIATIVE, {{"bar", spell == 201 ? 2 : 30}},
                {{"target", 999}, {"spell_damage_add_scale", 9}});
  }
  Battle& battle = fight(world.engine(), {fighter({.spells = {201}}), fighter({.place = 2, .spells = {202}})},
                         {fighter({}), fighter({.place = 2, .hp = 100000})}, {.mode = MODE_GLOBAL_MANUAL});
  // A Ref and not a plain pointer, since the team lets go of a unit that has fallen and the test
  // still asks it afterwards.
  Ref<BattleUnit> victim = battle.team(SideDefender).at(1);
  for (int place : {1, 2}) {
    auto* unit = battle.team(SideAttacker).at(place);
    battle.manualSi(*unit, *unit->spells[1]);
  }
  // The condition does the work: it steps the fight until the victim is dead, and then stops
  // without taking another step.
  while (victim->isAlive() && world.engine().fightProgress()) {
  }
  // One more step, after which the living defender must still be held and the fallen one must not.
  world.engine().fightProgress();
  EXPECT_TRUE(battle.team(SideDefender).at(2)->getValue(K::pauseState));
  EXPECT_FALSE(victim->getValue(K::pauseState));
}

TEST(BattleTest, EndsByTimeDeathOrBoth) {
  SimWorld world;
  // The spell costs nothing, so it comes in the first turn. Its first effect takes 1000 hp from
  // the enemies and the second, added below, as much from the caster's own side. That kills heroes
  // of 100 hp on both sides but leaves those of 5000 standing.
  world.spell(201, SPELL_TYPE_INITIATIVE, SPELL_TRIGGER_INITIATIVE, {},
              {{"effect_type", EFFECT_ONE_OF_THREE}, {"target", 999}, {"arg0", 1}, {"arg1", 1}, {"arg2", 1000}});
  world.effect(2011, 201,
               {{"effect_type", EFFECT_ONE_OF_THREE}, {"target", 2999}, {"arg0", 1}, {"arg1", 1}, {"arg2", 1000}});
  auto two = [](double hp, std::vector<int> spells = {}) {
    return std::vector{fighter({.hp = hp, .power = 1, .spells = spells}), fighter({.place = 4, .hp = hp, .power = 1})};
  };
  struct {
    const char* name;
    std::vector<ServerFightUnit> attackers, defenders;
    int flag;
    bool win;
    // The score tells how the attackers came through: 3 if none of them fell, 1 if all did.
    // Running out of time without a loss still gives 3, though it is no win.
    int score, ticks;
  } cases[] = {
      {"nobody falls", two(1000), two(1000), 0, false, 3, 100},
      {"all fall at once", two(100, {201}), two(100), 0, false, 1, 2},
      {"the same, where that wins", two(100, {201}), two(100), FIGHT_FLAG_ATTACKER_WIN_WHEN_ALL_DIED, true, 1, 2},
      {"one side falls", two(5000, {201}), two(100), 0, true, 3, 2},
  };
  for (auto& it : cases) {
    SCOPED_TRACE(it.name);
    fight(world.engine(), it.attackers, it.defenders, {.max_tick = 100, .flag = it.flag});
    BattleResult result = world.engine().run();
    EXPECT_EQ(result.attackerWin, it.win);
    EXPECT_EQ(result.score, it.score);
    // The end may come up to three ticks later than the number in the table, as the exact tick
    // isn't the point here.
    EXPECT_GE(result.ticks, it.ticks);
    EXPECT_LE(result.ticks, it.ticks + 3);
  }
}

TEST(BattleTest, TheNextWaveMeetsThoseWhoAreLeft) {
  SimWorld world;
  BattleEngine& engine = world.engine();
  // Place 1 has only 20 hp and falls in the first wave, place 2 lasts through both.
  auto recovering = [](int place, double hp) {
    return fighter({.place = place, .hp = hp, .power = 50, .more = [](auto& unit) { unit.hp_recovery = 5.5; }});
  };
  auto attackers = team(engine, SideAttacker, {recovering(1, 20), recovering(2, 300)});
  // Each wave is a new team, while the attackers stay the same object through both fights and so
  // carry their losses along.
  auto wave = [&] { return team(engine, SideDefender, {fighter({.hp = 200, .agility = 99})}); };
  ASSERT_EQ(engine.fight(attackers, wave(), {.urandom = always(9999)}), "");
  EXPECT_EQ(engine.run().score, 2);
  EXPECT_FALSE(attackers->at(1));
  double hp = attackers->at(2)->getValue(K::hp);
  // Makes sure that the hero was hurt. Otherwise the check after the second start would also pass
  // if its hp had been filled up again.
  EXPECT_LT(hp, 300);
  // The one attacker left would earn a full score for a wave without losses; max_score holds it at
  // 2, so the loss in the first wave still counts.
  ASSERT_EQ(engine.fight(attackers, wave(), {.urandom = always(9999), .attacker_save_hp = true, .max_score = 2}), "");
  EXPECT_EQ(attackers->at(2)->getValue(K::hp), hp);
  // Guids are given afresh at each start: the hero keeps place 2 but is now the first unit.
  EXPECT_EQ(attackers->at(2)->guid(), 1);
  EXPECT_EQ(engine.run().score, 2);
}

TEST(BattleTest, ServersAddBuffsAndChangesForTheStart) {
  SimWorld world;
  world.buff(7, BattleBuffInfo::EFF_SHUXING, {{"args0", UNIT_ATTR_POWERMAGIC}, {"args2", 5}});
  BattleOptions options{.attacker_save_hp = true};
  // The list may name what isn't there: buff 8 has no row and place 5 has no hero. Both are passed
  // over and the fight still starts.
  options.attackerBuffs = {
      {1, {{.duration = 300, .type = BattleBuffInfo::EFF_SHUXING, .args = {UNIT_ATTR_POWERMAGIC, 0.5}}}, {7, 8}},
      {5, {}, {7}}};
  options.angelTrayBuffs = {9, 9, 0.1, 0, 0};
  options.angelTrayBuffEnemyRate = 0.5;
  options.vocationFilter = 2;
  options.heroTryInfo.atk_rate = 0.4;
  world.npc(2, {{"vocation_id", 2}});
  BattleEngine& engine = world.engine();
  auto attackers = team(engine, SideAttacker, {fighter({.power = 100}), fighter({.place = 2, .power = 100, .npc = 2})});
  // A change is a share of the full value and a flat amount: 100 - 50 + 20 = 70 hp, and 100 - 70 =
  // 30 energy. Place 4 is empty and is skipped. It must come before the fight starts, and
  // attacker_save_hp keeps the start from filling the values up again.
  attackers->SetInitialHpEnergyByDelta({{1, {{DELTA_ATTR_HP, -0.5, 20}, {DELTA_ATTR_ENERGY, -0.7, 0}}}, {4, {}}});
  options.urandom = always(0);
  ASSERT_EQ(engine.fight(attackers, team(engine, SideDefender, {fighter({.power = 100})}), options), "");
  Battle& battle = *engine.battle();
  EXPECT_EQ(attackers->at(1)->getValue(K::hp), 70);
  EXPECT_EQ(attackers->at(1)->getValue(K::energy), 30);
  // The shares add up before they are applied, and flat amounts come last: 0.5 from the buff sent
  // along, 0.1 from the tray, then 5 from buff 7, which makes 165.
  EXPECT_EQ(attackers->at(1)->EA(), 100 * (1 + 0.5 + 0.1) + 5);
  EXPECT_EQ(attackers->at(1)->buffs[0]->duration, 44);  // 300 in 8 bits
  // Only this hero has vocation 2, so only he gets the 0.4 on top of the tray's 0.1: 150.
  EXPECT_EQ(attackers->at(2)->EA(), 100 * (1 + 0.1 + 0.4));
  // The enemies get the tray's buff at half its rate: 0.1 * 0.5 adds 5 to 100.
  EXPECT_EQ(battle.team(SideDefender).at(1)->EA(), 105);
}

TEST(BattleTest, RefusesWhatCantBeFought) {
  SimWorld world;
  world.npc(2, {{"normal_attack_skill", 0}});
  world.row("angel_info", {{"entry", 9}});
  BattleEngine& engine = world.engine();
  auto start = [&](ServerFightUnit attacker, BattleOptions options) {
    return engine.fight(team(engine, SideAttacker, {attacker}), team(engine, SideDefender, {fighter({})}), options);
  };
  ServerFightUnit dead = fighter({});
  // Set afterwards, because fighter() takes the maximum from the hp it is given. This hero has a
  // maximum but no hp left, and so gets past the check of the team and fails when the battle is
  // set up.
  dead.hp = 0;
  auto numbers = always(0);
  // The numbers go up to 9999. A single one above that is refused with the same message as a list
  // that is too short.
  numbers[63] = 10000;
  BattleOptions buffs;
  buffs.attackerBuffs = {
      {1, {{.type = BattleBuffInfo::EFF_SHUXING, .args = {UNIT_ATTR_POWERMAGIC, std::nan("")}}}, {}}};
  struct {
    ServerFightUnit attacker;
    BattleOptions options;
    const char* why;
  } cases[] = {
      {fighter({.npc = 2}), {}, "attacker not validate: !!!!!!Unit.validate: AttackSkill == nil"},
      {fighter({.hp = 0}), {}, "attacker not validate: Unit.validate: max_hp <= 0"},
      {angel(9, {}), {}, "attacker not validate: Team.valid: unit == nil"},
      {dead, {.attacker_save_hp = true}, "battle init fail: unit hp or hp_limit <=0"},
      {fighter({}), {.urandom = {1, 2, 3}}, "battle init fail: Invalid algorithm urandom size."},
      {fighter({}), {.urandom = numbers}, "battle init fail: Invalid algorithm urandom size."},
      {fighter({}), {.max_tick = 2000000000}, "battle init fail: max_tick is out of range"},
      {fighter({}), buffs, "battle init fail: a buff has impossible arguments"},
  };
  for (auto& it : cases) {
    EXPECT_EQ(start(it.attacker, it.options), it.why);
    // A refused start leaves no battle behind, and run() without one, as after this loop, answers
    // with an error.
    EXPECT_EQ(engine.battle(), nullptr);
  }
  EXPECT_NE(engine.run().error, "");
}

// What a view relies on.
TEST(BattleTest, AViewFollowsUnitsAndCasts) {
  struct View : BattleBridge {
    void onStartCast(const BattleCasting& cast) override {
      // Held by pointer, so that the binding stays in its place when the vector grows. The
      // handlers below refer to it for as long as the cast changes.
      auto& binding = *casts.emplace_back(new PropertyBinding<const BattleCasting>);
      binding.registPropertyChangeHandle({CastKey::state}, [&](bool) {
        auto* data = binding.data();
        seen += std::to_string(data->state());
        if (data->state() == UnitStateCast) hits += data->getEffectsSplitBySie().at(0).hits.size();
      });
      // The call marked as first only reports the value at the start. Leaving it out puts one
      // space after each finished cast and none before it.
      binding.registPropertyChangeHandle({CastKey::remove_flag}, [&](bool first) {
        if (!first) seen += ' ';
      });
      binding.initByData(&cast);
    }
    void showEffect(const BattleUnit&, int, double change, const BattleEffect*, bool) override {
      shown.push_back(change);
    }
    void showRoleDieAction(const BattleUnit& unit) override { died = unit.guid(); }
    std::vector<std::unique_ptr<PropertyBinding<const BattleCasting>>> casts;
    std::string seen;
    size_t hits = 0;
    std::vector<double> shown;
    int died = 0;
  } view;
  // Declared after the view and so destroyed before it: the view outlives the fight that calls it.
  SimWorld world;
  fight(world.engine(), {fighter({.power = 60, .agility = 20})}, {fighter({.power = 30})}, {}, &view);
  int changes = 0;
  world.engine().battle()->team(SideDefender).at(1)->addPropertyChangeHandle(&view, [&](auto all) {
    for (auto& it : all) changes += it.key == K::hp;
  });
  world.engine().run();
  EXPECT_EQ(view.seen, "23450 23450 23450 ");
  EXPECT_EQ(view.hits, 3u);
  // The same fight as in the first test. The view gets the full force of the last blow, 60, though
  // only 40 hp were left to take.
  EXPECT_EQ(view.shown, (std::vector<double>{-60, -30, -60}));
  EXPECT_EQ(view.died, 2);
  EXPECT_EQ(changes, 2);
}

// Tools may send somebody into a running fight, and put a kept unit back as it was.
TEST(BattleTest, WhoeverJoinsLateFightsAndCounts) {
  SimWorld world;
  BattleEngine& engine = world.engine();
  Battle& battle = fight(engine, {fighter({.hp = 40, .power = 5})}, {fighter({.power = 30})});
  // Both sides are in the middle of their strikes when the helper comes. The first hero has 40 hp
  // against blows of 30, so he falls at the second one and the win is up to the helper.
  for (int tick = 0; tick < 5; ++tick) engine.fightProgress();
  auto helper = engine.newUnit(fighter({.place = 2, .hp = 500, .power = 60}), SideAttacker);
  battle.addUnit(helper);
  EXPECT_EQ(engine.aim(*helper), battle.team(SideDefender).at(1));
  EXPECT_TRUE(engine.run().attackerWin) << "though the first one fell";
  std::string kept = helper->ToSaveDetail();
  Ref<BattleTeam> next = new BattleTeam();
  // The unit has to stand at its place before the saved text is put back into it. Saving it once
  // more and comparing the texts covers everything that the text holds.
  next->add(engine.newUnit(fighter({.place = 2, .hp = 500}), SideAttacker));
  next->FromSaveDetail(2, kept);
  EXPECT_EQ(next->at(2)->ToSaveDetail(), kept);
}

}  // namespace zaro
