// The campaign: chapters, stages, their monsters and what they drop.
#include <algorithm>
#include <cmath>
#include <set>

#include "pack/rules/rules.h"
#include "tables/power.h"
#include "tables/row_kinds.h"

namespace zaro::pack {
namespace {

// A chapter's ten stages by their last three figures; the guide's steps name the first ones.
constexpr int kStageEnds[] = {0, 10, 11, 12, 20, 21, 22, 23, 30, 31};
constexpr int kEliteOf[] = {3, 5, 8, 10};  // the stages that have an elite form

// Heroes whose soul stones elite stages give, by chapter, simple ones first. (The legends merchant brings 313000's.)
constexpr int kEliteStones[][4] = {{100000, 101000, 104000, 200000}, {207000, 210000, 300000, 302000},
                                   {306000, 307000, 103000, 105000}, {106000, 107000, 108000, 112000},
                                   {203000, 204000, 206000, 208000}, {209000, 211000, 212000, 303000},
                                   {304000, 305000, 309000, 310000}, {311000, 102000, 109000, 110000},
                                   {111000, 201000, 202000, 205000}, {301000, 308000, 312000, 314000}};

// Chapter 2, stage 5 is 10000 + 1000 + 20 = 11020. `idx` counts from 1 to 10 and isn't checked.
int stageEntry(int chapter, int idx) { return 10000 + (chapter - 1) * 1000 + kStageEnds[idx - 1]; }
// Ten stages climb by seven levels in whole numbers: chapter 1 goes from 1 to 7, and chapter 2
// begins at 8.
int stageLevel(int chapter, int idx) { return 1 + (chapter - 1) * 7 + (idx - 1) * 7 / 10; }

// The first chapter can be won in one go; later ones wait for a few fights more (bench-campaign tells how many).
int unlockLevel(int chapter, int idx) { return chapter == 1 ? 1 + idx / 3 : stageLevel(chapter, idx) - 3; }

// The monsters of one wave by role; places 1 to 3 stand in front.
struct Wave {
  std::vector<const char*> front, back;
};

// Picks a line-up from a list whose numbers grow towards its end. Stage 1 of chapter 1 begins with
// a single melee, and the last wave of its stage 10 reaches index 6; later chapters start at index
// 4. There the last wave of stages 5 and 10 is one step further.
Wave waveOf(int chapter, int idx, int wave, bool last) {
  static const Wave kinds[] = {{{"melee"}, {}},
                               {{"melee", "melee"}, {}},
                               {{"melee"}, {"shooter"}},
                               {{"melee", "tank"}, {"shooter"}},
                               {{"melee", "tank"}, {"caster"}},
                               {{"melee", "tank"}, {"shooter", "caster"}},
                               {{"tank", "melee"}, {"shooter", "healer"}},
                               {{"tank", "melee", "melee"}, {"caster", "healer"}},
                               {{"tank", "melee"}, {"shooter", "caster", "healer"}}};
  // The first chapter begins with one or two at a time; later ones field four or five.
  int strength = chapter == 1 ? (idx - 1) / 2 + wave : 4 + (idx + wave) % 4 + (last && idx % 5 == 0 ? 1 : 0);
  return kinds[std::min<int>(strength, int(std::size(kinds)) - 1)];
}

// Writes the rows of ten chapters: for each its two chapter rows, then its stages, their groups
// and the monsters that these need. It only refers to the world and the tables, so it mustn't
// outlive them.
class Campaign {
 public:
  Campaign(const World& world, TableRows& tables) : world_(world), tables_(tables) {}

  void make() {
    for (int chapter = 1; chapter <= 10; ++chapter) makeChapter(chapter);
  }

 private:
  // The first monster that fits wins. An empty text means that the chapter has none of this role,
  // and group then takes melee instead.
  std::string monsterOf(int chapter, const std::string& role) const {
    for (auto& monster : world_.monsters)
      if (monster.integer("chapter") == chapter && monster.text("role") == role) return monster.text("entry");
    return {};
  }

