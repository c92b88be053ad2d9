// Skills, strikes and auras: the words of skills.csv become spells, their effects and buffs, with a text that tells the
// numbers.
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <stdexcept>

#include "pack/rules/each_row.h"
#include "pack/rules/rules.h"
#include "sim/battle_define.h"
#include "sim/rule_names.h"
#include "tables/row_kinds.h"

namespace zaro::pack {
namespace {

// SpellRules asks just whether the owner is an Angel. An angel's blows and burns are written as
// flat amounts, those of heroes and monsters as shares of their own attack, and the upgrade price
// sits on another level's row.
enum class Owner { Hero, Angel, Monster };

constexpr const char* kDashes = "3140000";  // the view of a caster who goes from target to target himself

// docs/battle-tables.md lists the codes of targets and cast styles, and what effects and buffs take as arguments.
constexpr int kItself = 2104, kOwnSide = 2999;
constexpr int kRunToTarget = 11, kRunToFront = 24;
// Codes from 2000 up name the caster's own side, such as 2104 and 2999. Pass the target of the
// skill, not of an effect: an effect that names no target holds 0, which would count as an enemy.
bool aimsAtEnemies(int target) { return target < 2000; }

// One effect as written: "damage 1.5 2 ?0.3 @2104". "x3": it comes on top of itself, three times at the most. "!": it
// ends when its giver falls. "every 3 up attack 0.2 1 @2999" comes again and again.
struct Effect {
  std::string verb;
  // What stands after the verb, without the marks ?, @, x and !. The meaning of a place depends on
  // the verb: for "up" it is attribute, change, rounds.
  std::vector<std::string> words;
  double chance = 1;
  // A target of 0 means that none was named, and every of 0 that the effect comes once. addEffect
  // and describe then fall back on the skill or on the effect before.
  int target = 0, stack = 1, every = 0;
  bool dies = false;
  // A missing word gives the other value, so a buff without a length can pass 99 here and count as
  // lasting.
  double number(size_t i, double otherwise = 0) const { return i < words.size() ? toNumber(words[i]) : otherwise; }
  bool is(std::initializer_list<const char*> verbs) const {
    return std::any_of(verbs.begin(), verbs.end(), [this](const char* it) { return verb == it; });
  }
  // Blows grow faster with the level, may miss, since the other effects get the option no_miss,
  // and read "对" in the text. A new verb that does damage belongs in this list too.
  bool isBlow() const { return is({"damage", "volley", "drain", "execute", "might", "outrun", "barrage"}); }
  bool isCall() const { return is({"summon", "form"}); }
};

// When a skill is cast, as written: "round 2/3 ?0.7 +15": not always, and 15 ticks later.
struct Moment {
  const char* words;
  int trigger;
  const char* text;  // "$": how many of them
  // For "round 2/3", frequency is 3 and offset 2; with a single number, as in "round 3", offset
  // stays 0. wait holds the ticks after "+".
  int frequency = 0, offset = 0, wait = 0;
  double chance = 1;
};
// The words are compared whole, so the order of the rows doesn't matter and "strike" can't catch
// "after strike". "round" and "turn" share a trigger and differ in what the player reads.
constexpr Moment kMoments[] = {
    {"energy", SPELL_TRIGGER_INITIATIVE, "怒气满时施放"},
    {"with energy", SPELL_TRIGGER_BY_INITIATIVE_NO_ACTION, "与怒气技能一同施放"},
    {"after energy", SPELL_TRIGGER_BY_INITIATIVE_ACTION, "怒气技能之后追加施放"},
    {"round", SPELL_TRIGGER_ROUND, "每$回合施放一次"},
    {"turn", SPELL_TRIGGER_ROUND, "轮流施放"},
    {"aura", SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION, "战斗开始时生效"},
    {"start", SPELL_TRIGGER_BEFORE_FIGHT, "战斗开始时生效"},
    {"strike", SPELL_TRIGGER_BY_STRIKE_NO_ACTION, "每$次普通攻击触发"},
    {"after strike", SPELL_TRIGGER_BY_STRIKE_ACTION, "每$次普通攻击后追加施放"},
    {"instead of strike", SPELL_TRIGGER_BY_STRIKE_REPLACE, "从第$次普通攻击起，改为施放此技能"}};

// Takes the marks ? and + out first, then cuts the rest at its first digit. "round 2/3 ?0.7 +15"
// leaves " round 2/3", which gives the words "round" and the numbers 2 and 3, with chance 0.7 and
// wait 15.
Moment momentOf(const std::string& when) {
  double chance = 1;
  int wait = 0;
  std::string plain;
  for (auto& word : split(when, " ")) {
    if (word[0] == '?') chance = toNumber(word.substr(1));
    else if (word[0] == '+') wait = int(toInt(word));
    else plain += " " + word;
  }
  // The marks must be gone by now, or the digits of "?0.7" would be taken for the count. Without a
  // digit this is npos, and the substr below takes the whole text.
  size_t number = plain.find_first_of("0123456789");
  std::string words = trim(plain.substr(0, number));
  // A copy, because the table is constant and the chance, wait and numbers of this one skill are
  // filled in.
  for (Moment moment : kMoments) {
    if (words != moment.words) continue;
    moment.chance = chance;
    moment.wait = wait;
    if (number != std::string::npos) {
      auto rounds = split(plain.substr(number), "/");
      moment.frequency = int(toInt(rounds.back()));
      if (rounds.size() > 1) moment.offset = int(toInt(rounds[0]));
    }
    return moment;
  }
  throw std::runtime_error("nothing is cast " + when);
}

struct Skill {
  Owner owner;
  // The family of the skill: its levels have the entries node * 100 + level. The last digit is the
  // slot, which makeLevel uses for the price and the buff of "empower" to find slot 0.
  int64_t node;
  std::string name, icon;
  Moment moment;
  // Empty, a word such as "bolt" or "burst", "feet" with a number, or the number of a visual that
  // flightOf knows. A part "to ..." has been cut off by skillOf.
  std::string view;
  // Points into the world, which must outlive the skill. addView looks at it just for skills aimed
  // at enemies.
  const Row* element;
  int target;
  std::vector<Effect> effects;
  int style = 0;  // where the caster runs to: a cast style of the battle, 0 when it stays

