/*
 * Makes worlds, fights and damaged fights by dice for tests that need many of them. First the
 * tables are filled with spells, effects, buffs, npcs and angels in fixed ranges of entries;
 * fights are then drawn from the same ranges, and a spoiled fight is a drawn one with a few fields
 * overwritten. All chance comes from the dice handed down, so a seed repeats its fights exactly.
 * That makes the order and number of draws part of the result: one more draw changes whatever
 * follows it.
 */
#include "sim/random_fights.h"

namespace zaro {

namespace {

// Entries in the world: heroes' spells by kind, then passive auras, buffs and fighters.
constexpr int kInitiative = 1000, kAux = 2000, kStrike = 3000, kAura = 4000, kBuff = 5000, kNpc = 6000;
// How many entries follow each start above. Effects, npcs and fighters refer to entries by these
// counts, so they must match what fillWorld creates and stay small enough to keep the ranges
// apart.
constexpr int kSpells = 60, kStrikes = 10, kAuras = 20, kBuffs = 90, kNpcs = 40;

// Repeats make a type come up more often: 1 and 20 stand here four times each among 26.
const std::vector<int> kEffects = {1,  1,  1,  1,  2,  2,  3,  4,  5,  6,  7,  8,  9,
                                   10, 11, 13, 14, 20, 20, 20, 20, 51, 52, 60, 61, 62};
// All below 1000, since 2000 is added where an effect should turn to the caster's own side.
const std::vector<int> kRanges = {104, 105, 106, 111, 113, 121, 122, 123, 150, 151, 152, 160, 170, 180, 181, 182,
                                  190, 191, 211, 220, 224, 250, 251, 252, 260, 280, 281, 282, 290, 310, 311, 313,
                                  314, 321, 322, 323, 324, 350, 351, 352, 360, 380, 381, 382, 390, 999};
// Not drawn but taken in turn, so each type surely occurs: 90 buffs go through these 32 twice, and
// through the first 26 a third time.
const std::vector<int> kBuffTypes = {1,  1,  1,  1,  1,  2,  3,  4,  5,  6,  7,  8,  11, 12,  13,  14,
                                     14, 15, 16, 18, 19, 21, 22, 23, 24, 25, 26, 27, 41, 100, 100, 101};
const std::vector<int> kAttributes = {1,  2,  3,   4,   5,   6,   8,   9,   10,  11,  12,  13,  14,  16,  20, 21, 22,
                                      23, 24, 26,  30,  32,  33,  40,  50,  51,  60,  61,  62,  63,  64,  65, 70, 71,
                                      91, 93, 103, 104, 105, 106, 107, 108, 109, 110, 111, 130, 131, 132, 143};

// Type and range come first because the columns depend on them. The arguments that follow are
// chosen to suit the type, so that most effects do something.
SimWorld::Columns effectColumns(Dice& dice) {
  int type = dice.of(kEffects);
  int range = dice.of(kRanges);
  // Values in a braced list are evaluated from left to right, so the draws inside it happen in the
  // same order with each compiler. As arguments of an ordinary call they would not.
  SimWorld::Columns columns = {
      {"effect_type", type},
      {"target", type == EFFECT_HEAL || (type == EFFECT_BUFF && dice.chance(50)) ? 2000 + range : range},
      {"chance", dice.chance(80) ? 1 : dice.share(20, 90)},
      {"speed", dice.chance(50) ? dice.roll(100, 900) : 0},
      {"delay", dice.roll(0, 12)},
      {"interrupt", dice.chance(10)},
      {"hit_rate_add", dice.share(0, 20)},
      {"crit_rate_add", dice.share(0, 20)},
      {"spell_damage_add_scale", dice.share(50, 200)},
      {"spell_damage_add_value", dice.roll(0, 100)},
      {"caster_level_add_scale", dice.chance(20) ? 0.01 : 0},
      {"damage_limit", dice.chance(20) ? dice.share(100, 500) : 0},
      {"live_by_giver", dice.chance(30)},
      {"options", dice.of(std::vector<const char*>{"", "", "no_defence", "no_miss,no_block"})}};
  auto arg = [&](const char* name, double value) { columns.push_back({name, value}); };
  // Types without a case, such as the buff, get no arguments here.
  switch (type) {
    case EFFECT_DAMAGE:
    case EFFECT_HEAL:
    case EFFECT_VOLLEY:
      arg("arg0", dice.roll(1, 4));
      arg("arg1", dice.share(0, 10));
      arg("arg2", dice.share(0, 10));
      arg("arg3", dice.roll(0, 6));
      arg("arg4", dice.roll(0, 9));
      arg("arg12", dice.roll(0, 1));
      break;
    case EFFECT_DRAIN: arg("arg0", dice.share(10, 60)); break;
    case EFFECT_ENERGY:
    case EFFECT_SHARED_ENERGY:
      arg("arg0", dice.roll(-30, 30));
      // The second range always has the 2000 added.
      arg("arg1", 2000 + dice.of(kRanges));
      arg("arg2", dice.share(10, 90));
      break;
    case EFFECT_DAMAGE_BY_ATTRIBUTE:
      arg("arg0", dice.roll(1, 6));
      arg("arg1", dice.share(0, 50));
      break;
    case EFFECT_DAMAGE_BY_OWN_HP:
    case EFFECT_DAMAGE_BY_TARGET_HP:
      arg("arg0", 3);
      arg("arg1", 0.1);
      arg("arg2", 0.3);
      arg("arg3", 0.9);
      break;
    case EFFECT_CLEAR_BUFFS:
      arg("arg0", dice.roll(1, 4));
      arg("arg1", dice.roll(0, 3));
      break;
    case EFFECT_BARRAGE:
      arg("arg0", 1);
      arg("arg1", dice.roll(1, 4));
      arg("arg2", 0.01);
      arg("arg3", 0.05);
      break;
    case EFFECT_CHAIN:
      arg("arg0", dice.roll(1, 4));
      arg("arg1", 0.1);
      arg("arg3", 0.2);
      arg("arg4", dice.roll(0, 10));
      arg("arg6", 0.5);
      arg("arg8", dice.roll(0, 5));
      arg("arg9", 1.5);
      break;
    case EFFECT_ONE_OF_THREE:
      // arg0, arg3 and arg11 decide among the three outcomes. The others serve the outcomes
      // themselves: arg2 goes with the first, arg5 with the second, and the buff of the third is
      // added after the switch.
      arg("arg0", 0.2);
      arg("arg3", 1);
      arg("arg11", 2);
      arg("arg2", 200);
      arg("arg1", 1);
      arg("arg5", 15);
      break;
    case EFFECT_SUMMON_ALIKE:
    case EFFECT_SUMMON:
    case EFFECT_FORM_ALIKE:
    case EFFECT_FORM:
      for (const char* name : {"arg0", "arg1", "arg2"}) arg(name, dice.share(30, 120));
      arg("arg9", dice.roll(0, 1));
      arg("arg10", dice.roll(0, 1));
      arg("arg11", dice.roll(0, 4));
      // An npc that fillWorld creates, so the call doesn't fail for want of one.
      arg("arg12", kNpc + dice.roll(0, kNpcs - 1));
      break;
  }
  // The meaning of arg12 hangs on the type: here a buff, for summons and forms an npc, for plain
  // damage just 0 or 1. Keep these types out of the cases above, or they would get the column
  // twice.
  if (type == EFFECT_ONE_OF_THREE || type == EFFECT_BUFF) arg("arg12", kBuff + dice.roll(0, kBuffs - 1));
  return columns;
}

SimWorld::Columns buffColumns(Dice& dice, int type) {
  // Only 46 nodes for 90 buffs, so many share one and meet at different or equal levels on the
  // same unit. Whether a buff is a control follows from its type and takes no draw.
  SimWorld::Columns columns = {{"node", kBuff + dice.roll(0, kBuffs / 2)},
                               {"level", dice.roll(1, 3)},
                               {"max_stack", dice.roll(1, 3)},
                               {"per_stack", dice.roll(1, 2)},
                               {"duration", dice.roll(1, 5)},
                               {"debuff", dice.chance(50)},
                               {"control", type >= 21 && type <= 24},
                               {"can_cleanup", dice.chance(60)},
                               {"live_by_giver", dice.chance(20)},
                               {"hit_correct", dice.chance(30)}};
  auto args = [&](std::vector<double> values) {
    static const char* names[] = {"args0", "args1", "args2", "args3", "args4", "args5"};
    // There are six names, and no case below passes more than six values. A longer list would read
    // past the end of the names.
    for (size_t i = 0; i < values.size(); ++i) columns.push_back({names[i], values[i]});
  };
  // A type without a case keeps its columns but gets no arguments.
  switch (type) {
    case BattleBuffInfo::EFF_SHUXING:
      args({double(dice.of(kAttributes)), dice.share(-30, 50), dice.share(-20, 40), dice.share(0, 40)});
      break;
    case BattleBuffInfo::EFF_DAMAGE:
    case BattleBuffInfo::EFF_LIUXUE:
    case BattleBuffInfo::EFF_ZHUOSHAO:
    case BattleBuffInfo::EFF_HEAL:
      args({dice.share(1, 5), 10, dice.share(0, 30), 0.1, 5, double(dice.roll(0, 2))});
      break;
    case BattleBuffInfo::EFF_NUQI: args({double(dice.roll(-20, 20)), 1}); break;
    case BattleBuffInfo::EFF_WEAK_UNDER:
    case BattleBuffInfo::EFF_STRONG_UNDER: args({90, 0.5, 0, dice.share(-40, 40)}); break;
    case BattleBuffInfo::EFF_CHANGE_SPELL_TARGET:
      // The last value is one of the created spells, so the change always names something that
      // exists.
      args({0, double(dice.of(kRanges)), 0, 0, 0, double(kInitiative + dice.roll(0, kSpells - 1))});
      break;
    case BattleBuffInfo::EFF_FUHUO: args({dice.share(20, 100), double(dice.roll(0, 2)), 0.3, 10, 20}); break;
    case BattleBuffInfo::EFF_WUDI:
    case BattleBuffInfo::EFF_MIANYI: args({double(dice.roll(0, 3))}); break;
    case BattleBuffInfo::EFF_HUDUN: args({dice.share(5, 20), 50, dice.share(0, 30), dice.share(0, 100)}); break;
    case BattleBuffInfo::EFF_FANJI:
    case BattleBuffInfo::EFF_SPELL_SP_ADD: args({dice.share(20, 80), dice.share(0, 30)}); break;
    case BattleBuffInfo::EFF_IMMUNE: args({double(dice.of(std::vector<int>{1, 2, 99}))}); break;
    case BattleBuffInfo::EFF_HUNLUAN: args({-0.3}); break;
    case BattleBuffInfo::EFF_BIANYANG: args({double(dice.roll(0, 1))}); break;
    case BattleBuffInfo::EFF_EXPLODE: args({0.2, 20}); break;
    case BattleBuffInfo::EFF_HP_ONCE: args({dice.share(-30, 30), 0, 0.1}); break;
    case BattleBuffInfo::EFF_HEALED_BY: args({dice.share(50, 150)}); break;
    case BattleBuffInfo::EFF_CHANGE_SPELL:
      args({double(dice.roll(kInitiative, kInitiative + kSpells - 1)),
            double(dice.of(std::vector<int>{10, 20, 21, 22, 23, 100, 101, 112})), dice.share(0, 30), 0, 0,
            double(dice.of(kRanges))});
      break;
    case BUFF_TYPE_DELEGATE:
      // The buff named last is drawn from the whole range. It may be created later, be of this
      // same type or even be this very buff, so chains and circles can occur.
      args({double(dice.roll(1, 3)), double(dice.roll(1, 3)), double(2000 + dice.of(kRanges)),
            double(kBuff + dice.roll(0, kBuffs - 1))});
      break;
  }
  return columns;
}

}  // namespace

void fillWorld(SimWorld& world) {
  // A seed of its own, so the world is the same for each test, whatever seed that test uses for
  // its fights.
  Dice dice(1);
  // Creates a row of spells with consecutive entries, each with a first effect and, except for
  // strikes, up to two more.
  auto spells = [&](int first, int count, int type, std::vector<int> triggers) {
    for (int entry = first; entry < first + count; ++entry) {
      // One after the other, since compilers order a call's arguments differently.
      bool runs = dice.chance(50);
      int trigger = dice.of(triggers);
      SimWorld::Columns effect = effectColumns(dice);
      // The drawn columns are replaced, but their draws have been made, so the dice stand where
      // they would for another type.
      if (type == SPELL_TYPE_STRIKE) effect = {{"delay", dice.roll(0, 5)}};
      // What a player casts by hand must always find somebody: a record doesn't tell of vain attempts.
      if (type == SPELL_TYPE_INITIATIVE) effect.push_back({"chance", 1});
      SimWorld::Columns spell = {
          {"energy", type == SPELL_TYPE_INITIATIVE ? dice.roll(50, 100) : 0},
          {"bar", dice.roll(0, 15)},
          {"aar", dice.roll(0, 20)},
          {"wait", dice.roll(0, 5)},
          {"cast_style", runs ? dice.of(std::vector<int>{11, 12, 13, 21, 22, 23, 24, 25, 31}) : 0},
          {"speed", dice.roll(150, 600)},
          {"frequency", dice.roll(1, 3)},
          {"offset", dice.roll(0, 2)},
          {"chance", type == SPELL_TYPE_INITIATIVE || dice.chance(70) ? 1 : dice.share(30, 90)}};
      world.spell(entry, type, trigger, spell, effect);
      // For strikes the number is still drawn, though the loop doesn't run.
      for (int more = dice.roll(0, 2); more > 0 && type != SPELL_TYPE_STRIKE; --more) {
        auto columns = effectColumns(dice);
        if (dice.chance(30)) columns.push_back({"target", TARGET_INHERIT});
        // Ten numbers are set aside for each spell, so extra effects never collide: 1005 can have
        // 10051 and 10052.
        world.effect(entry * 10 + more, entry, columns, type == SPELL_TYPE_PASSIVE);
      }
    }
  };
  spells(kInitiative, kSpells, SPELL_TYPE_INITIATIVE, {1});
  // A trigger listed three times comes up three times as often: 4 in a third of the draws.
  spells(kAux, kSpells, SPELL_TYPE_AUX, {4, 4, 4, 2, 3, 5, 11, 12, 13});
  spells(kStrike, kStrikes, SPELL_TYPE_STRIKE, {1});
  // Their triggers differ from those of most other spells, and only angels are handed entries from
  // this range.
  spells(kAura, kAuras, SPELL_TYPE_AUX, {5, 6});
  for (int i = 0; i < kBuffs; ++i) {
    int type = kBuffTypes[size_t(i) % kBuffTypes.size()];
    world.buff(kBuff + i, type, buffColumns(dice, type));
  }
  for (int i = 0; i < kNpcs; ++i) {
    world.npc(kNpc + i, {{"attack_type", dice.roll(1, 2)},
                         {"vocation_id", dice.roll(1, 3)},
                         {"gender", dice.roll(1, 2)},
                         {"initial_energy", dice.roll(0, 60)},
                         {"skill_order", dice.of(std::vector<const char*>{"", "2,3,1", "3,1,2,4"})},
                         {"skill0", kInitiative + dice.roll(0, kSpells - 1)},
                         {"skill1", kAux + dice.roll(0, kSpells - 1)},
                         {"normal_attack_skill", kStrike + dice.roll(0, kStrikes - 1)}});
  }
  // The three kinds from which randomUnit draws its angels. The two places have to change
  // together.
  for (int i = 0; i < 3; ++i)
    world.row("angel_info", {{"entry", 7001 + i}, {"angel_entry", 7001 + i}, {"max_energy", 100}, {"attack_type", 2}});
}

// Makes the angel for the angel's place and a hero for any other. All entries come from ranges
// that fillWorld has filled.
static ServerFightUnit randomUnit(Dice& dice, int place) {
  if (place == ANGEL_PLACE) {
    std::vector<int> spells = {kInitiative + dice.roll(0, kSpells - 1), kInitiative + dice.roll(0, kSpells - 1)};
    // An angel's first two spells are ones to cast, and whatever follows is an aura, from none to
    // six.
    for (int i = dice.roll(0, 6); i > 0; --i) spells.push_back(kAura + dice.roll(0, kAuras - 1));
    // Drawn on a line of its own: beside the level, as an argument of the same call, it would be
    // up to the compiler which of the two is drawn first.
    int kind = 7001 + dice.roll(0, 2);
    return angel(kind, spells, dice.roll(1, 60));
  }
  std::vector<int> spells = {kInitiative + dice.roll(0, kSpells - 1)};
  // 0 leaves the slot empty, so the spells behind it keep their places.
  for (int i = 0; i < 3; ++i) spells.push_back(dice.chance(80) ? kAux + dice.roll(0, kSpells - 1) : 0);
  ServerFightUnit unit = fighter({.place = place,
                                  .hp = double(dice.roll(800, 4000)),
                                  .power = double(dice.roll(80, 400)),
                                  .spells = spells,
                                  .npc = kNpc + dice.roll(0, kNpcs - 1),
                                  .defence = double(dice.roll(0, 80)),
                                  .level = dice.roll(1, 90)});
  UnitAttributes& it = *unit.unit;
  it.agility = dice.roll(1, 500);
  // Magic follows power, and its defence the other one, so both kinds of attack are equally strong
  // and no unit is helpless through its kind.
  it.magic = it.power;
  it.magic_defence = it.defence;
  it.hit_rate = dice.share(90, 110);
  it.duck_rate = dice.share(0, 20);
  it.crit_rate = dice.share(0, 30);
  it.block_rate = dice.share(0, 30);
  it.crit_base = dice.roll(0, 200);
  it.tenacity_base = dice.roll(0, 200);
  it.treat_damage_add_scale = dice.share(0, 30);
  it.hp_recovery = dice.roll(0, 50);
  it.rage_recovery = dice.roll(0, 20);
  return unit;
}

RandomFight randomFight(Dice& dice) {
  RandomFight fight;
  for (auto* side : {&fight.attackers, &fight.defenders}) {
    // Place 1 is always filled, so neither side is ever empty. It also takes no chance draw, since
    // the test before it already decides.
    for (int place = 0; place < TEAM_MAX_UNIT_SIZE; ++place)
      if (place == 1 || dice.chance(85)) side->push_back(randomUnit(dice, place));
  }
  // A full circle of numbers from 0 to 9999, which is what a fight accepts.
  for (int i = 0; i < BattleAlthm::MAX_URANDOM_SIZE; ++i) fight.options.urandom.push_back(uint32_t(dice.roll(0, 9999)));
  fight.options.mode = dice.roll(0, 1);
  // One fight in five gives one place of the attackers a buff from outside the tables together
  // with one from inside.
  if (dice.chance(20)) {
    fight.options.attackerBuffs = {
        {dice.roll(1, 6),
         {{.duration = 9, .type = BattleBuffInfo::EFF_SHUXING, .args = {UNIT_ATTR_POWERMAGIC, 0.2}}},
         {kBuff}}};
  }
  if (dice.chance(10)) fight.options.angelTrayBuffs = {0, 0, 0.1, 0.2, 0.1};
  return fight;
}

// Begins with a sound fight and overwrites one to six things in it. Most of the record stays
// believable, so a good part of these fights gets past the first checks and breaks, if at all,
// further in. Strokes may fall on the same field twice.
RandomFight spoiledFight(Dice& dice) {
  RandomFight fight = randomFight(dice);
  // Half the time an edge value: signs, the limits of 8, 16 and 32 bits, infinity or no number at
  // all. Otherwise something almost ordinary, which is more likely to be let through.
  auto absurd = [&]() -> double {
    static const std::vector<double> numbers = {0,   -1,  1e9,   -1e9,         1e12,  -1e12,     0.5,
                                                255, 256, 65536, 4294967296.0, 1e300, 0.0 / 0.0, 1.0 / 0.0};
    return dice.chance(50) ? dice.of(numbers) : dice.roll(-1000, 100000);
  };
  // The shift spreads the values over all sizes. Without it nearly all would be huge: shifted by
  // 31 only 0 or 1 is left, while unshifted the result can be negative as an int.
  auto number = [&] { return int(uint32_t(dice.next()) >> dice.roll(0, 31)); };
  auto& options = fight.options;
  for (int i = dice.roll(1, 6); i > 0; --i) {
    auto& units = dice.chance(50) ? fight.attackers : fight.defenders;
    // Needs a side with at least one unit, which place 1 guarantees.
    auto& unit = units[size_t(dice.roll(0, int(units.size()) - 1))];
    switch (dice.roll(0, 12)) {
      // Never empty, so the first number can still be overwritten below. A size above the usual
      // one is filled up with zeros.
      case 0: options.urandom.resize(size_t(dice.roll(1, 100))); break;
      case 1: options.urandom[0] = uint32_t(number()); break;
      case 2: unit.refer = number(); break;
      case 3: unit.type = dice.roll(-1, 6); break;
      case 4: unit.position = dice.roll(-2, 9); break;
      case 5: unit.level = number(); break;
      case 6: {
        // One entry for all slots, up to twelve of them. The range covers the created spells, the
        // gaps between them and zero.
        int count = dice.roll(0, 12), entry = dice.roll(0, 5000);
        unit.spells.assign(size_t(count), entry);
        break;
      }
      case 7: {
        // Treats the attributes as a row of doubles, so that any of them can be hit without being
        // named, including ones added later. This holds only while the struct contains nothing but
        // doubles.
        auto* values = reinterpret_cast<double*>(&*unit.unit);
        values[dice.roll(0, int(sizeof(UnitAttributes) / sizeof(double)) - 1)] = absurd();
        break;
      }
      case 8:
        unit.hp = absurd();
        unit.energy = absurd();
        options.attacker_save_hp = true;
        break;
      case 9:
        options.max_tick = number();
        options.max_score = number();
        options.flag = number();
        break;
      // Goes wrong in several ways at once: types and places out of range, up to eight arguments,
      // the same buff given twice, and an entry of which only the first 90 of 201 exist.
      case 10: {
        BattleClientBuff buff{.duration = number(),
                              .debuff = dice.chance(50),
                              .control = dice.chance(50),
                              .type = dice.roll(0, 140),
                              .args = {}};
        for (int k = dice.roll(0, 8); k > 0; --k) buff.args.push_back(dice.chance(60) ? dice.roll(0, 140) : absurd());
        options.defenderBuffs.push_back({dice.roll(-1, 8), {buff, buff}, {kBuff + dice.roll(0, 200)}});
        break;
      }
      case 11:
      // Shares its code with the case before, so a damaged record of commands is twice as likely
      // as any other single stroke.
      case 12:
        options.with_reporter = true;
        // The ticks never go back, and even 29 steps of 40 make only 1160, which fits into the 16
        // bits it has in a command.
        for (int k = dice.roll(1, 30), tick = 0; k > 0; --k, tick += dice.roll(0, 40)) {
          if (dice.chance(10)) {
            // One in ten is any word at all and may break the order of ticks.
            options.commands.push_back(uint32_t(dice.next()));
          } else {
            uint32_t slot = uint32_t(dice.roll(0, 7)), guid = uint32_t(dice.roll(1, 14));
            // Slot in the top byte, then the unit's number, then the tick: slot 1, unit 3 and tick
            // 40 give 0x01030028. Slots up to 7 and units up to 14 include some that the fight may
            // not have.
            options.commands.push_back(slot << 24 | guid << 16 | uint32_t(tick));
          }
        }
        break;
    }
  }
  return fight;
}

}  // namespace zaro