  // Fills the six places of one wave and returns the number of its row: wave 0 of stage 11020 is
  // 110201. The front is filled before the back, place 2 before 1 and 3, place 5 before 4 and 6.
  // The boss, or else the first unit placed, becomes the memo.
  int64_t group(int stage, int wave, int chapter, int idx, int waves, int level, double strength) {
    bool last = wave == waves - 1, boss = last && idx == 10, chief = last && idx == 5;
    Wave units = waveOf(chapter, idx, wave, last);
    int64_t entry = stage * 10 + wave + 1, places[7] = {}, shown = 0;
    size_t front = 0, back = 0;
    if (boss) {
      strength *= 0.8;  // it is hard enough by itself
      // The boss takes place 2 before the others are put, so that `put` finds it filled and goes
      // on to place 1. At most one other stands in front, and two behind, none in chapter 1.
      shown = places[2] = monsterAt(world_, tables_, monsterOf(chapter, "boss"), level, strength);
      units.front.resize(std::min<size_t>(units.front.size(), 1));
      units.back.resize(std::min<size_t>(units.back.size(), chapter == 1 ? 0 : 2));
    }
    constexpr int kFront[] = {2, 1, 3}, kBack[] = {5, 4, 6};
    auto put = [&](const char* role, const int* order, size_t& next) {
      std::string kind = monsterOf(chapter, role);
      if (kind.empty()) kind = monsterOf(chapter, "melee");
      while (next < 3 && places[order[next]]) ++next;
      if (next >= 3) return;
      // `shown` is 0 only until the first unit is placed, so just one unit becomes strong, with a
      // level more and 1.2 times the strength.
      bool strong = chief && !shown;  // half way a chapter's strongest common monster leads
      int64_t unit = monsterAt(world_, tables_, kind, level + (strong ? 1 : 0), strength * (strong ? 1.2 : 1));
      places[order[next++]] = unit;
      if (!shown) shown = unit;
    };
    for (auto role : units.front) put(role, kFront, front);
    for (auto role : units.back) put(role, kBack, back);
    Cells row = {{"entry", entry}, {"angel", 0}, {"memo", shown}};
    for (int place = 1; place <= 6; ++place) row.emplace_back("npc" + std::to_string(place - 1), places[place]);
    tables_.add("npc_group_info", std::move(row));
    return entry;
  }

  // A chapter's two series of equipment are spread over its stages.
  std::string equipmentOf(int chapter, int idx) const {
    // The list has the chapter's things in a fixed order, step by step and kind by kind; stages
    // take turns through it. Steps are matched with kQualities by index, so both need the same
    // order.
    std::vector<std::string> things;
    for (size_t step = 0; step < world_.steps.size(); ++step) {
      if (world_.steps[step].integer("chapter") == chapter) {
        for (auto& kind : world_.equipment) {
          int quality = kQualities[step], number = int(kind.integer("kind"));
          things.push_back(
              std::to_string(quality < 20 ? equipmentEntry(number, quality) : patternEntry(number, quality)));
        }
      }
    }
    std::string words;
    size_t first = size_t(idx - 1);
    if (chapter == 1 && idx == 1) {  // the guide lets the first heroes put on what they won here: everybody's weapon
      for (size_t i : {0, 1, 2}) words += "; item " + things[i];
      first = 10;
    }
    // Stage 3 takes things 2, 12, 22 and so on. Each word begins with a semicolon, since the
    // callers append the text to a reward.
    for (size_t i = first; i < things.size(); i += 10)
      words += "; item " + things[i] + " ?" + (chapter < 4 ? "0.7" : "0.8");
    return words;
  }