  // What works from the start of the fight has no bars, no hit visual and no delay.
  bool isSilent() const {
    return moment.trigger == SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION || moment.trigger == SPELL_TRIGGER_BEFORE_FIGHT;
  }
};

// Effects are parted by ";" and words by blanks. "damage 1.5 2 ?0.3 @2104" becomes the verb
// "damage", the words 1.5 and 2, chance 0.3 and target 2104. After the verb, a word that begins
// with x is read as a stack, so no argument may begin with that letter.
std::vector<Effect> parseEffects(const std::string& does) {
  std::vector<Effect> effects;
  for (auto& piece : split(does, ";")) {
    Effect effect;
    for (auto& word : split(trim(piece), " ")) {
      if (effect.verb.empty()) {
        effect.verb = word;
      } else if (effect.verb == "every") {
        effect.every = int(toInt(word));
        // "every 3 up attack 0.2 1" first has the verb "every". Once the 3 is taken the verb is
        // emptied, so that "up" becomes the verb and the remaining words are its arguments.
        effect.verb.clear();
      } else if (word == "!") {
        effect.dies = true;
      } else if (word[0] == '?') {
        effect.chance = toNumber(word.substr(1));
      } else if (word[0] == '@') {
        effect.target = int(toInt(word.substr(1)));
      } else if (word[0] == 'x') {
        effect.stack = int(toInt(word.substr(1)));
      } else {
        effect.words.push_back(word);
      }
    }
    effects.push_back(effect);
  }
  return effects;
}

struct Attribute {
  const char* word;
  int id;
  bool share;  // a share of the attribute, else added to a rate
  const char* name;
};
// In the buff row, the change of a share goes to args[1] and that of a rate to args[2]. The word
// is what skills are written with, the last column what the player reads.
constexpr Attribute kAttributes[] = {
    {"attack", UNIT_ATTR_POWERMAGIC, true, "攻击"},       {"defence", UNIT_ATTR_DEFENCEALL, true, "防御"},
    {"hp", UNIT_ATTR_MAX_HP, true, "生命上限"},           {"speed", UNIT_ATTR_AGILITY, true, "敏捷"},
    {"crit", UNIT_ATTR_CRIT_RATE, false, "暴击率"},       {"dodge", UNIT_ATTR_DUCK_RATE, false, "闪避率"},
    {"block", UNIT_ATTR_BLOCK_RATE, false, "格挡率"},     {"hit", UNIT_ATTR_HIT_RATE, false, "命中率"},
    {"tenacity", UNIT_ATTR_TENACITY_RATE, false, "韧性"}, {"healing", RULE_HEALING_TAKEN, true, "受到的治疗"}};

const Attribute& attributeOf(const std::string& word) {
  for (auto& attribute : kAttributes)
    if (attribute.word == word) return attribute;
  throw std::runtime_error("no attribute " + word);
}

std::string targetName(int code) {
  static const std::map<int, std::string> names = {
      {104, "对位敌人"},        {105, "前方敌人"},        {113, "后排一名敌人"},   {150, "生命最低的敌人"},
      {160, "攻击最高的敌人"},  {180, "怒气最高的敌人"},  {190, "随机一名敌人"},   {290, "随机两名敌人"},
      {390, "随机三名敌人"},    {220, "一列敌人"},        {224, "正前方一列敌人"}, {310, "一排敌人"},
      {311, "敌方前排"},        {313, "敌方后排"},        {999, "敌方全体"},       {2104, "自己"},
      {2150, "生命最低的队友"}, {2160, "攻击最高的队友"}, {2311, "己方前排"},      {2350, "生命最低的三名队友"},
      {2390, "三名队友"},       {2999, "己方全体"}};
  auto found = names.find(code);
  // A skill can't name a target in its text without words for it here, so a new code needs a line
  // in this table before it can be used.
  if (found == names.end()) throw std::runtime_error("no words for target " + std::to_string(code));
  return found->second;
}

// Small shares have two decimals, so that every level shows.
std::string percent(double share) {
  // 0.1234 becomes 12.34% and 0.2346 becomes 23.5%. %g drops zeros at the end, so 1.5 reads 150%.
  double parts = share < 0.2 ? 100 : 10;
  return format("%g%%", std::round(share * 100 * parts) / parts);
}

// How long an effect with an own visual takes from release to the hit, in ticks.
int flightOf(int view) {
  static const std::map<int, int> ticks = {{901000, 32},  {902000, 16},  {1030000, 12}, {1070000, 20},  {1080000, 18},
                                           {2010000, 30}, {2020000, 30}, {2031000, 18}, {2040000, 24},  {2050000, 10},
                                           {2051000, 8},  {2100000, 16}, {2110000, 20}, {3010000, 24},  {3030001, 20},
                                           {3080000, 30}, {3081000, 30}, {3100000, 15}, {3110000, 26},  {3120000, 15},
                                           {3140000, 10}, {3143100, 20}, {9410000, 14}, {10070000, 20}, {10070100, 20}};
  auto found = ticks.find(view);
  // The delay of the blow comes from this table, so a visual that isn't in it stops the making of
  // the tables instead of landing at a wrong moment.
  if (found == ticks.end()) throw std::runtime_error("no visual " + std::to_string(view));
  return found->second;
}

// Turns skills into rows of spell_info, spell_initiative_effect and buff_info. The numbers of
// effects and buffs run on from skill to skill, so one object must serve all of them: a second one
// would give the same entries again.
class SpellRules {
 public:
  SpellRules(const World& world, TableRows& tables) : world_(world), tables_(tables) {}

  // Goes up from level 1. Buffs that are alike at all levels are written on the first pass and
  // merely found again on the later ones.
  void make(const Skill& skill, int levels) {
    for (int level = 1; level <= levels; ++level) makeLevel(skill, level, levels);
  }

 private:
  // An angel has no attack of its own, so its level stands for it.
  static double angelAttack(int level) { return 60 * usualStrength(level); }

  // By how much an effect is stronger than at level 1.
  static double growth(const Effect& effect, int level) {
    // At level 11 a blow has 1 + 0.012 * 10 = 1.12 times its first strength, while a shield has
    // 1.08 times. Rows and texts both take their factor from here, so that they agree.
    bool more = effect.isBlow() || effect.isCall() || effect.is({"heal", "wish", "energy", "inspire"});
    return 1 + (more ? 0.012 : 0.008) * (level - 1);
  }
  // The hp that each neighbour loses when a doomed unit falls: the same for a soldier and a giant.
  static double doomOf(const Effect& effect, int level) { return std::round(effect.number(0) * angelAttack(level)); }

