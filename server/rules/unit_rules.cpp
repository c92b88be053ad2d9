/*
 * Copies the tables into maps once, in the constructor, and works out attributes and power of
 * heroes and angels from them. The make methods fill in the basic fields and leave the rest to
 * update, which can run again on the same record because it starts from the tables and not from
 * its earlier results. The fighter methods only copy what update has stored, so update must come
 * first. grow is separate: it turns experience into levels by the same level table.
 */
#include "server/rules/unit_rules.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "proto/fight.pb.h"
#include "proto/units.pb.h"
#include "sim/battle_define.h"
#include "tables/hero_quality.h"
#include "tables/power.h"
#include "tables/row_kinds.h"
#include "tables/sql_manager.h"

namespace zaro::server {
namespace {

// The attributes' names, which are the same in messages and tables.
const std::vector<std::string>& attributeNames() {
  // Built once, on first use. The position of a field in the message is its index in Attributes,
  // which attributesOf, read and write all rely on.
  static const std::vector<std::string> names = [] {
    std::vector<std::string> list;
    auto type = proto::UnitAttributes::descriptor();
    for (int i = 0; i < type->field_count(); ++i) list.push_back(type->field(i)->name());
    return list;
  }();
  return names;
}

}  // namespace

struct UnitRules::Tables {
  struct Prototype {
    Attributes attributes{};
    int attackType = DAMAGE_TYPE_POWER;
    std::array<int, 4> skills{};
  };
  // One step of a hero's quality: the prototype that gives his basic attributes from there on, and
  // what he keeps from earlier equipment.
  struct Quality {
    int quality = 0, prototype = 0;
    Attributes wornOut{};  // by all qualities before
  };
  // `need` is indexed by Grows: player, hero, angel. The defaults describe a level that multiplies
  // by 1 and can't be left, since a need of 0 stops grow.
  struct Level {
    int need[3] = {};
    int heroes = 0;
    double growth = 1;
  };
  struct Angel {
    std::array<int, 2> spells{};
    std::array<int, 6> auras{};
    int power = 0;
  };

  std::map<int, Prototype> prototypes;
  std::map<int, Attributes> items;
  std::map<int, std::vector<Quality>> qualities;     // by hero, ascending
  std::map<std::pair<int, int>, double> starGrowth;  // hero, star
  std::map<int, int> firstStar;
  std::vector<Level> levels;                    // from level 1
  std::map<std::pair<int, int>, Angel> angels;  // kind, star
  std::map<int, std::array<int, 5>> runes;      // hero: the kind in each slot
  std::map<std::pair<int, int>, Attributes> runeLevels;
  std::map<int, int> spellLevels;

