// Heroes and angels: their prototypes at each quality, what they wear, and what their stars cost.
#include <cmath>

#include "pack/rules/each_row.h"
#include "pack/rules/rules.h"
#include "tables/power.h"
#include "tables/row_kinds.h"

namespace zaro::pack {
namespace {

// Indexed by star - 1, for heroes and angels alike. Both loops run up to kTopStar, so a higher top
// star needs a cost here first.
constexpr int kStarCost[] = {10, 20, 50, 100, 150};  // soul stones for star 1, 2, ...
constexpr const char* kVocations[] = {"", "战士", "法师", "射手"};

// A hero as a row of npc_info: at level 1 the prototype of a quality, whom the server raises; higher ones are complete.
void addHero(const World& world, TableRows& tables, const Row& hero, int64_t row, int step, int level, int energy) {
  // The hero's own entry serves the icons and spells below, while row is only the key in npc_info.
  // So all prototypes of a hero share one face and one set of skills.
  int64_t entry = hero.integer("entry");
  int vocation = int(hero.integer("vocation")), quality = kQualities[step];
  const char* names[] = {"", "warrior", "mage", "archer"};
  // The vocation number is the index into names, so it must be 1 to 3. The role found gives the
  // base values, and the hero's row adds agility, names and texts.
  const Row& role = world.role(names[vocation]);
  bool magic = role.integer("attack_type") == DAMAGE_TYPE_MAGIC;
  // At level 1 the strength comes from the step. Above that it comes from the level alone, and the
  // step then decides no more than the quality cell.
  double growth = level > 1 ? usualStrength(level) : stepGrowth(step);
  // Keeps one decimal: a column of 51 with a growth of 1.23 is 62.73, which becomes 62.7.
  auto value = [&](const char* column) { return std::round(role.number(column) * growth * 10) / 10; };
  // Agility is a plain sum that doesn't go through value(), so it stays the same for a hero at
  // each quality and level.
  double attack = value("attack"), agility = role.number("agility") + hero.number("agility");
  // Takes the same rounded numbers as the row below, so that the ability shown agrees with the
  // attributes beside it.
  PowerAttributes power{value("max_hp"), attack, value("defence"), value("magic_defence"), agility, level};
  // The one attack value lands in either magic or power, by the attack type of the role, and the
  // other cell is 0. hp_recovery is 8% of the rounded health as a whole number: 510 gives 40.8, so
  // 41.
  tables.add("npc_info", {{"entry", row},
                          {"name", hero.text("name")},
                          {"gender", hero.text("sex") == "male" ? GENDER_MAN : GENDER_WOMAN},
                          {"class", ROLE_TYPE_HERO},
                          {"level", level},
                          {"star", hero.integer("star")},
                          {"quality", quality},
                          {"vocation_id", vocation},
                          {"attack_type", role.integer("attack_type")},
                          {"head_icon_id", entry},
                          {"image_id", entry},
                          {"image_zoom_rate", 1},
                          {"card_offX", 333},
                          {"hp_num", 1},
                          {"initial_energy", energy},
                          {"max_energy", 1000},
                          {"max_hp", value("max_hp")},
                          {"power", magic ? 0 : attack},
                          {"magic", magic ? attack : 0},
                          {"defence", value("defence")},
                          {"magic_defence", value("magic_defence")},
                          {"agility", agility},
                          {"hit_rate", role.number("hit_rate")},
                          {"duck_rate", role.number("duck_rate")},
                          {"crit_rate", role.number("crit_rate")},
                          {"block_rate", role.number("block_rate")},
                          {"tenacity_rate", role.number("tenacity_rate")},
                          {"hp_recovery", std::round(value("max_hp") * 0.08)},
                          {"rage_recovery", 100},
                          {"skill0", spellEntry(entry, 0, level)},
                          {"skill1", spellEntry(entry, 1, level)},
                          {"skill2", spellEntry(entry, 2, level)},
                          {"skill3", spellEntry(entry, 3, level)},
                          {"normal_attack_skill", strikeEntry(world, hero, vocation)},
                          {"skill_order", ""},
                          {"ability", unitPower(power)},
                          {"description1", hero.text("title") + "，" + kVocations[vocation]},
                          {"description2", hero.text("text")},
                          {"description3", "0"}});
}

}  // namespace

// The heroes whom a new player leads in the first battle, by their place. Who starts with more energy casts first.
static void makeGuideHeroes(const World& world, TableRows& tables) {
  // The row is the key in npc_info, apart from the hero's own entry, so these complete heroes
  // stand beside the level 1 prototypes and replace none of them. The hero is text because
  // World::find compares it with the entry column.
  constexpr struct {
    int row;
    const char* hero;
    int energy;
  } kHeroes[] = {{1991001, "102000", 900},
                 {1991002, "111000", 0},
                 {1991003, "110000", 0},
                 {1991004, "205000", 450},
                 {1991005, "308000", 0}};
  // Level 40 makes addHero take usualStrength(40) for the attributes, and usualStep(40) picks the
  // quality to go with it.
  for (auto& it : kHeroes)
    addHero(world, tables, World::find(world.heroes, "entry", it.hero), it.row, usualStep(40), 40, it.energy);
}

// Each hero gets one row in hero_info, one in hero_growth for each star, and for each step a row
// in hero_quality with its prototype in npc_info. The guide's heroes come once, after the loop.
void makeHeroes(const World& world, TableRows& tables) {
  eachRow(world.heroes, [&](const Row& hero) {
    int64_t entry = hero.integer("entry");
    int vocation = int(hero.integer("vocation"));
    // The item is the hero's own entry, since addStone in items.cpp makes the soul stone under
    // that same number.
    tables.add("hero_info",
               {{"entry", entry}, {"name", hero.text("name")}, {"item", entry}, {"star", hero.integer("star")}});
    tables.add("head_half_relation", {{"type", 2}, {"player_head_icon_id", entry}, {"player_half_icon_id", entry}});
    for (int star = 1; star <= kTopStar; ++star) {
      tables.add(
          "hero_growth",
          {{"hero", entry}, {"star", star}, {"star_up_cost", kStarCost[star - 1]}, {"growth", starGrowth(star)}});
    }
    // The steps form a chain: next names the quality that follows and is 0 at the last one.
    for (int step = 0; step < kSteps; ++step) {
      int quality = kQualities[step];
      // The prototype at quality 10 is the hero's entry itself, at others the entry plus the
      // quality: 102000 at quality 20 would be 102020. The call of addHero below must work it out
      // the same way, or this cell names a row that nobody made.
      Cells row = {{"hero", entry},
                   {"quality", quality},
                   {"next", step + 1 < kSteps ? kQualities[step + 1] : 0},
                   {"prototype", quality == 10 ? entry : entry + quality}};
      // Kinds with vocation 0 suit everybody. The slot becomes part of the column name, such as
      // item0 for slot 0, so two kinds that suit one vocation mustn't share a slot.
      for (auto& kind : world.equipment) {
        if (kind.integer("vocation") == 0 || kind.integer("vocation") == vocation)
          row.emplace_back("item" + kind.text("slot"), equipmentEntry(int(kind.integer("kind")), quality));
      }
      tables.add("hero_quality", std::move(row));
      // Level 1 makes addHero use the growth of the step, so the prototypes differ from one
      // quality to the next.
      addHero(world, tables, hero, quality == 10 ? entry : entry + quality, step, 1, 300);
    }
  });
  makeGuideHeroes(world, tables);
}

void makeAngels(const World& world, TableRows& tables) {
  // The entry is the key of one row, for one star, while kind is the angel itself. Spells,
  // pictures and the activation item follow kind, so all stars of an angel share them.
  auto add = [&](const Row& angel, int64_t entry, int star, int cost, int level) {
    int64_t kind = angel.integer("entry");
    // The ability grows by a fifth of the base with each star: star 3 counts 1.6 times, star 0
    // just once. The fraction is cut off, not rounded.
    Cells row = {{"entry", entry},
                 {"angel_entry", kind},
                 {"star", star},
                 {"max_star", kTopStar},
                 {"name", angel.text("name")},
                 {"quality", angel.integer("quality")},
                 {"angel_type", 1},
                 {"vision_type", angel.integer("type")},
                 {"attack_type", angel.integer("type")},
                 {"activation_item", kind},
                 {"activation_item_num", cost},
                 {"icon", kind},
                 {"image_id", kind},
                 {"image_zoom_rate", 1},
                 {"backcolor", angel.integer("type")},
                 {"card_offX", 333},
                 {"initial_energy", 300},
                 {"max_energy", 1000},
                 {"min_level", level},
                 {"max_level", kTopLevel},
                 {"ability", int(60 * usualStrength(level) * (1 + 0.2 * star))},
                 {"spell0", spellEntry(kind, 0, level)},
                 {"spell1", spellEntry(kind, 1, level)},
                 {"description1", angel.text("title") + "。" + angel.text("text")}};
    // Spell slots 0 and 1 are taken by spell0 and spell1, so aura0 is slot 2, aura1 slot 3 and so
    // on. All six columns are filled, with 0 for places from kTopStar on.
    for (int place = 0; place < 6; ++place)
      row.emplace_back("aura" + std::to_string(place), place < kTopStar ? spellEntry(kind, 2 + place, level) : 0);
    tables.add("angel_info", std::move(row));
  };
  for (auto& angel : world.angels) {
    for (int star = 1; star <= kTopStar; ++star) {
      // Star 1 keeps the angel's own entry and each further star takes the next number, so the
      // entries of two angels must lie at least kTopStar apart. Above quality 3 the cost doubles:
      // star 2 takes 40 stones instead of 20.
      add(angel, angel.integer("entry") + star - 1, star,
          kStarCost[star - 1] * int(angel.integer("quality") > 3 ? 2 : 1), 1);
    }
  }
  // The angel of the first battle, which the guide shows, fights at full strength. Star 0 keeps it out of the
  // catalogue.
  add(world.angels.front(), 5000000, 0, 0, 40);
}

}  // namespace zaro::pack