  void makeLevel(const Skill& skill, int level, int levels) {
    // Two digits are left for the level, so it must stay below 100. spellEntry and monsterSpell
    // count in the same way and must change together with this line.
    int64_t entry = skill.node * 100 + level;
    std::string text = describe(skill, level);
    // The level is praised as stronger just when the player can read a difference from the level
    // before. Level 1 has none before it.
    bool grows = level > 1 && text != describe(skill, level - 1);
    const Moment& moment = skill.moment;
    bool initiative = moment.trigger == SPELL_TRIGGER_INITIATIVE;
    double slot = double(skill.node % 10);
    // The cast comes before the division, so the price is cut down to a multiple of ten. In slot 0
    // level 2 gives 144.4 and costs 140; in slot 2 it is 144.4 * 1.3 = 187.7 and costs 180.
    int cost = int((80 + 22 * std::pow(level, 1.55)) * (1 + 0.15 * slot)) / 10 * 10;
    bool angel = skill.owner == Owner::Angel;
    // An angel's row names the price of the next level, a hero's that of its own.
    int priced = angel ? (level < levels ? cost : 0) : level > 1 ? cost : 0;
    tables_.add("spell_info", {{"entry", entry},
                               {"node", skill.node},
                               {"level", level},
                               {"next", level < levels ? entry + 1 : 0},
                               {"name", skill.name},
                               {"icon", skill.icon},
                               {"type", initiative ? SPELL_TYPE_INITIATIVE : SPELL_TYPE_AUX},
                               {"trigger", moment.trigger},
                               {"energy", initiative ? 1000 : 0},
                               {"wait", moment.wait},
                               {"bar", skill.isSilent() ? 0
                                       : initiative     ? 14
                                                        : 8},
                               {"aar", skill.isSilent() ? 0 : 8},
                               {"cast_style", skill.style},
                               {"speed", skill.style ? 350 : 0},
                               {"frequency", moment.frequency},
                               {"offset", moment.offset},
                               {"chance", moment.chance},
                               {"upgrade_cost", priced},
                               {"description1", text},
                               {"description2", tell(moment)},
                               {"description3", "0"},
                               {"levelup_desc", grows ? skill.name + "效果提升" : std::string("0")},
                               {"play_sound", "0"},
                               {"hit_sound", "0"}});
    // Must go in order: the first effect sets flight_, from which those after it take their delay
    // and speed.
    for (size_t i = 0; i < skill.effects.size(); ++i) addEffect(skill, i, level, entry);
  }

  // The verb decides the effect type and what the thirteen arguments mean; those not set stay 0.
  // Buffs are written on the way, as their entry goes into args[12].
  void addEffect(const Skill& skill, size_t index, int level, int64_t spell) {
    const Effect& effect = skill.effects[index];
    double args[13] = {}, scale = 0, value = 0;
    int type = EFFECT_DAMAGE;
    // strength has meaning for verbs whose first word is an amount. For a call that word is the
    // monster's entry, for "up" the attribute, and those branches don't use it.
    double more = growth(effect, level), strength = effect.number(0) * more;
    // "damage 1.5 3" calls this with first 3 and 7 ticks apart: args[0] = 3, args[3] = 7, args[4]
    // = 14. The first hit needs no tick of its own. With first at 3, the thirteen arguments have
    // room for 11 hits at the most.
    auto hits = [&](size_t word, int first, int apart) {  // repetitions and the ticks between them
      int count = int(effect.number(word, 1));
      args[0] = count;
      for (int i = 1; i < count; ++i) args[first + i - 1] = apart * i;
    };
    // Fills either value or scale and leaves the other at 0. An angel's strength is worked out
    // here as a number; for the others the battle gets a share. "heal" uses it as well.
    auto damage = [&] {
      if (skill.owner == Owner::Angel) value = strength * angelAttack(level);
      else scale = strength;
    };
    if (effect.verb == "damage") {
      // Chains and dashes reach one target after the other.
      int apart = skill.view == "2051000" ? 6 : skill.view == kDashes ? 14 : 0;
      damage();
      if (apart) {
        type = EFFECT_CHAIN;
        args[0] = 1;
        args[9] = apart;
      } else {
        hits(1, 3, 7);
      }
    } else if (effect.verb == "volley") {
      type = EFFECT_VOLLEY;
      damage();
      hits(1, 3, 6);
    } else if (effect.verb == "drain") {
      type = EFFECT_DRAIN;
      damage();
      args[0] = effect.number(1);
    } else if (effect.verb == "execute") {
      type = EFFECT_DAMAGE_BY_TARGET_HP;
      damage();
      args[0] = 4;
      // With a bonus of 0.6 the bands get 0, 0.2, 0.4 and 0.6. "might" below counts the other way
      // round, 0.6 down to 0, because its text promises more for much hp and this one more for
      // little.
      for (int band = 1; band <= 4; ++band) args[band] = effect.number(1) * (band - 1) / 3;
    } else if (effect.verb == "might") {
      type = EFFECT_DAMAGE_BY_OWN_HP;
      damage();
      args[0] = 4;
      for (int band = 1; band <= 4; ++band) args[band] = effect.number(1) * (4 - band) / 3;
    } else if (effect.verb == "outrun") {
      type = EFFECT_DAMAGE_BY_ATTRIBUTE;
      damage();
      args[0] = UNIT_ATTR_AGILITY;
      args[1] = effect.number(1);
    } else if (effect.verb == "barrage") {
      type = EFFECT_BARRAGE;
      damage();
      args[0] = effect.number(1);
      args[1] = effect.number(2);
      // "barrage 0.5 2 4" hits two to four times. Ticks are laid out for the greatest number:
      // args[4] = 6, args[5] = 12, args[6] = 18. More than 10 hits would run past the last
      // argument.
      for (int i = 1; i < int(args[1]); ++i) args[3 + i] = 6 * i;
    } else if (effect.verb == "heal") {
      type = EFFECT_HEAL;
      damage();
      args[0] = 1;
    } else if (effect.verb == "inspire") {
      type = EFFECT_SHARED_ENERGY;
      args[0] = std::round(strength);
      args[1] = kOwnSide;
      args[2] = effect.number(1);
    } else if (effect.isCall()) {
      // A call is written as monster, share, rounds or as monster, rounds. Three words thus mean
      // that the creature takes its strength from the caller. The last word is read as the length,
      // so a call needs at least two.
      bool summons = effect.verb == "summon", alike = effect.words.size() > 2;  // as strong as a share of its caller
      if (summons) type = alike ? EFFECT_SUMMON_ALIKE : EFFECT_SUMMON;
      else type = alike ? EFFECT_FORM_ALIKE : EFFECT_FORM;
      if (alike) {
        args[0] = effect.number(1) * more;
        args[1] = args[2] = 1;
      }
      args[9] = args[10] = summons;
      args[11] = toNumber(effect.words.back());
      // The entry of the creature. checkCalls reads this argument again to learn whom a spell
      // calls.
      args[12] = effect.number(0);
    } else if (effect.verb == "energy") {
      type = EFFECT_ENERGY;
      args[0] = std::round(strength);
    } else if (effect.verb == "cleanse") {
      type = EFFECT_CLEAR_BUFFS;
      args[0] = 3;  // bad ones
      args[1] = effect.number(0);
    } else if (effect.verb == "wish") {
      type = EFFECT_ONE_OF_THREE;
      args[0] = 50;
      args[1] = 1;
      args[2] = std::round(strength * angelAttack(level));
      args[3] = 25;
      args[4] = 1;
      args[5] = 300;
      args[11] = 25;
      // One of the wishes is a buff, made here as if the skill had "pig 1" among its effects.
      args[12] = double(buff(skill, {"pig", {"1"}}, level));
    } else {
      // Whatever verb is left counts as a buff. A misspelt one doesn't come this far, because
      // makeLevel describes the skill first and tell throws for a verb without words.
      type = EFFECT_BUFF;
      args[12] = double(effect.every ? order(skill, effect, level) : buff(skill, effect, level));
    }
    // In "damage 1.5; stun 1; up attack 0.2 1 @2104" the first effect goes to the skill's target,
    // the second inherits it and the third goes to 2104. An effect with "every" aims at the
    // caster, who carries the buff that gives the real one.
    int target = effect.every ? kItself : effect.target ? effect.target : index ? TARGET_INHERIT : skill.target;
    Cells row = {{"entry", ++lastEffect_},
                 {"spell", spell},
                 {"effect_type", type},
                 {"target", target},
                 {"chance", effect.chance},
                 {"spell_damage_add_scale", scale},
                 {"spell_damage_add_value", value},
                 {"interrupt", effect.verb == "stun" ? 1 : 0},
                 {"options", effect.isBlow() ? "" : "no_miss"},
                 {"flags", 0}};
    for (int i = 0; i < 13; ++i) row.emplace_back("arg" + std::to_string(i), args[i]);
    bool follows = target == TARGET_INHERIT;  // what comes with a blow lands with it
    // The visual belongs to the first effect; a later one has none, or the spell would be shown
    // again for it.
    if (!index) {
      addView(skill, effect, row);
    } else {
      row.insert(row.end(), {{"delay", follows ? flight_.delay : 0},
                             {"speed", follows ? flight_.speed : 0},
                             {"animation_type", 0},
                             {"fly_effect_id", 0},
                             {"hit_effect_id", 0},
                             {"hit_voice_id", 0}});
    }
    tables_.add("spell_initiative_effect", std::move(row));
  }