  // Attributes for which the table has no column stay 0, so tables with different sets of columns
  // can share this. The array has 22 places, which is the limit for the fields of the message.
  static Attributes attributesOf(const Row& row) {
    Attributes result{};
    auto& names = attributeNames();
    for (size_t i = 0; i < names.size(); ++i) {
      if (std::find(row.columnNames().begin(), row.columnNames().end(), names[i]) != row.columnNames().end())
        result[i] = row.number(names[i]);
    }
    return result;
  }
  // Numbers outside the table take the nearest level: 0 reads as level 1, and 70 in a table of 60
  // as level 60. There must be at least one level.
  const Level& level(int number) const { return levels[size_t(std::clamp(number, 1, int(levels.size())) - 1)]; }
};

static void add(std::array<double, 22>& to, const std::array<double, 22>& what, double factor = 1) {
  for (size_t i = 0; i < to.size(); ++i) to[i] += what[i] * factor;
}

UnitRules::UnitRules(const SqlManager& sql) : tables_(std::make_unique<Tables>()) {
  auto& t = *tables_;
  auto each = [&](const char* table, auto&& use) {
    RowList rows;
    sql.getTable(table, rows);
    for (auto& row : rows) use(row);
  };
  each("npc_info", [&](const Row& row) {
    if (row.integer("class") != ROLE_TYPE_HERO) return;
    auto& prototype = t.prototypes[int(row.integer("entry"))];
    prototype.attributes = Tables::attributesOf(row);
    prototype.attackType = int(row.integer("attack_type"));
    for (int i = 0; i < 4; ++i) prototype.skills[size_t(i)] = int(row.integer("skill" + std::to_string(i)));
  });
  // Has to be loaded before hero_quality, which adds up the attributes of these items.
  each("item_info", [&](const Row& row) {
    if (row.integer("tag") == ItemTag::Equipment) t.items[int(row.integer("entry"))] = Tables::attributesOf(row);
  });
  // A running total for each hero. It is right only if the rows of a hero come with ascending
  // quality.
  std::map<int, Attributes> worn;
  each("hero_quality", [&](const Row& row) {
    int hero = int(row.integer("hero"));
    // Stored before the items of this quality are added, since the hero still wears those. If the
    // six items of the first quality give 5 power each, the first entry has 0 worn out and the
    // second 30.
    t.qualities[hero].push_back({int(row.integer("quality")), int(row.integer("prototype")), worn[hero]});
    for (int i = 0; i < 6; ++i) add(worn[hero], t.items[int(row.integer("item" + std::to_string(i)))]);
  });
  each("hero_growth", [&](const Row& row) {
    t.starGrowth[{int(row.integer("hero")), int(row.integer("star"))}] = row.number("growth");
  });
  each("hero_info", [&](const Row& row) { t.firstStar[int(row.integer("entry"))] = int(row.integer("star")); });
  // The position in the list is the level less one, so the rows must come in order from level 1
  // without gaps.
  each("xp_for_level", [&](const Row& row) {
    t.levels.push_back({{int(row.integer("player_xp_for_next_level")), int(row.integer("hero_xp_for_next_level")),
                         int(row.integer("angel_xp_for_next_level"))},
                        int(row.integer("hero_max_level")),
                        row.number("growth")});
  });
  each("angel_info", [&](const Row& row) {
    auto& angel = t.angels[{int(row.integer("angel_entry")), int(row.integer("star"))}];
    for (int i = 0; i < 2; ++i) angel.spells[size_t(i)] = int(row.integer("spell" + std::to_string(i)));
    for (int i = 0; i < 6; ++i) angel.auras[size_t(i)] = int(row.integer("aura" + std::to_string(i)));
    angel.power = int(row.integer("ability"));
  });
  // Leads from a rune's entry to its kind, and must be filled before hero_rune_info is read. Runes
  // are later looked up by kind and level.
  std::map<int, int> runeKinds;
  each("rune_info", [&](const Row& row) { runeKinds[int(row.integer("entry"))] = int(row.integer("rune")); });
  each("hero_rune_info", [&](const Row& row) {
    for (int i = 0; i < 5; ++i)
      t.runes[int(row.integer("hero"))][size_t(i)] = runeKinds[int(row.integer("rune" + std::to_string(i)))];
  });
  each("rune_level_up", [&](const Row& row) {
    t.runeLevels[{int(row.integer("entry")), int(row.integer("level"))}] = Tables::attributesOf(row);
  });
  RowList levels;
  // Spells of type 100 are left out, so they add nothing to the spell levels that count for power.
  sql.getSqlRecords("spell_info", "select entry, level from spell_info where type <> 100", levels);
  for (auto& row : levels) t.spellLevels[int(row.integer("entry"))] = int(row.integer("level"));
  // Keeps level() from reaching into an empty list.
  if (t.levels.empty()) t.levels.emplace_back();
}

UnitRules::~UnitRules() = default;

void UnitRules::read(Attributes& attributes, const proto::UnitAttributes& record) {
  auto type = proto::UnitAttributes::descriptor();
  for (int i = 0; i < type->field_count(); ++i)
    attributes[size_t(i)] = record.GetReflection()->GetDouble(record, type->field(i));
}

// Rounds to four decimals: 1.23456 becomes 12345.6, then 12346, and is stored as 1.2346.
void UnitRules::write(const Attributes& attributes, proto::UnitAttributes& record) {
  auto type = proto::UnitAttributes::descriptor();
  for (int i = 0; i < type->field_count(); ++i)
    record.GetReflection()->SetDouble(&record, type->field(i), std::round(attributes[size_t(i)] * 10000) / 10000);
}

// The hero's first star is a lower bound: with a first star of 2, a wish for 0 gives 2 and a wish
// for 4 gives 4. An unknown hero is logged and still returned, without a star.
proto::ServerHero UnitRules::makeHero(int entry, int level, int star, int quality) const {
  proto::ServerHero hero;
  hero.set_entry(entry);
  hero.set_level(level);
  auto first = tables_->firstStar.find(entry);
  if (first == tables_->firstStar.end()) logError("no hero %d", entry);
  else hero.set_star(std::max(star, first->second));
  hero.set_quality(quality);
  for (int i = 0; i < 6; ++i) hero.add_items(0);
  update(hero);
  return hero;
}

// Attributes and power are computed afresh, so repeated calls don't pile up. A hero without a
// prototype is logged and left as he was. What `shared` gives goes into unit and power but not
// into base_unit, and must be passed again at each call to stay in.
void UnitRules::update(proto::ServerHero& hero, const proto::UnitAttributes* shared) const {
  auto& t = *tables_;
  auto found = t.qualities.find(hero.entry());
  const Tables::Quality* quality = nullptr;
  if (found != t.qualities.end()) {
    // The last match wins, which is the highest quality reached because the list ascends: with
    // steps 10, 20 and 30, a hero of quality 25 takes 20. Below the first step there is none.
    for (auto& it : found->second)
      if (it.quality <= hero.quality()) quality = &it;
  }
  auto prototype = quality ? t.prototypes.find(quality->prototype) : t.prototypes.end();
  if (prototype == t.prototypes.end())
    return logError("hero %d has no prototype at quality %d", hero.entry(), hero.quality());
  hero.set_prototype(quality->prototype);

  // Skill i opens at grade i; what has been raised stays.
  while (hero.spells_size() < 4) hero.add_spells(0);
  int spellLevels = 0;
  for (int i = 0; i < 4; ++i) {
    // Only empty places are filled. At grade 2 these are skills 0 and 1.
    if (!hero.spells(i) && gradeOf(hero.quality()) > i) hero.set_spells(i, prototype->second.skills[size_t(i)]);
    auto level = t.spellLevels.find(hero.spells(i));
    if (level != t.spellLevels.end()) spellLevels += level->second;
  }

  // Levels and stars raise hit points, attack and defence; speed and rates belong to the prototype.
  static const size_t kGrowing = 5;  // max_hp, power, defence, magic, magic_defence come first
  auto star = t.starGrowth.find({hero.entry(), hero.star()});
  // Both factors multiply: a level growth of 3 and a star growth of 1.5 make 4.5. A star that the
  // table doesn't list counts as 1.
  double growth = t.level(hero.level()).growth * (star == t.starGrowth.end() ? 1 : star->second);
  Attributes own = prototype->second.attributes;
  for (size_t i = 0; i < kGrowing; ++i) own[i] *= growth;
  // Two percent of the prototype's value for each level above the first, so level 51 doubles it.
  // The star has no part in this.
  own[5] *= 1 + 0.02 * (hero.level() - 1);  // agility
  // Added after the growth, so old equipment isn't multiplied by level and star.
  add(own, quality->wornOut);

  Attributes all = own;
  for (int item : hero.items())
    if (auto it = t.items.find(item); it != t.items.end()) add(all, it->second);
  auto runes = t.runes.find(hero.entry());
  for (auto& rune : hero.runes()) {
    // `idx` picks the kind of rune from the hero's five slots. A rune with another idx, or of a
    // level that isn't in the table, adds nothing.
    if (runes != t.runes.end() && rune.idx() >= 0 && rune.idx() < 5) {
      if (auto it = t.runeLevels.find({runes->second[size_t(rune.idx())], rune.level()}); it != t.runeLevels.end())
        add(all, it->second);
    }
  }
  if (shared) {
    Attributes more{};
    read(more, *shared);
    add(all, more);
  }
  // A hero strikes with one kind of attack only.
  for (auto* attributes : {&own, &all}) (*attributes)[prototype->second.attackType == DAMAGE_TYPE_POWER ? 3 : 1] = 0;
  write(own, *hero.mutable_base_unit());
  write(all, *hero.mutable_unit());
  // One of all[1] and all[3] is 0 by now, so their sum is the attack that the hero really uses.
  hero.set_ability(unitPower({all[0], all[1] + all[3], all[2], all[4], all[5], spellLevels, all[6], all[7], all[8],
                              all[9], all[10], all[11]}));
}

// If there is no row for this kind and star, update logs it and the angel comes back without
// spells, auras and power.
proto::ServerAngel UnitRules::makeAngel(int kind, int star, int level) const {
  proto::ServerAngel angel;
  angel.set_angel_entry(kind);
  angel.set_star(star);
  angel.set_level(level);
  update(angel);
  return angel;
}

// Spells and auras that are already there stay, and only missing places are filled. The row
// depends on the star, so a changed star can bring another basic power.
void UnitRules::update(proto::ServerAngel& angel) const {
  auto found = tables_->angels.find({angel.angel_entry(), angel.star()});
  if (found == tables_->angels.end()) return logError("no angel %d with %d stars", angel.angel_entry(), angel.star());
  auto& row = found->second;
  while (angel.spells_size() < 2) angel.add_spells(row.spells[size_t(angel.spells_size())]);
  while (angel.auras_size() < 6) angel.add_auras(0);
  int spellLevels = 0;
  auto count = [&](int spell) {
    if (auto it = tables_->spellLevels.find(spell); it != tables_->spellLevels.end()) spellLevels += it->second;
  };
  for (int i = 0; i < 6; ++i) {  // every star opens an aura
    // With 3 stars the auras 0 to 2 are open and the others stay 0.
    if (!angel.auras(i) && i < angel.star()) angel.set_auras(i, row.auras[size_t(i)]);
    count(angel.auras(i));
  }
  for (int spell : angel.spells()) count(spell);
  // Half of the basic power is fixed and half grows with the level. A basic power of 1000 at
  // growth 3 with 4 spell levels gives 1000 x 2 + 40 = 2040.
  angel.set_ability(int(row.power * (0.5 + 0.5 * tables_->level(angel.level()).growth) + spellLevels * 10));
}

// Takes the full attributes in unit, not base_unit, as the last update left them.
proto::ServerFightUnit UnitRules::fighter(const proto::ServerHero& hero, int position) const {
  proto::ServerFightUnit unit;
  unit.set_type(FIGHTER_HERO);
  unit.set_refer(hero.entry());
  unit.set_position(position);
  unit.set_level(hero.level());
  unit.set_star(hero.star());
  unit.set_quality(hero.quality());
  unit.set_ability(hero.ability());
  *unit.mutable_spells() = hero.spells();
  *unit.mutable_unit() = hero.unit();
  return unit;
}

proto::ServerFightUnit UnitRules::fighter(const proto::ServerAngel& angel) const {
  proto::ServerFightUnit unit;
  unit.set_type(FIGHTER_ANGEL);
  unit.set_refer(angel.angel_entry());
  unit.set_level(angel.level());
  unit.set_star(angel.star());
  unit.set_ability(angel.ability());
  *unit.mutable_spells() = angel.spells();
  // The fight gets one list, with the auras behind the spells.
  unit.mutable_spells()->MergeFrom(angel.auras());
  // Creates the empty message, so that the field is present although an angel has no attributes.
  unit.mutable_unit();
  return unit;
}

// With needs of 100 and 200 for the first levels, level 1 with 50 xp that gains 300 has 350. It
// pays 100 and then 200, and ends at level 3 with 50, if `highest` is 3 or more.
UnitRules::Progress UnitRules::grow(Grows kind, Progress now, int64_t gained, int highest) const {
  int64_t xp = now.xp + gained;
  // Reads the present level at each call, so the need changes as the loop climbs.
  auto need = [&] { return int64_t(tables_->level(now.level).need[int(kind)]); };
  // A need of 0 ends the climb. Without that check the loop would go up to `highest` at no cost.
  while (now.level < highest && xp >= need() && need() > 0) {
    xp -= need();
    ++now.level;
  }
  // If `highest` is 2 in the example above, 250 xp are left at a need of 200, and 199 are kept.
  // Where the need is 0, nothing is kept.
  now.xp = int(std::min<int64_t>(xp, std::max<int64_t>(need() - 1, 0)));
  return now;
}

int UnitRules::topLevel() const { return int(tables_->levels.size()); }
// The limit comes from the row of the player's level, and levels beyond the table use its last
// row.
int UnitRules::highestLevel(int playerLevel) const { return tables_->level(playerLevel).heroes; }

}  // namespace zaro::server