  // An elite stage is built on its normal stage `idx`: it takes name, text and place from there,
  // but is four levels higher and has an entry of its own, 111010 for the second in chapter 2.
  // `eliteIdx` counts from 1 and is 0 for normal stages.
  void makeStage(int chapter, int idx, bool elite, int eliteIdx) {
    // The stages must be listed chapter by chapter, ten each: chapter 2, stage 5 is row 14,
    // counted from 0.
    const Row& text = world_.stages.at(size_t((chapter - 1) * 10 + idx - 1));
    const Row& place = World::find(world_.places, "set", std::to_string(chapter));
    int normal = stageEntry(chapter, idx), entry = elite ? 110000 + (chapter - 1) * 1000 + (eliteIdx - 1) * 10 : normal;
    int level = stageLevel(chapter, idx) + (elite ? 4 : 0);
    // Chapter 1 starts with one wave, then two; its stage 3 and the first three stages of later
    // chapters have two, the rest three, and elite stages always three.
    int waves = chapter == 1 && idx < 3 && !elite ? 1 + (idx > 1) : elite ? 3 : idx < 4 ? 2 : 3;
    double strength = place.number("strength") * (0.9 + 0.015 * idx);
    int energy = elite ? 12 : 6;
    std::string story = std::to_string(chapter * 1000 + idx);
    if (elite) {
      auto& hero = eliteHero(chapter, eliteIdx);
      tables_.addReward(entry, "item " + hero.text("entry") + " 1 ?0.7; item 30000 1 ?0.6" + equipmentOf(chapter, idx));
    } else {
      tables_.addReward(entry, "item 30000 1 ?0.3" + equipmentOf(chapter, idx));
    }
    auto spot = world_.map.stage(chapter, idx);
    // y is turned over: the table counts it from the opposite edge of the map.
    int x = int(spot.x * CampaignMap::kScale), y = CampaignMap::kHeight - int(spot.y * CampaignMap::kScale);
    // A normal stage of level 10 gives 650 gold, an elite one 1300. An elite stage opens at level
    // 11 at the earliest and names its normal stage in relation_level. Only normal stages have a
    // story, and only where the world holds one under the number, such as 2005 for chapter 2,
    // stage 5.
    Cells row = {{"entry", entry},
                 {"chapter", elite ? 100 + chapter : chapter},
                 {"idx", elite ? eliteIdx : idx},
                 {"name", text.text("name")},
                 {"description", text.text("text")},
                 {"catalog", elite ? StageBuilding::Elite : text.integer("building")},
                 {"posx", x},
                 {"posy", y},
                 {"fight_bg", std::to_string(chapter) + (idx > 5 ? "|2" : "")},
                 {"unlock_level", elite ? std::max(level, 11) : unlockLevel(chapter, idx)},
                 {"energy", energy},
                 {"maxcount", elite ? 3 : 0},
                 {"relation_level", elite ? normal : 0},
                 {"hero_icon", elite ? toInt(monsterOf(chapter, idx == 10       ? "boss"
                                                                : eliteIdx == 1 ? "shooter"
                                                                : eliteIdx == 2 ? "caster"
                                                                                : "tank"))
                                     : 0},
                 {"visible_drops", entry},
                 {"gold", (elite ? 2 : 1) * (200 + level * 45)},
                 {"player_xp", energy * 10},
                 {"unit_xp", energy * 14},
                 {"angel_xp", energy * 14},
                 {"default_music", place.text("music")},
                 {"story_id", !elite && world_.stories.contains(story) ? story : "0"},
                 {"flags", 0}};
    // The row has three group columns in any case; a wave that the stage lacks gets 0 and no group
    // row.
    for (int wave = 0; wave < 3; ++wave) {
      row.emplace_back("group" + std::to_string(wave),
                       wave < waves ? group(entry, wave, chapter, idx, waves, level, strength) : 0);
    }
    tables_.add("stage_info", std::move(row));
  }

  const Row& eliteHero(int chapter, int eliteIdx) const {
    return World::find(world_.heroes, "entry", std::to_string(kEliteStones[chapter - 1][eliteIdx - 1]));
  }

  void makeChapter(int chapter) {
    const Row& place = World::find(world_.places, "set", std::to_string(chapter));
    for (bool elite : {false, true}) {
      std::string award = elite ? "diamond " + std::to_string(40 + chapter * 10) + "; item 1002 1; item 30001 " +
                                      std::to_string(chapter * 2)
                                : "diamond " + std::to_string(30 + chapter * 5) + "; gold " +
                                      std::to_string(chapter * 10000) + "; item 1300 10";
      tables_.add("chapter_info", {{"entry", elite ? 100 + chapter : chapter},
                                   {"type", elite ? kEliteChapters : kCommonChapters},
                                   {"idx", chapter},
                                   {"name", place.text("name")},
                                   {"description", place.text("text")},
                                   {"star_req0", elite ? 10 : 24},
                                   {"award0", tables_.reward(award)}});
    }
    for (int idx = 1; idx <= 10; ++idx) makeStage(chapter, idx, false, 0);
    for (int i = 0; i < 4; ++i) makeStage(chapter, kEliteOf[i], true, i + 1);
  }