  void addView(const Skill& skill, const Effect& effect, Cells& row) {
    // The side is judged by the skill's target, not by the effect's. Skills for the own side look
    // like "heal" or "boost" whatever the element of the caster.
    bool harm = aimsAtEnemies(skill.target);
    const Row& look =
        harm ? *skill.element : world_.element(effect.verb == "heal" || effect.verb == "regen" ? "heal" : "boost");
    int animation = 0, delay = 4, speed = 0;
    int64_t fly = 0, hit = look.integer("hit"), voice = hit;
    if (skill.isSilent()) {
      hit = voice = 0;
      delay = 0;
    } else if (skill.view == "bolt") {
      animation = 3;
      fly = look.integer("bolt");
      // With a speed the flight depends on the distance, and the delay stays at 4. The views
      // without one tell the whole time to the hit in their delay.
      speed = 380;
    } else if (skill.view == "ball") {
      animation = 4;
      fly = look.integer("bolt");
      speed = 300;
    } else if (skill.view == "burst") {
      animation = 1;
      fly = look.integer("burst");
      delay = 12;
    } else if (skill.view == "once") {
      animation = 2;
      fly = look.integer("burst");
      delay = 10;
    } else if (skill.view.starts_with("feet ")) {
      // "feet 123" shows visual 123 at the target and lets nothing fly. The voice is still that of
      // the element.
      hit = toInt(skill.view.substr(5));
    } else if (!skill.view.empty()) {
      // Stands after all the words, since what is left must be a number. The same number serves as
      // animation and as what flies.
      animation = int(toInt(skill.view));
      fly = animation;
      delay = flightOf(animation);
    }
    if (animation == 3081000) fly = look.integer("burst");  // its arrow comes by itself; this is where it bursts
    flight_ = {delay, speed};
    row.insert(row.end(), {{"delay", delay},
                           {"speed", speed},
                           {"animation_type", animation},
                           {"fly_effect_id", fly},
                           {"hit_effect_id", hit},
                           {"hit_voice_id", voice}});
  }

  // Whoever acts begins his turn before his blow lands, so what strengthens the blow lasts one turn more.
  static bool countsForBlows(const Effect& effect) {
    if (!effect.is({"up", "down"})) return false;
    const std::string& attribute = effect.words.at(0);
    return attribute == "attack" || attribute == "crit" || attribute == "hit";
  }

