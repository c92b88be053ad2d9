// Skills, strikes and auras: the words of skills.csv become spells, their effects and buffs, with a text that tells the
// numbers.
#include <algorithm>
#include <cmath>
#include <set>
#include <stdexcept>

#include "pack/rules/each_row.h"
#include "pack/rules/rules.h"

namespace zaro::pack {
namespace {

enum class Owner { Hero, Angel, Monster };

constexpr const char* kDashes = "3140000";  // the view of a caster who goes from target to target himself

// One effect as written: "damage 1.5 2 ?0.3 @2104".
struct Effect {
  std::string verb;
  std::vector<std::string> words;
  double chance = 1;
  int target = 0;
  double number(size_t i, double otherwise = 0) const { return i < words.size() ? toNumber(words[i]) : otherwise; }
};

struct Skill {
  Owner owner;
  int64_t node;
  std::string name, icon, when, view;
  const Row* element;
  int target;
  std::vector<Effect> effects;
  bool runs;  // the caster runs to its target
};

std::vector<Effect> parseEffects(const std::string& does) {
  std::vector<Effect> effects;
  for (auto& piece : split(does, ";")) {
    Effect effect;
    for (auto& word : split(trim(piece), " ")) {
      if (effect.verb.empty()) effect.verb = word;
      else if (word[0] == '?') effect.chance = toNumber(word.substr(1));
      else if (word[0] == '@') effect.target = int(toInt(word.substr(1)));
      else effect.words.push_back(word);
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
constexpr Attribute kAttributes[] = {{"attack", 9, true, "攻击"},     {"defence", 8, true, "防御"},
                                     {"hp", 1, true, "生命上限"},     {"speed", 6, true, "敏捷"},
                                     {"crit", 22, false, "暴击率"},   {"dodge", 21, false, "闪避率"},
                                     {"block", 24, false, "格挡率"},  {"hit", 20, false, "命中率"},
                                     {"tenacity", 26, false, "韧性"}, {"healing", 50, true, "受到的治疗"}};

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
  if (found == names.end()) throw std::runtime_error("no words for target " + std::to_string(code));
  return found->second;
}

std::string percent(double share) { return format("%g%%", std::round(share * 1000) / 10); }

// How long an effect with an own visual takes from release to the hit, in ticks.
int flightOf(int view) {
  static const std::map<int, int> ticks = {{901000, 32},  {902000, 16},  {1030000, 12}, {1070000, 20},  {1080000, 18},
                                           {2010000, 30}, {2020000, 30}, {2031000, 18}, {2040000, 24},  {2050000, 10},
                                           {2051000, 8},  {2100000, 16}, {2110000, 20}, {3010000, 24},  {3030001, 20},
                                           {3080000, 30}, {3081000, 30}, {3100000, 15}, {3110000, 26},  {3120000, 15},
                                           {3140000, 10}, {3143100, 20}, {9410000, 14}, {10070000, 20}, {10070100, 20}};
  auto found = ticks.find(view);
  if (found == ticks.end()) throw std::runtime_error("no visual " + std::to_string(view));
  return found->second;
}

class SpellRules {
 public:
  SpellRules(const World& world, TableRows& tables) : world_(world), tables_(tables) {}

  void make(const Skill& skill, int levels) {
    for (int level = 1; level <= levels; ++level) makeLevel(skill, level, levels);
  }

 private:
  // Effects grow by 1.2 % a level; an angel has no attack of its own, so its level stands for it.
  static double growth(int level) { return 1 + 0.012 * (level - 1); }
  static double angelAttack(int level) { return 60 * usualStrength(level); }

  void makeLevel(const Skill& skill, int level, int levels) {
    int64_t entry = skill.node * 100 + level;
    bool initiative = skill.when == "energy", before = skill.when == "start", aura = skill.when == "aura";
    int trigger = initiative ? 1 : before ? 6 : aura ? 5 : skill.when.starts_with("strike") ? 11 : 4;
    int frequency = 0, offset = 0;
    auto when = split(skill.when, " ");
    if (trigger == 4) {
      auto rounds = split(when[1], "/");
      offset = int(toInt(rounds[0]));
      frequency = int(toInt(rounds[1]));
    } else if (trigger == 11) {
      frequency = int(toInt(when[1]));
    }
    double slot = double(skill.node % 10);
    int cost = int((80 + 22 * std::pow(level, 1.55)) * (1 + 0.15 * slot)) / 10 * 10;
    bool angel = skill.owner == Owner::Angel;
    int priced = angel       ? (level < levels ? cost : 0)
                 : level > 1 ? cost
                             : 0;  // an angel's row names the price of the next one
    bool area = skill.target % 1000 >= 200;
    tables_.add("spell_info", {{"entry", entry},
                               {"node", skill.node},
                               {"level", level},
                               {"next", level < levels ? entry + 1 : 0},
                               {"name", skill.name},
                               {"icon", skill.icon},
                               {"type", initiative ? 1 : 2},
                               {"trigger", trigger},
                               {"energy", initiative ? 1000 : 0},
                               {"bar", before || aura ? 0
                                       : initiative   ? 14
                                                      : 8},
                               {"aar", before || aura ? 0 : 8},
                               {"cast_style", skill.runs ? (area && skill.view != kDashes ? 24 : 11) : 0},
                               {"speed", skill.runs ? 350 : 0},
                               {"frequency", frequency},
                               {"offset", offset},
                               {"chance", 1},
                               {"upgrade_cost", priced},
                               {"description1", describe(skill, level)},
                               {"description2", moment(trigger, frequency)},
                               {"description3", "0"},
                               {"levelup_desc", level > 1 ? skill.name + "效果提升" : std::string("0")},
                               {"play_sound", "0"},
                               {"hit_sound", "0"}});
    for (size_t i = 0; i < skill.effects.size(); ++i) addEffect(skill, i, level, entry);
  }

  void addEffect(const Skill& skill, size_t index, int level, int64_t spell) {
    const Effect& effect = skill.effects[index];
    double args[13] = {}, scale = 0, value = 0;
    int type = 1;
    double strength = effect.number(0) * growth(level);
    auto hits = [&](size_t word, int first, int apart) {  // repetitions and the ticks between them
      int count = int(effect.number(word, 1));
      args[0] = count;
      for (int i = 1; i < count; ++i) args[first + i - 1] = apart * i;
    };
    auto damage = [&] {
      if (skill.owner == Owner::Angel) value = strength * angelAttack(level);
      else scale = strength;
    };
    if (effect.verb == "damage") {
      // Chains and dashes reach one target after the other.
      int apart = skill.view == "2051000" ? 6 : skill.view == kDashes ? 14 : 0;
      damage();
      if (apart) type = 13, args[0] = 1, args[9] = apart;
      else hits(1, 3, 7);
    } else if (effect.verb == "volley") {
      type = 7, damage(), hits(1, 3, 6);
    } else if (effect.verb == "drain") {
      type = 3, damage(), args[0] = effect.number(1);
    } else if (effect.verb == "execute") {
      type = 9, damage(), args[0] = 4;
      for (int band = 1; band <= 4; ++band) args[band] = effect.number(1) * (band - 1) / 3;
    } else if (effect.verb == "heal") {
      type = 2, damage(), args[0] = 1;
    } else if (effect.verb == "energy") {
      type = 4, args[0] = effect.number(0);
    } else if (effect.verb == "cleanse") {
      type = 10, args[0] = 3, args[1] = effect.number(0);
    } else if (effect.verb == "wish") {
      type = 14;
      args[0] = 50, args[1] = 1, args[2] = std::round(strength * angelAttack(level));
      args[3] = 25, args[4] = 1, args[5] = 300;
      args[11] = 25, args[12] = double(buff(skill, {"stun", {"1"}}, level));
    } else {
      type = 20, args[12] = double(buff(skill, effect, level));
    }
    bool harm =
        effect.verb == "damage" || effect.verb == "volley" || effect.verb == "drain" || effect.verb == "execute";
    int target = effect.target ? effect.target : index ? 9999 : skill.target;
    Cells row = {{"entry", ++lastEffect_},
                 {"spell", spell},
                 {"effect_type", type},
                 {"target", target},
                 {"chance", effect.chance},
                 {"spell_damage_add_scale", scale},
                 {"spell_damage_add_value", value},
                 {"interrupt", effect.verb == "stun" ? 1 : 0},
                 {"options", harm ? "" : "no_miss"},
                 {"flags", 0}};
    for (int i = 0; i < 13; ++i) row.emplace_back("arg" + std::to_string(i), args[i]);
    bool follows = target == 9999;  // what comes with a blow lands with it
    if (!index) addView(skill, effect, row);
    else
      row.insert(row.end(), {{"delay", follows ? flight_.delay : 0},
                             {"speed", follows ? flight_.speed : 0},
                             {"animation_type", 0},
                             {"fly_effect_id", 0},
                             {"hit_effect_id", 0},
                             {"hit_voice_id", 0}});
    tables_.add("spell_initiative_effect", std::move(row));
  }

  void addView(const Skill& skill, const Effect& effect, Cells& row) {
    bool harm = skill.target < 2000;
    const Row& look =
        harm ? *skill.element : world_.element(effect.verb == "heal" || effect.verb == "regen" ? "heal" : "boost");
    int animation = 0, delay = 4, speed = 0;
    int64_t fly = 0, hit = look.integer("hit"), voice = hit;
    if (skill.when == "start" || skill.when == "aura") hit = voice = 0, delay = 0;
    else if (skill.view == "bolt") animation = 3, fly = look.integer("bolt"), speed = 380;
    else if (skill.view == "ball") animation = 4, fly = look.integer("bolt"), speed = 300;
    else if (skill.view == "burst") animation = 1, fly = look.integer("burst"), delay = 12;
    else if (skill.view == "once") animation = 2, fly = look.integer("burst"), delay = 10;
    else if (skill.view.starts_with("feet ")) hit = toInt(skill.view.substr(5));
    else if (!skill.view.empty()) animation = int(toInt(skill.view)), fly = animation, delay = flightOf(animation);
    if (animation == 3081000) fly = look.integer("burst");  // its arrow comes by itself; this is where it bursts
    flight_ = {delay, speed};
    row.insert(row.end(), {{"delay", delay},
                           {"speed", speed},
                           {"animation_type", animation},
                           {"fly_effect_id", fly},
                           {"hit_effect_id", hit},
                           {"hit_voice_id", voice}});
  }

  // The buff that an effect gives at a skill level; ten levels share one.
  int64_t buff(const Skill& skill, const Effect& effect, int level) {
    int tier = (level - 1) / 10 + 1;
    std::string key = std::to_string(skill.node) + effect.verb + join(effect.words, " ");
    auto [known, fresh] = buffs_.try_emplace(key, int64_t(buffs_.size()) + 1);
    int64_t entry = 100000 + known->second * 10 + tier;
    if (!made_.insert(entry).second) return entry;

    const Row& word = World::find(world_.buffs, "word", effect.verb);
    double args[6] = {}, more = 1 + 0.08 * (tier - 1);
    size_t rounds = 1;  // which word tells how long it lasts
    const std::string& verb = effect.verb;
    if (verb == "up" || verb == "down") {
      auto& attribute = attributeOf(effect.words.at(0));
      double change = effect.number(1) * more * (verb == "up" ? 1 : -1);
      args[0] = attribute.id, args[attribute.share ? 1 : 2] = change, rounds = 2;
    } else if (verb == "burn" || verb == "poison" || verb == "bleed" || verb == "regen") {
      if (skill.owner == Owner::Angel) args[1] = std::round(effect.number(0) * more * angelAttack(tier * 10 - 5));
      else args[2] = effect.number(0) * more;
      args[5] = 1;
    } else if (verb == "shield") {
      args[0] = effect.number(0) * more;
    } else if (verb == "guard") {
      args[0] = 61, args[1] = effect.number(0) * more;
    } else if (verb == "invincible") {
      args[0] = effect.number(0);
    } else if (verb == "counter" || verb == "rage") {
      args[0] = effect.number(0), args[1] = effect.number(1), rounds = 2;
    } else if (verb == "revive") {
      args[0] = effect.number(0), args[1] = 1, args[2] = effect.number(1), rounds = 2;
    } else {  // control: no numbers
      rounds = 0;
    }
    bool control = word.integer("control"), harmful = word.integer("debuff"), lasting = effect.number(rounds, 99) >= 99;
    Cells row = {{"entry", entry},
                 {"node", control ? word.integer("kind") : 1000 + known->second},
                 {"level", control ? 1 : tier},
                 {"initial_stack", 1},
                 {"max_stack", 1},
                 {"duration", int(effect.number(rounds, 99))},
                 {"debuff", int(harmful)},
                 {"control", int(control)},
                 {"can_cleanup", lasting ? 0 : 1},
                 {"hit_correct", int(control)},
                 {"effect_type", word.integer("kind")},
                 {"displayid", lasting ? 0 : word.integer("show")},
                 {"name", word.text("name")},
                 {"quality", 1},
                 {"description", tell(effect, more)}};
    for (int i = 0; i < 6; ++i) row.emplace_back("args" + std::to_string(i), args[i]);
    tables_.add("buff_info", std::move(row));
    return entry;
  }

  static std::string moment(int trigger, int frequency) {
    switch (trigger) {
      case 1: return "怒气满时施放";
      case 4: return format("每%d回合施放一次", frequency);
      case 11: return frequency > 1 ? format("每%d次普通攻击触发", frequency) : "普通攻击时触发";
      default: return "战斗开始时生效";
    }
  }

  // What an effect does, without whom it reaches.
  static std::string tell(const Effect& effect, double more) {
    auto strength = [&](size_t i = 0) { return percent(effect.number(i) * more); };
    auto lasts = [&](size_t i) {
      return effect.number(i, 99) >= 99 ? std::string() : format("，持续%d回合", int(effect.number(i)));
    };
    const std::string& verb = effect.verb;
    int count = int(effect.number(1, 1));
    if (verb == "damage")
      return count > 1 ? format("连续造成%d次%s攻击的伤害", count, strength().c_str())
                       : "造成" + strength() + "攻击的伤害";
    if (verb == "volley") return format("施放%d次攻击，每次造成%s攻击的伤害", count, strength().c_str());
    if (verb == "execute") return "造成" + strength() + "攻击的伤害，目标生命越低伤害越高";
    if (verb == "drain")
      return "造成" + strength() + "攻击的伤害，并将其中" + percent(effect.number(1)) + "化为自己的生命";
    if (verb == "heal") return "恢复相当于攻击" + strength() + "的生命";
    if (verb == "energy")
      return effect.number(0) > 0 ? "获得" + effect.words[0] + "点怒气" : "失去" + effect.words[0].substr(1) + "点怒气";
    if (verb == "cleanse") return "驱散" + effect.words[0] + "个减益效果";
    if (verb == "wish") return "降下天罚：伤害、夺走怒气或眩晕";
    if (verb == "burn") return "陷入灼烧，每回合受到" + strength() + "攻击的伤害" + lasts(1);
    if (verb == "poison") return "中毒，每回合受到" + strength() + "攻击的伤害" + lasts(1);
    if (verb == "bleed") return "流血，每回合受到" + strength() + "攻击的伤害" + lasts(1);
    if (verb == "regen") return "每回合恢复相当于攻击" + strength() + "的生命" + lasts(1);
    if (verb == "shield") return "获得护盾，可吸收相当于生命上限" + strength() + "的伤害" + lasts(1);
    if (verb == "guard") return "受到的伤害降低" + strength() + lasts(1);
    if (verb == "invincible")
      return effect.words[1] + "回合内，抵挡下" + (effect.words[0] == "1" ? "一" : effect.words[0]) + "次攻击";
    if (verb == "counter") return "被攻击时有" + percent(effect.number(0)) + "几率反击" + lasts(2);
    if (verb == "rage") return "行动时有" + percent(effect.number(0)) + "几率获得怒气" + lasts(2);
    if (verb == "revive") return "阵亡时有" + percent(effect.number(0)) + "几率重生";
    if (verb == "stun") return "眩晕" + effect.words[0] + "回合";
    if (verb == "silence") return "沉默" + effect.words[0] + "回合";
    if (verb == "confuse") return "混乱" + effect.words[0] + "回合";
    if (verb == "up" || verb == "down")
      return attributeOf(effect.words[0]).name + std::string(verb == "up" ? "提升" : "降低") + strength(1) + lasts(2);
    throw std::runtime_error("no words for the effect " + verb);
  }

  static bool changesAlike(const Effect& one, const Effect& next) {
    auto changes = [](const Effect& it) { return it.verb == "up" || it.verb == "down"; };
    return changes(one) && changes(next) && !next.target && one.chance == 1 && next.chance == 1 &&
           one.number(2, 99) == next.number(2, 99);
  }

  static std::string describe(const Skill& skill, int level) {
    std::string text;
    int last = 0;
    bool struck = false, joined = false;
    for (size_t i = 0; i < skill.effects.size(); ++i) {
      Effect effect = skill.effects[i];
      int target = effect.target ? effect.target : skill.target;
      // Two changes of equal length name it once.
      bool joins = i + 1 < skill.effects.size() && changesAlike(effect, skill.effects[i + 1]);
      if (joins && effect.words.size() > 2) effect.words[2] = "99";
      bool harm =
          effect.verb == "damage" || effect.verb == "volley" || effect.verb == "drain" || effect.verb == "execute";
      bool strikes =
          harm || effect.verb == "heal" || effect.verb == "energy" || effect.verb == "wish" || effect.verb == "cleanse";
      std::string chance = effect.chance < 1 ? "有" + percent(effect.chance) + "几率" : "";
      bool begins = target != last, alone = effect.verb == "invincible" && target == 2104;
      if (begins) text += text.empty() ? "" : "；";
      else text += joined ? "、" : struck ? "，并" : "，";
      text += chance;
      if (begins && !alone) text += (harm || effect.verb == "wish" ? "对" : "使") + targetName(target);
      else if (struck && !begins) text += "使其";
      text += tell(effect, strikes ? growth(level) : 1 + 0.08 * ((level - 1) / 10));
      last = target;
      struck = harm;
      joined = joins;
    }
    return text + "。";
  }

  const World& world_;
  TableRows& tables_;
  std::map<std::string, int64_t> buffs_;
  std::set<int64_t> made_;
  int lastEffect_ = 1000000;
  struct {
    int delay = 0, speed = 0;
  } flight_;  // of the spell's first effect
};

// Who strikes from afar, and how a plain strike looks: by the weapon, a mage's by its element.
bool strikesFromAfar(const Row& unit, int vocation) { return vocation != 1 && unit.text("weapon") != "dagger"; }

std::string strikeElement(const Row& unit, int vocation) {
  const std::string& weapon = unit.text("weapon");
  if (vocation == 2) return unit.text("element");
  if (vocation == 3) {
    if (weapon.empty()) return unit.text("element");
    return weapon == "slingshot" ? "stone" : weapon == "dagger" ? "blade" : weapon == "hand_axe" ? "dagger" : "arrow";
  }
  static const std::set<std::string> blunt = {"war_hammer", "maul", "club", "mace", "smith_hammer"};
  return blunt.contains(weapon) ? "earth" : "blade";
}

int indexOf(const RowList& rows, const char* column, const std::string& value) {
  for (size_t i = 0; i < rows.size(); ++i)
    if (rows[i].text(column) == value) return int(i);
  throw std::runtime_error(std::string("the world has no ") + column + " " + value);
}

int64_t strikeNode(const World& world, const std::string& element, bool ranged) {
  return 6000000 + indexOf(world.elements, "element", element) * 10 + (ranged ? 1 : 0);
}

int64_t monsterNode(const World& world, const std::string& role, const std::string& element, int slot) {
  return 4000000 + indexOf(world.roles, "role", role) * 1000 + indexOf(world.elements, "element", element) * 10 + slot;
}

void makeStrikes(const World& world, TableRows& tables) {
  for (auto& element : world.elements)
    for (bool ranged : {false, true}) {
      int64_t entry = strikeNode(world, element.text("element"), ranged) * 100 + 1;
      tables.add("spell_info", {{"entry", entry},
                                {"node", entry / 100},
                                {"level", 1},
                                {"next", 0},
                                {"name", "普通攻击"},
                                {"icon", "1"},
                                {"type", 100},
                                {"trigger", 1},
                                {"energy", 0},
                                {"wait", 0},
                                {"bar", 6},
                                {"aar", 6},
                                {"cast_style", ranged ? 0 : 11},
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
                   {"effect_type", 1},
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
      for (int i = 0; i < 13; ++i) row.emplace_back("arg" + std::to_string(i), i ? 0 : 1);
      tables.add("spell_initiative_effect", std::move(row));
    }
}

}  // namespace

int64_t spellEntry(int64_t owner, int slot, int level) { return (owner * 10 + slot) * 100 + level; }

int64_t strikeEntry(const World& world, const Row& unit, int vocation) {
  return strikeNode(world, strikeElement(unit, vocation), strikesFromAfar(unit, vocation)) * 100 + 1;
}

int64_t monsterSpell(const World& world, const Row& monster, int slot) {
  for (auto& skill : world.monsterSkills)
    if (skill.text("role") == monster.text("role") && skill.integer("slot") == slot)
      return monsterNode(world, monster.text("role"), monster.text("element"), slot) * 100 + 1;
  return 0;
}

void makeSpells(const World& world, TableRows& tables) {
  SpellRules rules(world, tables);
  auto skillOf = [&](const Row& row, Owner owner, int64_t node, const Row& element) {
    return Skill{owner,
                 node,
                 row.text("name"),
                 std::to_string(node),
                 row.text("when"),
                 row.text("view"),
                 &element,
                 int(row.integer("target")),
                 parseEffects(row.text("does")),
                 false};
  };
  eachRow(world.skills, [&](const Row& row) {
    int64_t owner = row.integer("owner");
    bool angel =
        std::any_of(world.angels.begin(), world.angels.end(), [&](auto& it) { return it.integer("entry") == owner; });
    const Row& unit = World::find(angel ? world.angels : world.heroes, "entry", row.text("owner"));
    int vocation = angel ? 2 : int(unit.integer("vocation"));
    std::string element = row.text("view") == "bolt" ? strikeElement(unit, vocation) : unit.text("element");
    Skill skill =
        skillOf(row, angel ? Owner::Angel : Owner::Hero, owner * 10 + row.integer("slot"), world.element(element));
    bool harm = skill.target < 2000;
    bool near =
        skill.view.empty() || skill.view == "burst" || skill.view == "1030000" || skill.view.starts_with("feet");
    skill.runs = !angel && harm && (skill.view == kDashes || (near && !strikesFromAfar(unit, vocation)));
    rules.make(skill, kTopLevel);
  });
  eachRow(world.auras, [&](const Row& row) {
    int place = int(row.integer("place"));
    int64_t node = row.integer("angel") * 10 + 1 + place;
    Skill skill{Owner::Angel,
                node,
                row.text("name"),
                std::to_string(node),
                place == 1 ? "start" : "aura",
                "",
                &world.elements[0],
                2999,
                parseEffects(row.text("does")),
                false};
    rules.make(skill, kTopLevel);
  });
  for (auto& row : world.monsterSkills)
    for (size_t i = 0; i < world.elements.size(); ++i) {
      int slot = int(row.integer("slot"));
      const Row& element = world.elements[i];
      Skill skill =
          skillOf(row, Owner::Monster, monsterNode(world, row.text("role"), element.text("element"), slot), element);
      skill.icon = std::to_string(4000000 + indexOf(world.roles, "role", row.text("role")) * 1000 + slot);
      skill.runs = skill.target < 2000 && skill.view.empty() && world.role(row.text("role")).integer("vocation") == 1;
      rules.make(skill, 1);
    }
  makeStrikes(world, tables);
}

}  // namespace zaro::pack