  const World& world_;
  TableRows& tables_;
};

}  // namespace

// Monsters cast less and have no runes: weighed like heroes they would seem nearly twice as strong as they are, and a
// little more with every level. bench-power measures it.
static int monsterPower(const PowerAttributes& monster, int level) {
  // The factor falls with the level: 0.659 at level 10, 0.473 at level 70.
  return int(unitPower(monster) * (0.69 - 0.0031 * level));
}

// `strength` scales attack, life and both defences, `attackFactor` the attack alone. Agility grows
// by the level only, 2 percent a level, and the rates stay as the role has them. The attack lands
// in power or in magic, by the role's attack type, and the other is 0.
void addMonster(const World& world, TableRows& tables, int64_t entry, const Row& monster, int level, double strength,
                double attackFactor) {
  const Row& role = world.role(monster.text("role"));
  double growth = monsterStrength(level) * strength;
  bool magic = role.integer("attack_type") == DAMAGE_TYPE_MAGIC, boss = monster.text("role") == "boss";
  double attack = std::round(role.number("attack") * growth * attackFactor);
  double hp = std::round(role.number("max_hp") * growth);
  double defence = std::round(role.number("defence") * growth);
  double magicDefence = std::round(role.number("magic_defence") * growth);
  int quality = kQualities[usualStep(level)];
  tables.add("npc_info",
             {{"entry", entry},
              {"name", monster.text("name")},
              {"gender", monster.text("sex") == "female" ? GENDER_WOMAN : GENDER_MAN},
              {"class", boss ? ROLE_TYPE_BOSS : ROLE_TYPE_MONSTOR},
              {"level", level},
              {"star", usualStar(level)},
              {"quality", quality},
              {"vocation_id", role.integer("vocation")},
              {"attack_type", role.integer("attack_type")},
              {"head_icon_id", monster.text("entry")},
              {"image_id", monster.text("entry")},
              {"image_zoom_rate", 1},
              {"card_offX", 333},
              {"hp_num", boss ? 3 : 1},
              {"initial_energy", boss ? 300 : 0},
              {"max_energy", 1000},
              {"max_hp", hp},
              {"power", magic ? 0 : attack},
              {"magic", magic ? attack : 0},
              {"defence", defence},
              {"magic_defence", magicDefence},
              {"agility", std::round(role.number("agility") * (1 + 0.02 * level))},
              {"hit_rate", role.number("hit_rate")},
              {"duck_rate", role.number("duck_rate")},
              {"crit_rate", role.number("crit_rate")},
              {"block_rate", role.number("block_rate")},
              {"tenacity_rate", role.number("tenacity_rate")},
              {"skill0", monsterSpell(world, monster, 0)},
              {"skill1", monsterSpell(world, monster, 1)},
              {"skill2", monsterSpell(world, monster, 2)},
              {"normal_attack_skill", strikeEntry(world, monster, int(role.integer("vocation")))},
              {"skill_order", monsterTurns(world, monster)},
              {"ability", monsterPower({hp, attack, defence, magicDefence, role.number("agility"), level}, level)},
              {"description1", boss ? "首领" : "怪物"},
              {"description2", role.text("text")},
              {"description3", role.text("advice")}});
}

// Returns the entry of a monster at a level and writes its row when it is asked for the first
// time, so stages share it. A plain one has its base entry plus the level; with another strength
// or attack it is the base plus 100 plus a number from numberOf, as the level cancels out. Levels
// therefore have to stay below 100.
int64_t monsterAt(const World& world, TableRows& tables, const std::string& kind, int level, double strength,
                  double attack) {
  const Row& monster = World::find(world.monsters, "entry", kind);
  int64_t entry = monster.integer("entry") + level;
  if (strength != 1 || attack != 1) {
    // The key has all that sets variants of a kind apart. Strengths that are equal to six decimals
    // share an entry.
    std::string key = std::to_string(level) + " " + std::to_string(strength);
    if (attack != 1) key += " " + std::to_string(attack);
    entry += 100 + tables.numberOf(kind, key) - level;
  }
  if (tables.isNew("npc_info", entry)) addMonster(world, tables, entry, monster, level, strength, attack);
  return entry;
}

// Each monster first gets a row under its bare entry, at a level of its home chapter: chapter 3
// gives 18. Chapter 0 means no home, and then its own level counts, at least 1.
void makeCampaign(const World& world, TableRows& tables) {
  for (auto& monster : world.monsters) {
    int home = int(monster.integer("chapter"));
    int level = home ? home * 7 - 3 : std::max(1, int(monster.integer("level")));
    addMonster(world, tables, monster.integer("entry"), monster, level, 1);
  }
  Campaign(world, tables).make();
}

}  // namespace zaro::pack