  // The buff that an effect gives at a skill level.
  int64_t buff(const Skill& skill, const Effect& effect, int level) {
    // The numbers of these don't depend on the level, so all levels share one row with step 1. A
    // verb that uses growth or doomOf mustn't be listed, or every level would get the strength of
    // the first.
    bool alike = effect.is({"stun", "silence", "confuse", "pig", "immune", "giant", "drained", "ward", "charge",
                            "invincible", "healing", "counter", "rage", "revive"});
    int step = alike ? 1 : level;
    // Effects of one skill with the same verb and words share a buff. The stack and "!" aren't
    // part of the key, so those of the effect that comes first go into the row.
    std::string key = std::to_string(skill.node) + effect.verb + join(effect.words, " ");
    // A new key gets the next number, counted from 1; a known one keeps its own, and so the levels
    // of a buff lie side by side.
    auto [known, fresh] = buffs_.try_emplace(key, int64_t(buffs_.size()) + 1);
    // Buff number 3 at level 5 is 400305. order adds 100000 to this, so the two ranges stay apart
    // as long as no more than 1000 buffs are numbered and steps stay below 100.
    int64_t entry = 400000 + known->second * 100 + step;
    // The row exists already, from another level or effect. The entry is returned all the same, as
    // the spell needs it.
    if (!made_.insert(entry).second) return entry;

    const Row& word = World::find(world_.buffs, "word", effect.verb);
    double args[6] = {}, more = growth(effect, level);
    size_t rounds = 1;  // which word tells how long it lasts
    const std::string& verb = effect.verb;
    if (verb == "up" || verb == "down") {
      auto& attribute = attributeOf(effect.words.at(0));
      double change = effect.number(1) * more * (verb == "up" ? 1 : -1);
      args[0] = attribute.id;
      // "down defence 0.2 2" at level 1 puts -0.2 into args[1]; "up crit 0.1 2" puts 0.1 into
      // args[2].
      args[attribute.share ? 1 : 2] = change;
      rounds = 2;
    } else if (verb == "burn" || verb == "poison" || verb == "bleed" || verb == "regen") {
      // The same split as for blows: a rounded amount from an angel, a share from all others.
      if (skill.owner == Owner::Angel) args[1] = std::round(effect.number(0) * more * angelAttack(level));
      else args[2] = effect.number(0) * more;
      args[5] = 1;
    } else if (verb == "shield") {
      args[0] = effect.number(0) * more;
    } else if (verb == "guard") {
      args[0] = RULE_LESS_DAMAGE;
      args[1] = effect.number(0) * more;
    } else if (verb == "invincible") {
      args[0] = effect.number(0);
    } else if (verb == "healing") {
      args[0] = effect.number(0);
    } else if (verb == "doom") {
      args[1] = doomOf(effect, level);
    } else if (verb == "charge") {
      args[0] = effect.number(0);
      args[1] = 1;
    } else if (verb == "ward") {
      args[0] = effect.words.at(0) == "power" ? DAMAGE_TYPE_POWER : DAMAGE_TYPE_MAGIC;
    } else if (verb == "wither") {
      args[0] = -effect.number(0) * more;
      args[2] = 0.05;  // it doesn't kill
    } else if (verb == "empower") {
      // Cuts the slot off the node: 1234 becomes 1230, the family in slot 0 of the same owner. The
      // text calls it the energy skill, so that skill must have slot 0.
      args[0] = double(skill.node / 10 * 10);
      args[1] = SIE_SPELL_DAMAGE_ADD_SCALE;
      args[2] = effect.number(0) * more;
    } else if (verb == "counter" || verb == "rage") {
      args[0] = effect.number(0);
      args[1] = effect.number(1);
      rounds = 2;
    } else if (verb == "revive") {
      args[0] = effect.number(0);
      args[1] = 1;
      args[2] = effect.number(1);
      rounds = 2;
    } else {  // no numbers
      // The first word is the length itself, as in "stun 1".
      rounds = 0;
      if (verb == "pig") args[0] = 1;  // it can be hurt
    }
    // A length of 99 or more, or none at all, means lasting: such a buff can't be cleansed, has no
    // display and its text names no length.
    bool control = word.integer("control"), harmful = word.integer("debuff"), lasting = effect.number(rounds, 99) >= 99;
    // "up attack 0.2 1" gets 2 turns, while the text still says 1, the one turn that helps. A
    // lasting buff keeps its number.
    int duration = int(effect.number(rounds, 99)) + (!lasting && countsForBlows(effect));
    // Buffs that take control are grouped by their kind, all at level 1, so that those of
    // different skills share one node. The others have a node for each buff number, with the level
    // as its step.
    Cells row = {{"entry", entry},
                 {"node", control ? word.integer("kind") : 1000 + known->second},
                 {"level", control ? 1 : step},
                 {"initial_stack", 1},
                 {"per_stack", 1},
                 {"max_stack", effect.stack},
                 {"duration", duration},
                 {"debuff", int(harmful)},
                 {"control", int(control)},
                 {"can_cleanup", lasting ? 0 : 1},
                 {"live_by_giver", int(effect.dies)},
                 {"hit_correct", int(control)},
                 {"effect_type", word.integer("kind")},
                 {"displayid", lasting ? 0 : word.integer("show")},
                 {"name", word.text("name")},
                 {"quality", 1},
                 {"description", tell(effect, more, level)}};
    for (int i = 0; i < 6; ++i) row.emplace_back("args" + std::to_string(i), args[i]);
    tables_.add("buff_info", std::move(row));
    return entry;
  }

  // The buff that gives another one again and again.
  int64_t order(const Skill& skill, const Effect& effect, int level) {
    // Writes the given buff first, since this one refers to it in args3. The target goes into
    // args2, because the effect row itself aims at the caster.
    int64_t given = buff(skill, effect, level), entry = given + 100000;
    if (!made_.insert(entry).second) return entry;
    tables_.add("buff_info", {{"entry", entry},
                              {"node", entry},
                              {"level", 1},
                              {"max_stack", 1},
                              {"duration", 99},
                              {"effect_type", BUFF_TYPE_DELEGATE},
                              {"args0", effect.every},
                              {"args1", effect.every},
                              {"args2", effect.target},
                              {"args3", given},
                              {"name", skill.name},
                              {"quality", 1},
                              {"description", describe(skill, level)}});
    return entry;
  }

  static std::string tell(const Moment& moment) {
    std::string text = moment.text;
    // "round 2/3" reads "每3回合施放一次": the text tells the frequency and leaves the offset out.
    if (size_t at = text.find('$'); at != std::string::npos) text.replace(at, 1, std::to_string(moment.frequency));
    if (moment.trigger == SPELL_TRIGGER_BY_STRIKE_NO_ACTION && moment.frequency == 1) text = "普通攻击时触发";
    return moment.chance < 1 ? text + "，成功率" + percent(moment.chance) : text;
  }

