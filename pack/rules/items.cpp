// Items: equipment and its patterns, soul stones, and the single items of items.csv.
#include <chrono>
#include <cmath>
#include <set>

#include "base/text.h"
#include "pack/rules/each_row.h"
#include "pack/rules/rules.h"
#include "tables/hero_quality.h"
#include "tables/row_kinds.h"

namespace zaro::pack {
namespace {

// A level 1 hero, whom equipment strengthens by a share.
constexpr double kHeroHp = 510, kHeroAttack = 69, kHeroDefence = 20, kHeroMagicDefence = 21, kHeroAgility = 110;

// A rate that isn't listed throws from at(), which stops the making of tables. The same word is
// also the column that addEquipment fills, so a new rate needs both a name here and a column in
// item_info.
const char* rateText(const std::string& rate) {
  static const std::map<std::string, const char*> names = {{"crit_base", "暴击"},  {"hit_base", "命中"},
                                                           {"duck_base", "闪避"},  {"tenacity_base", "韧性"},
                                                           {"block_base", "格挡"}, {"crit_damage_base", "暴击伤害"}};
  return names.at(rate);
}

// Who can wear a piece: only a hero of the very quality that it is made for, as his name tells it.
std::string wearerText(int quality, int level) {
  // Indexed by grade - 1. The first place is empty because the lowest quality returns before it is
  // read, so grade 2 is the first with a colour.
  constexpr const char* grades[] = {"", "绿色", "蓝色", "紫色"};
  std::string reached = std::to_string(level) + "级";
  if (quality == kQualities[0]) return "英雄" + reached + "可用";
  std::string step = grades[gradeOf(quality) - 1];
  // Without marks the colour stands alone; with two of them the text gets "+2" after it.
  if (marksOf(quality)) step += "+" + std::to_string(marksOf(quality));
  return "英雄进阶到" + step + "、达到" + reached + "后可用";
}

// Makes one piece of one kind at one step, and from quality 20 on also its pattern and the recipe
// that joins them.
void addEquipment(const World& world, TableRows& tables, const Row& kind, int step) {
  // The same step picks the row of world.steps and the place in kQualities, so both lists must
  // keep the same order.
  const Row& series = world.steps[size_t(step)];
  int number = int(kind.integer("kind")), quality = kQualities[step], grade = gradeOf(quality);
  int entry = equipmentEntry(number, quality), level = int(series.integer("level"));
  double share = equipmentShare(step);
  // What the pieces of a set weigh together, so that a whole set adds the share.
  auto bonus = [&](const char* column, double whole, double base) {
    // The weight of this kind is divided by that of the whole set, then taken of the hero's base
    // value. A max_hp weight of 1 at a share of 0.5 gives 1 / 3.7 * 510 * 0.5 = 68.9, with one
    // decimal kept.
    return std::round(kind.number(column) / whole * base * share * 10) / 10;
  };
  int vocation = int(kind.integer("vocation"));
  double attack = bonus("attack", 2.9, kHeroAttack);
  std::string name = series.text("series") + kind.text("name"), rate = kind.text("rates");
  int64_t price = 200 + 150 * level;
  // A piece for everybody, with vocation 0, has its attack in both power and magic; others have it
  // in one of them. The rate is a column name out of the list, and its value grows with the level:
  // level 15 gives 54 / 10 + 1 = 6.4. The icon is numbered by grade * 10, so all qualities of a
  // grade look alike.
  Cells row = {{"entry", entry},
               {"name", name},
               {"class", ItemClass::Equipment},
               {"tag", ItemTag::Equipment},
               {"quality", series.text("item_quality")},
               {"icon", std::to_string(equipmentEntry(number, grade * 10))},
               {"price", price},
               {"stackable", 999},
               {"required_level", level},
               {"rune_val", 10 + level * 2},
               {"arg1", "0"},
               {"arg2", "0"},
               {"max_hp", bonus("max_hp", 3.7, kHeroHp)},
               {"power", vocation == VOCATION_FS ? 0 : attack},
               {"magic", vocation == VOCATION_FS || !vocation ? attack : 0},
               {"defence", bonus("defence", 2.4, kHeroDefence)},
               {"magic_defence", bonus("magic_defence", 2.4, kHeroMagicDefence)},
               {"agility", bonus("agility", 1.1, kHeroAgility * 0.4)},
               {rate, std::round(level * 3.6) / 10 + 1},
               {"description0", std::string(rateText(rate)) + "出众的" + kind.text("name")},
               {"description1", series.text("series") + "系列装备，" + wearerText(quality, level)}};
  tables.add("item_info", std::move(row));
  // Lower pieces have neither pattern nor recipe. makeShops draws the same line at 20 and sells
  // those whole, so the two must change together.
  if (quality < 20) return;

  int pattern = patternEntry(number, quality);
  // The price is an eighth of the piece's, in whole numbers: at level 15 the piece is 2450 and the
  // pattern 306.
  tables.add("item_info", {{"entry", pattern},
                           {"name", name + "图纸"},
                           {"class", ItemClass::Pattern},
                           {"tag", ItemTag::Material},
                           {"quality", series.text("item_quality")},
                           {"icon", std::to_string(patternEntry(number, grade * 10))},
                           {"price", price / 8},
                           {"stackable", 9999},
                           {"required_level", level},
                           {"arg1", "0"},
                           {"arg2", "0"},
                           {"description0", "集齐图纸可合成" + name},
                           {"description1", "0"}});
  // Asks for patterns and one piece of the same kind whose quality is 10 lower, so that quality
  // must be among kQualities too. Grade 3 at step 7 takes 4 * 2 + 2 = 10 patterns.
  tables.add("item_composite", {{"item_id", entry},
                                {"item0", pattern},
                                {"amount0", 4 * (grade - 1) + step % 5},
                                {"item1", equipmentEntry(number, quality - 10)},
                                {"amount1", 1},
                                {"cost", 500 + 250 * level}});
}

// Serves heroes and angels, told apart by type. The stone takes its owner's entry, which hero_info
// and angel_info name as their item, so owners and other items mustn't share numbers. A hero's
// stone has his star plus 2 as quality, an angel's has the angel's own.
void addStone(TableRows& tables, const Row& owner, int type, const std::string& source, const std::string& text) {
  tables.add("item_info",
             {{"entry", owner.text("entry")},
              {"name", owner.text("name") + (type == ItemClass::SoulStone ? "灵魂石" : "之魂")},
              {"class", type},
              {"tag", ItemTag::Stone},
              {"quality", type == ItemClass::SoulStone ? owner.integer("star") + 2 : owner.integer("quality")},
              {"icon", owner.text("entry")},
              {"price", 500},  // for who needs no more of them
              {"stackable", 9999},
              {"arg1", source},
              {"arg2", text},
              {"description0", type == ItemClass::SoulStone ? "集齐后可召唤英雄" + owner.text("name") + "，或为其升星"
                                                            : "集齐后可召唤天使" + owner.text("name") + "，或为其升星"},
              {"description1", "0"}});
}

// When "2026-10-01" begins in the game: at five in the morning, eight hours east of Greenwich.
int64_t dayBegins(const std::string& date) {
  // An item without an end date gets 0 as its expire_time.
  if (date.empty()) return 0;
  using namespace std::chrono;
  // A date with fewer than three parts throws from at(), and eachRow then adds the place of the
  // item's row.
  auto parts = split(date, "-");
  sys_days day = year(int(toInt(parts.at(0)))) / int(toInt(parts.at(1))) / int(toInt(parts.at(2)));
  // Seconds since 1970 in UTC. Five o'clock there is three hours before midnight in Greenwich, so
  // "2026-10-01" begins on September 30 at 21:00 UTC.
  return day.time_since_epoch().count() * 86400 + (5 - 8) * 3600;
}

}  // namespace

// Kind 12 at quality 21 is 811221. Kind and quality must both stay below 100, or the numbers run
// into another kind's or into the patterns'.
int equipmentEntry(int kind, int quality) { return 810000 + kind * 100 + quality; }
// The same scheme, 10000 higher, so a piece and its pattern differ by just that.
int patternEntry(int kind, int quality) { return 820000 + kind * 100 + quality; }

void makeItems(const World& world, TableRows& tables) {
  eachRow(world.items, [&](const Row& item) {
    bool food = item.integer("class") == ItemClass::ArtifactFood;
    // The value column of the list has two uses: a rune stone's goes to rune_val, an artifact
    // food's to exp_score, and other classes have "0" in both. A reward is asked of the tables
    // only when the item opens into something.
    tables.add("item_info", {{"entry", item.text("entry")},
                             {"name", item.text("name")},
                             {"class", item.text("class")},
                             {"tag", item.text("tag")},
                             {"quality", item.text("quality")},
                             {"icon", item.text("entry")},
                             {"price", item.text("price")},
                             {"stackable", item.text("stackable")},
                             {"expire_time", dayBegins(item.text("ends"))},
                             {"auto_sell", item.text("taken") == "after"    ? 2
                                           : item.text("taken") == "before" ? 1
                                                                            : 0},
                             {"required_level", item.integer("entry") == kSweepTicket ? 15 : 0},
                             {"rune_val", item.integer("class") == ItemClass::RuneStone ? item.text("value") : "0"},
                             {"exp_score", food ? item.text("value") : "0"},
                             {"arg0", item.text("arg0")},
                             {"arg1", item.text("arg1")},
                             {"arg2", "0"},
                             {"opens", item.text("opens").empty() ? 0 : tables.reward(item.text("opens"))},
                             {"description0", item.text("text")},
                             {"description1", "0"}});
  });
  // Every kind is made at every step, so world.steps needs at least kSteps rows.
  for (auto& kind : world.equipment)
    for (int step = 0; step < kSteps; ++step) addEquipment(world, tables, kind, step);
  // Most heroes' stones drop in the elite campaign; the legends merchant brings his own.
  for (auto& hero : world.heroes) {
    // Hero 313000 alone has a source of his own; arg1 and arg2 change together, since one is the
    // code and the other the words for the same place.
    addStone(tables, hero, ItemClass::SoulStone, hero.integer("entry") == 313000 ? "10370,7" : "0,-1",
             hero.integer("entry") == 313000 ? "传奇商人" : "精英关卡");
  }
  for (auto& angel : world.angels) addStone(tables, angel, ItemClass::AngelStone, "10090,4", "试炼商店");
}

}  // namespace zaro::pack