  // What an effect does, without whom it reaches.
  std::string tell(const Effect& effect, double more, int level) const {
    // more must be the same factor that the row was made with, or the text would promise other
    // numbers than the battle has.
    auto strength = [&](size_t i = 0) { return percent(effect.number(i) * more); };
    auto lasts = [&](size_t i) {
      return effect.number(i, 99) >= 99 ? std::string() : format("，持续%d回合", int(effect.number(i)));
    };
    const std::string& verb = effect.verb;
    int count = int(effect.number(1, 1));
    if (verb == "damage") {
      return count > 1 ? format("连续造成%d次%s攻击的伤害", count, strength().c_str())
                       : "造成" + strength() + "攻击的伤害";
    }
    if (verb == "volley") return format("施放%d次攻击，每次造成%s攻击的伤害", count, strength().c_str());
    if (verb == "execute") return "造成" + strength() + "攻击的伤害，目标生命越低伤害越高";
    if (verb == "might") return "造成" + strength() + "攻击的伤害，自身生命越高伤害越高";
    if (verb == "outrun") return "造成" + strength() + "攻击的伤害，敏捷高出目标越多，伤害越高";
    if (verb == "barrage")
      return format("连续造成%d至%d次%s攻击的伤害", int(effect.number(1)), int(effect.number(2)), strength().c_str());
    if (verb == "drain")
      return "造成" + strength() + "攻击的伤害，并将其中" + percent(effect.number(1)) + "化为自己的生命";
    if (verb == "heal") return "恢复相当于攻击" + strength() + "的生命";
    // Rounded as in addEffect, so that text and row name the same points. A negative amount reads
    // as a loss, without its sign.
    int energy = int(std::round(effect.number(0) * more));
    if (verb == "energy") return format(energy > 0 ? "获得%d点怒气" : "失去%d点怒气", std::abs(energy));
    if (verb == "inspire") return format("获得%d点怒气，全队再各得其中的", energy) + percent(effect.number(1));
    if (effect.isCall()) {
      std::string name = World::find(world_.monsters, "entry", effect.words.at(0)).text("name");
      std::string share = effect.words.size() > 2 ? "，实力为自己的" + strength(1) : "";
      return (verb == "summon" ? "召唤" + name + "助战" : "化身为" + name) + share + lasts(effect.words.size() - 1);
    }
    if (verb == "cleanse") return "解除" + effect.words[0] + "个减益效果";
    if (verb == "wish") return "降下三愿之一：造成" + strength() + "攻击的伤害、夺走怒气或变成小猪";
    if (verb == "burn") return "陷入灼烧，每回合受到" + strength() + "攻击的伤害" + lasts(1);
    if (verb == "poison") return "中毒，每回合受到" + strength() + "攻击的伤害" + lasts(1);
    if (verb == "bleed") return "流血，每回合受到" + strength() + "攻击的伤害" + lasts(1);
    if (verb == "regen") return "每回合恢复相当于攻击" + strength() + "的生命" + lasts(1);
    if (verb == "shield") return "获得护盾，可吸收相当于生命上限" + strength() + "的伤害" + lasts(1);
    if (verb == "guard") return "受到的伤害降低" + strength() + lasts(1);
    if (verb == "invincible")
      return effect.words[1] + "回合内，抵挡下" + (effect.words[0] == "1" ? "一" : effect.words[0]) + "次攻击";
    if (verb == "counter") return "被普通攻击时有" + percent(effect.number(0)) + "几率反击" + lasts(2);
    if (verb == "rage") return "行动时有" + percent(effect.number(0)) + "几率获得怒气" + lasts(2);
    if (verb == "revive") return "阵亡时有" + percent(effect.number(0)) + "几率重生";
    if (verb == "immune") return "免疫控制" + lasts(0);
    if (verb == "ward") return (effect.words[0] == "power" ? "免疫物理伤害" : "免疫魔法伤害") + lasts(1);
    if (verb == "healing") {
      // The word is a factor: 0.7 reads as 30% less healing and 1.2 as 20% more.
      double factor = effect.number(0);
      return "受到的治疗" + (factor < 1 ? "降低" + percent(1 - factor) : "提升" + percent(factor - 1)) + lasts(1);
    }
    if (verb == "drained") return "无法获得怒气" + lasts(0);
    if (verb == "doom") {
      return format("背负厄运%d回合，若阵亡则身旁同伴各失去%d点生命", int(effect.number(1)),
                    int(doomOf(effect, level)));
    }
    if (verb == "charge") return "每回合获得" + effect.words[0] + "点怒气" + lasts(1);
    if (verb == "wither") return "立即失去生命上限的" + strength();
    if (verb == "empower") return "怒气技能的伤害提升" + strength() + lasts(1);
    if (verb == "giant") return "身形变得巨大" + lasts(0);
    if (verb == "pig") return "变成小猪" + effect.words[0] + "回合";
    if (verb == "stun") return "眩晕" + effect.words[0] + "回合";
    if (verb == "silence") return "沉默" + effect.words[0] + "回合";
    if (verb == "confuse") return "混乱" + effect.words[0] + "回合";
    if (verb == "up" || verb == "down")
      return attributeOf(effect.words[0]).name + std::string(verb == "up" ? "提升" : "降低") + strength(1) + lasts(2);
    // Every verb comes through here before its row is written, so a new one needs its words here
    // as well as its branch in addEffect or buff.
    throw std::runtime_error("no words for the effect " + verb);
  }

  // The second change must not name a target and both must be certain, as one sentence can't hold
  // two chances. A missing length counts as 99 on both sides.
  static bool changesAlike(const Effect& one, const Effect& next) {
    auto changes = [](const Effect& it) { return it.verb == "up" || it.verb == "down"; };
    return changes(one) && changes(next) && !next.target && one.chance == 1 && next.chance == 1 &&
           one.number(2, 99) == next.number(2, 99);
  }

  // Two changes written "up attack 0.2 2; up defence 0.2 2" for target 2999 read at level 1
  // "使己方全体攻击提升20%、防御提升20%，持续2回合。"
  std::string describe(const Skill& skill, int level) const {
    std::string text;
    int last = 0;
    // What the effect before was: a blow, one joined to its neighbour, or one whose words held a
    // comma. The next separator depends on it.
    bool struck = false, joined = false, lasted = false;
    for (size_t i = 0; i < skill.effects.size(); ++i) {
      // A copy, because the length of a joined change is overwritten below; the rows must keep the
      // real one.
      Effect effect = skill.effects[i];
      int target = effect.target ? effect.target : skill.target;
      // Two changes of equal length name it once.
      bool joins = i + 1 < skill.effects.size() && changesAlike(effect, skill.effects[i + 1]);
      // With 99 tell leaves the length out, and the second change names it for both.
      if (joins && effect.words.size() > 2) effect.words[2] = "99";
      bool harm = effect.isBlow();
      std::string chance = effect.chance < 1 ? "有" + percent(effect.chance) + "几率" : "";
      // last starts at 0, so the first effect opens with its target. Calls and "invincible" on the
      // caster himself read well without "使自己".
      bool begins = target != last, alone = target == kItself && (effect.isCall() || effect.verb == "invincible");
      if (begins) text += text.empty() ? "" : "；";
      else text += joined ? "、" : struck ? "，并" : lasted ? "；" : "，";
      text += chance;
      if (effect.every) text += format("每%d回合", effect.every);
      // "damage 1.5; stun 1" at target 105 reads "对前方敌人造成150%攻击的伤害，并使其眩晕1回合。": the blow names the
      // target, and what follows it refers back.
      if (begins && !alone) text += (harm || effect.verb == "wish" ? "对" : "使") + targetName(target);
      else if (struck && !begins) text += "使其";
      std::string told = tell(effect, growth(effect, level), level);
      if (effect.stack > 1) told += format("，可叠加%d层", effect.stack);
      if (effect.dies) told += "，施法者阵亡后消失";
      text += told;
      lasted = told.find("，") != std::string::npos;
      last = target;
      struck = harm;
      joined = joins;
    }
    return text + "。";
  }

  const World& world_;
  TableRows& tables_;
  std::map<std::string, int64_t> buffs_;
  // Entries already written to buff_info, both of buffs and of the orders that give them.
  std::set<int64_t> made_;
  // Runs over all skills, so the first effect is 1000001. The effects of makeStrikes begin at
  // 6000000, and this count must stay below that.
  int lastEffect_ = 1000000;
  struct {
    int delay = 0, speed = 0;
  } flight_;  // of the spell's first effect
};

// Who strikes from afar, and how a plain strike looks: by the weapon, a mage's by its element.
bool strikesFromAfar(const Row& unit, int vocation) {
  // A VOCATION_ZS fights hand to hand whatever he carries; of the others, just those with a dagger
  // do.
  return vocation != VOCATION_ZS && unit.text("weapon") != "dagger";
}

std::string strikeElement(const Row& unit, int vocation) {
  const std::string& weapon = unit.text("weapon");
  if (vocation == VOCATION_FS) return unit.text("element");
  if (vocation == VOCATION_SS) {
    if (weapon.empty()) return unit.text("element");
    return weapon == "slingshot" ? "stone" : weapon == "dagger" ? "blade" : weapon == "hand_axe" ? "dagger" : "arrow";
  }
  static const std::set<std::string> blunt = {"war_hammer", "maul", "club", "mace", "smith_hammer"};
  // Any weapon that isn't blunt, and an empty hand too, looks like a blade.
  return blunt.contains(weapon) ? "earth" : "blade";
}

// The place in the list becomes part of spell entries. Rows put in the middle of the world's lists
// shift the entries of those behind them.
int indexOf(const RowList& rows, const char* column, const std::string& value) {
  for (size_t i = 0; i < rows.size(); ++i)
    if (rows[i].text(column) == value) return int(i);
  throw std::runtime_error(std::string("the world has no ") + column + " " + value);
}

int64_t strikeNode(const World& world, const std::string& element, bool ranged) {
  // The third element, index 2, has node 6000020 for the near strike and 6000021 for the far one;
  // the entry of the latter is 600002101.
  return 6000000 + indexOf(world.elements, "element", element) * 10 + (ranged ? 1 : 0);
}

bool isOwnSkill(const Row& skill) { return skill.integer("role") > 0; }  // of one monster, not of a role

int64_t monsterNode(const World& world, const Row& skill, const std::string& element) {
  int64_t slot = skill.integer("slot");
  // The thirteenth monster, index 12, has 4500121 for slot 1. The element isn't looked at here, so
  // monsterSkillIcon may pass an empty one.
  if (isOwnSkill(skill)) return 4500000 + indexOf(world.monsters, "entry", skill.text("role")) * 10 + slot;
  // Role 2, element 3, slot 1 gives 4002031. This leaves room for 100 elements and for 500 roles
  // before the range of single monsters begins.
  return 4000000 + indexOf(world.roles, "role", skill.text("role")) * 1000 +
         indexOf(world.elements, "element", element) * 10 + slot;
}

// Two strikes for each element, near and far, shared by all units. strikeEntry finds them again
// through the same strikeNode, so units need no strike rows of their own.
void makeStrikes(const World& world, TableRows& tables) {
  for (auto& element : world.elements) {
    for (bool ranged : {false, true}) {
      int64_t entry = strikeNode(world, element.text("element"), ranged) * 100 + 1;
      tables.add("spell_info", {{"entry", entry},
                                {"node", entry / 100},
                                {"level", 1},
                                {"next", 0},
                                {"name", "普通攻击"},
                                {"icon", "1"},
                                {"type", SPELL_TYPE_STRIKE},
                                {"trigger", SPELL_TRIGGER_INITIATIVE},
                                {"energy", 0},
                                {"wait", 0},
                                {"bar", 6},
                                {"aar", 6},
                                {"cast_style", ranged ? 0 : kRunToTarget},
                                {"speed", ranged ? 0 : 350},
                                {"frequency", 0},
                                {"offset", 0},
                                {"chance", 1},
                                {"upgrade_cost", 0},
                                {"description1", "攻击前方的敌人"},
                                {"description2", "0"},
                                {"description3", "0"},
                                {"levelup_desc", "0"},
                                {"play_sound", "0"},
                                {"hit_sound", "0"}});
      Cells row = {{"entry", entry / 100},
                   {"spell", entry},
                   {"effect_type", int(EFFECT_DAMAGE)},
                   {"target", 105},
                   {"chance", 1},
                   {"spell_damage_add_scale", 1},
                   {"spell_damage_add_value", 0},
                   {"caster_level_add_scale", 0},
                   {"hit_rate_add", 0},
                   {"crit_rate_add", 0},
                   {"damage_limit", 0},
                   {"live_by_giver", 0},
                   {"interrupt", 0},
                   {"options", ""},
                   {"flags", 0},
                   {"delay", 2},
                   {"speed", ranged ? 420 : 0},
                   {"animation_type", ranged ? 3 : 0},
                   {"fly_effect_id", ranged ? element.integer("bolt") : 0},
                   {"hit_effect_id", element.integer("hit")},
                   {"hit_voice_id", element.integer("hit")}};
      // A single hit, as hits writes it for "damage" without a second word.
      for (int i = 0; i < 13; ++i) row.emplace_back("arg" + std::to_string(i), i ? 0 : 1);
      tables.add("spell_initiative_effect", std::move(row));
    }
  }
}

}  // namespace

// Owner 123, slot 2, level 5 is 123205. Must agree with the node that makeSpells builds and the
// entry that makeLevel adds the level to.
int64_t spellEntry(int64_t owner, int slot, int level) { return (owner * 10 + slot) * 100 + level; }

int64_t strikeEntry(const World& world, const Row& unit, int vocation) {
  return strikeNode(world, strikeElement(unit, vocation), strikesFromAfar(unit, vocation)) * 100 + 1;
}

// A skill written for the monster itself replaces that of its role in the same slot. The entry is
// that of level 1; an empty slot gives 0.
int64_t monsterSpell(const World& world, const Row& monster, int slot) {
  for (const char* column : {"entry", "role"}) {  // its own come first
    for (auto& skill : world.monsterSkills) {
      if (skill.text("role") == monster.text(column) && skill.integer("slot") == slot)
        return monsterNode(world, skill, monster.text("element")) * 100 + 1;
    }
  }
  return 0;
}

// Own skills with "turn" in slots 0 and 2 give "1,3,1": the slots counted from 1, and a 1 at the
// end to close the row. Skills of the role aren't looked at, and without any turns the text is
// empty.
std::string monsterTurns(const World& world, const Row& monster) {
  std::string turns;
  for (auto& skill : world.monsterSkills) {
    if (skill.text("role") == monster.text("entry") && skill.text("when").starts_with("turn"))
      turns += std::to_string(skill.integer("slot") + 1) + ",";
  }
  return turns.empty() ? turns : turns + "1";
}

int64_t monsterSkillIcon(const World& world, const Row& skill) {
  if (isOwnSkill(skill)) return monsterNode(world, skill, "");
  // The digits of the element stay 0, so one icon serves a role's skill in all elements: role 2,
  // slot 1 has 4002001.
  return 4000000 + indexOf(world.roles, "role", skill.text("role")) * 1000 + skill.integer("slot");
}

// The families of the skills that heroes' creatures have. Those cast at their callers' levels.
static std::set<int64_t> calledFamilies(const World& world) {
  // Dividing by 100 takes the level off the entry. An empty slot adds family 0, which does no
  // harm, since no monster's node is 0.
  std::set<int64_t> families;
  for (auto& skill : world.skills) {
    for (auto& effect : parseEffects(skill.text("does"))) {
      for (int slot = 0; effect.isCall() && slot < 4; ++slot)
        families.insert(monsterSpell(world, World::find(world.monsters, "entry", effect.words.at(0)), slot) / 100);
    }
  }
  return families;
}

void makeSpells(const World& world, TableRows& tables) {
  SpellRules rules(world, tables);
  auto skillOf = [&](const Row& row, Owner owner, int64_t node, const Row& element) {
    std::string view = row.text("view");
    // In "3140000 to 24" the view is 3140000 and the style 24. Without "to " the whole text is the
    // view and the style stays 0.
    size_t to = std::min(view.find("to "), view.size());
    Skill skill{.owner = owner,
                .node = node,
                .name = row.text("name"),
                .icon = std::to_string(node),
                .moment = momentOf(row.text("when")),
                .view = trim(view.substr(0, to)),
                .element = &element,
                .target = int(row.integer("target")),
                .effects = parseEffects(row.text("does")),
                .style = to < view.size() ? int(toInt(view.substr(to + 3))) : 0};
    // Asks the first effect alone; those after it may have a chance. A skill needs at least one
    // effect for this.
    if (skill.moment.trigger == SPELL_TRIGGER_INITIATIVE && (skill.moment.chance < 1 || skill.effects[0].chance < 1))
      throw std::runtime_error("what is paid with energy can't fail: the record of a fight tells of no vain attempts");
    return skill;
  };
  // Whoever must come near runs to the front of those whom he reaches.
  auto run = [](Skill& skill) {
    // The last three digits tell how many are reached: 220, a column, counts as several, 105 as
    // one.
    bool several = skill.target % 1000 >= 200;
    // A style written in the view wins. Dashes go to the target even if they reach several,
    // because the caster visits them one by one.
    if (!skill.style) skill.style = several && skill.view != kDashes ? kRunToFront : kRunToTarget;
  };
  eachRow(world.skills, [&](const Row& row) {
    int64_t owner = row.integer("owner");
    bool angel =
        std::any_of(world.angels.begin(), world.angels.end(), [&](auto& it) { return it.integer("entry") == owner; });
    const Row& unit = World::find(angel ? world.angels : world.heroes, "entry", row.text("owner"));
    // An angel counts as VOCATION_FS, so that its bolt takes its element and no weapon is asked
    // for.
    int vocation = angel ? VOCATION_FS : int(unit.integer("vocation"));
    std::string element = row.text("view") == "bolt" ? strikeElement(unit, vocation) : unit.text("element");
    Skill skill =
        skillOf(row, angel ? Owner::Angel : Owner::Hero, owner * 10 + row.integer("slot"), world.element(element));
    bool harm = aimsAtEnemies(skill.target);
    bool near =
        skill.view.empty() || skill.view == "burst" || skill.view == "1030000" || skill.view.starts_with("feet");
    // A dash makes any hero run, even one who strikes from afar. The near views do so just for
    // those who fight hand to hand; angels stay where they are.
    if (!angel && harm && (skill.view == kDashes || (near && !strikesFromAfar(unit, vocation)))) run(skill);
    rules.make(skill, kTopLevel);
  });
  eachRow(world.auras, [&](const Row& row) {
    int place = int(row.integer("place"));
    // Auras share the angel's range with its skills: angel 7 has place 2 at node 73. The slots
    // taken here must stay free of skills.
    int64_t node = row.integer("angel") * 10 + 1 + place;
    // The element merely fills the pointer: auras aim at the own side, so addView takes "heal" or
    // "boost" instead.
    rules.make({.owner = Owner::Angel,
                .node = node,
                .name = row.text("name"),
                .icon = std::to_string(node),
                .moment = momentOf(place == 1 ? "start" : "aura"),
                .element = &world.elements[0],
                .target = kOwnSide,
                .effects = parseEffects(row.text("does"))},
               kTopLevel);
  });
  // The set of called families is built once, when the function object is made, and not for each
  // row.
  eachRow(world.monsterSkills, [&, called = calledFamilies(world)](const Row& row) {
    const Row* owner = isOwnSkill(row) ? &World::find(world.monsters, "entry", row.text("role")) : nullptr;
    const Row& role = world.role(owner ? owner->text("role") : row.text("role"));
    for (auto& element : world.elements) {
      // A role's skill is made in all elements, a monster's own just in the element of that
      // monster.
      if (owner && element.text("element") != owner->text("element")) continue;
      Skill skill = skillOf(row, Owner::Monster, monsterNode(world, row, element.text("element")), element);
      // Replaces the icon that skillOf took from the node, as the node differs from element to
      // element.
      skill.icon = std::to_string(monsterSkillIcon(world, row));
      if (aimsAtEnemies(skill.target) && skill.view.empty() && role.integer("vocation") == VOCATION_ZS) run(skill);
      // Called creatures cast at the level of their caller and need all levels; the others cast at
      // level 1.
      rules.make(skill, called.contains(skill.node) ? kTopLevel : 1);
    }
  });
  makeStrikes(world, tables);
}

// Makes sure that a called unit has every level its caller can cast at. It reads finished rows, so
// spell_info, spell_initiative_effect and npc_info must be filled before.
void checkCalls(TableRows& tables) {
  auto number = [](const Cells& row, const std::string& column) {
    auto cell = std::ranges::find(row, column, &Cell::column);
    return cell == row.end() ? 0 : toInt(cell->value);
  };
  std::map<int64_t, std::set<int64_t>> levels;  // of each family
  for (auto& spell : tables.of("spell_info")) levels[number(spell, "node")].insert(number(spell, "level"));
  // Holds one creature for each family: its levels name the same one, and of several the last row
  // stays.
  std::map<int64_t, int64_t> calls;  // whom the spells of a family call
  for (auto& effect : tables.of("spell_initiative_effect")) {
    int64_t type = number(effect, "effect_type");
    if (type == EFFECT_SUMMON_ALIKE || type == EFFECT_SUMMON || type == EFFECT_FORM_ALIKE || type == EFFECT_FORM)
      calls[number(effect, "spell") / 100] = number(effect, "arg12");
  }
  std::map<int64_t, std::array<int64_t, 4>> families;  // of each unit's skills
  for (auto& unit : tables.of("npc_info")) {
    for (int slot = 0; slot < 4; ++slot)
      families[number(unit, "entry")][size_t(slot)] = number(unit, "skill" + std::to_string(slot)) / 100;
  }
  for (auto& [caller, own] : families) {
    for (int64_t calling : own) {
      auto call = calls.find(calling);
      if (call == calls.end()) continue;
      for (size_t slot = 0; slot < 4; ++slot) {
        // May add an empty entry for a unit that npc_info lacks. Its skills are then 0 and are
        // passed over. Adding to a std::map leaves the running loop and the reference own valid.
        int64_t known = families[call->second][slot];
        // std::includes needs sorted ranges, which sets are. If the caller's skill has levels 1 to
        // 3 and the creature's just level 1, the test fails and the making stops. Slots that are
        // empty on either side don't count.
        if (!known || !own[slot] || std::ranges::includes(levels[known], levels[own[slot]])) continue;
        throw std::runtime_error(format("%lld, whom %lld calls, lacks levels of his skill %d", (long long)call->second,
                                        (long long)caller, int(slot)));
      }
    }
  }
}

}  // namespace zaro::pack
