// Artifacts and runes.
#include <cmath>

#include "pack/rules/rules.h"
#include "sim/battle_define.h"
#include "tables/growth.h"
#include "tables/row_kinds.h"

namespace zaro::pack {
namespace {

constexpr int kTopAdvance = 10;
constexpr int kArtifactLevels = 60;
constexpr int kRuneLevels = 30, kFirstRune = 25;  // which hero level opens it

struct Attribute {
  const char* column;
  int id;
  double base;  // what a first artifact of white quality gives
};
constexpr Attribute kAttributes[] = {{"max_hp", UNIT_ATTR_MAX_HP, 60},
                                     {"power", UNIT_ATTR_POWER, 4},
                                     {"defence", UNIT_ATTR_DEFENCE, 4},
                                     {"magic", UNIT_ATTR_MAGIC, 4},
                                     {"magic_defence", UNIT_ATTR_MAGIC_DEFENCE, 4},
                                     {"agility", UNIT_ATTR_AGILITY, 2},
                                     {"hit_base", UNIT_ATTR_HIT_BASE, 3},
                                     {"duck_base", UNIT_ATTR_DUCK_BASE, 3},
                                     {"crit_base", UNIT_ATTR_CRIT_BASE, 3},
                                     {"crit_damage_base", UNIT_ATTR_CRIT_DAMAGE_BASE, 3},
                                     {"block_base", UNIT_ATTR_BLOCK_BASE, 3},
                                     {"tenacity_base", UNIT_ATTR_TENACITY_BASE, 3}};

// A misspelt column in the world's data ends the pack here instead of giving a row without the
// attribute.
const Attribute& attributeOf(const std::string& column) {
  for (auto& attribute : kAttributes)
    if (attribute.column == column) return attribute;
  throw std::runtime_error("no attribute " + column);
}

// Writes one item for the pieces and eleven for the artifact, one for each advance from 0 to 10.
// Each of the eleven also gets its attributes in artifact_info and the way to make it in
// item_composite, which together form a chain from the pieces to the top.
void addArtifact(TableRows& tables, const Row& set, const Row& place) {
  int number = int(set.integer("set")), position = int(place.integer("place")), quality = int(set.integer("quality"));
  int first = artifactEntry(set, place), piece = pieceEntry(set, place);
  auto attributes = split(set.text("attributes"), " ");
  std::string name = set.text("name") + place.text("name");
  // All advances share the icon of the first one; the pieces have their own.
  auto item = [&](int entry, const std::string& shown, int type, int arg, int exp, int smelt, const std::string& text) {
    tables.add("item_info", {{"entry", entry},
                             {"name", shown},
                             {"class", type},
                             {"tag", ItemTag::Artifact},
                             {"quality", quality},
                             {"icon", std::to_string(type == ItemClass::ArtifactPiece ? piece : first)},
                             {"price", 0},
                             {"stackable", 9999},
                             {"expire_time", 0},
                             {"auto_sell", 0},
                             {"required_level", 0},
                             {"rune_val", 0},
                             {"exp_score", exp},
                             {"smelt_score", smelt},
                             {"arg0", arg},
                             {"arg1", "50000"},
                             {"arg2", "0"},
                             {"description0", text},
                             {"description1", "0"}});
  };
  // arg0 leads from the pieces to the artifact that they make.
  item(piece, name + "碎片", ItemClass::ArtifactPiece, first, 5 * quality, 4 * quality, "集齐碎片可合成" + name);
  for (int advance = 0; advance <= kTopAdvance; ++advance) {
    int entry = first + advance;
    // Grows with quality and advance: quality 3 at +2 gives 50 * 3 * 3 = 450 exp and 360 for
    // smelting.
    item(entry, advance ? name + "+" + std::to_string(advance) : name, ItemClass::Artifact, 0,
         50 * quality * (1 + advance), 40 * quality * (1 + advance),
         "“" + set.text("name") + "”套装的" + place.text("name"));
    // The top advance has 0 as next_entry, which ends the chain. Odd places of set 1 get
    // drop_chapter 802 and even ones 801; each further set adds two.
    Cells row = {{"entry", entry},
                 {"position", position},
                 {"advance", advance},
                 {"next_entry", advance < kTopAdvance ? entry + 1 : 0},
                 {"needlevel", advance * 5},
                 {"set_entry", number},
                 {"show_set_entry", number},
                 {"node", number * 10 + position},
                 {"drop_chapter", 800 + number * 2 - 1 + position % 2},
                 {"smelt_gold_return", 1000 * quality * (1 + advance)},
                 {"smelt_potion_return", 5 * quality * advance}};
    // The first three attributes are open from the start, the fourth from advance 3.
    for (int slot = 0; slot < 8; ++slot) {
      std::string end = std::to_string(slot);
      // A slot that is still closed already tells its type and growth, only its basic value is 0.
      // Beyond the listed attributes everything is 0, and a ninth attribute would be left out.
      bool exists = size_t(slot) < attributes.size(), open = exists && advance >= (slot < 3 ? 0 : 3);
      const Attribute* attribute = exists ? &attributeOf(attributes[size_t(slot)]) : nullptr;
      // Quality 1 at advance 0 gives the bare base. Power with quality 3 at advance 4 is 4 * 1.8 *
      // 2 = 14.4, rounded up to 15, and its growth 14.4 * 0.12 is rounded up to 2.
      double base = exists ? attribute->base * (0.6 + 0.4 * quality) * (1 + 0.25 * advance) : 0;
      row.emplace_back("attribute_type" + end, exists ? attribute->id : 0);
      row.emplace_back("basic_value" + end, open ? int(std::ceil(base)) : 0);
      row.emplace_back("grow_value" + end, exists ? int(std::ceil(base * 0.12)) : 0);
    }
    tables.add("artifact_info", std::move(row));
    // The first artifact is made of pieces, 20 for quality 2. Later ones take the one before and
    // potions, and from advance 4 pieces again: quality 2 at advance 5 needs 100 potions, 10
    // pieces and a cost of 60000.
    tables.add("item_composite", {{"item_id", entry},
                                  {"item0", advance ? entry - 1 : piece},
                                  {"amount0", advance ? 1 : 10 + 5 * quality},
                                  {"item1", advance ? kArtifactPotion : 0},
                                  {"amount1", advance ? 10 * advance * quality : 0},
                                  {"item2", advance > 3 ? piece : 0},
                                  {"amount2", advance > 3 ? advance * 2 : 0},
                                  {"cost", 5000 * (1 + advance) * quality}});
  }
}

}  // namespace

// Set 3, place 2 gives 630200. The next place is 100 further, which leaves room for the advances
// from 0 to 10 and for the pieces at 50, so kTopAdvance has to stay below 50 and places below 100.
int artifactEntry(const Row& set, const Row& place) {
  return int(600000 + set.integer("set") * 10000 + place.integer("place") * 100);
}
int pieceEntry(const Row& set, const Row& place) { return artifactEntry(set, place) + 50; }

void makeArtifacts(const World& world, TableRows& tables) {
  std::string steps = tables.variable("ARTIFACT_SET_ADVANCE_DESCRIPTION");
  for (auto& set : world.artifacts) {
    for (auto& place : world.artifactPlaces) addArtifact(tables, set, place);
    // What a set gives with two, four, six and eight of its pieces.
    struct Gift {
      const char *text, *attributes;
      double value;  // for white ones, at the first advance
    };
    constexpr Gift kGifts[] = {{"生命+%.0f", "max_hp", 150},
                               {"攻击+%.0f", "power magic", 15},
                               {"双防+%.0f", "defence magic_defence", 12},
                               {"攻击+%.0f", "power magic", 25}};
    int64_t quality = set.integer("quality");
    for (int tier = 1; tier <= 4; ++tier) {
      const Gift& gift = kGifts[tier - 1];
      // At quality 3 the first gift is 450 life; a step of 20 percent shows it as 540. The row
      // keeps the value without the percentage, and only the descriptions contain it.
      double value = gift.value * double(quality);
      Cells row = {{"entry", set.integer("set") * 10 + tier},
                   {"set_entry", set.text("set")},
                   {"quality", quality},
                   {"name", set.text("name")},
                   {"set_number", tier * 2},
                   {"attributes", gift.attributes},
                   {"value", value}};
      for (int advance = 0; advance <= kTopAdvance; ++advance) {
        double shown = value * (1 + double(setPercent(steps, advance)) / 100);
        row.emplace_back("description" + std::to_string(advance),
                         format("%d件：全体英雄", tier * 2) + format(gift.text, shown));
      }
      tables.add("artifact_set", std::move(row));
    }
  }
  for (int level = 1; level <= kArtifactLevels; ++level) {
    Cells row = {{"entry", level}};
    for (int quality = 1; quality <= 5; ++quality) {
      // Whole-number arithmetic: level 10 at quality 2 costs 10 * 2 * 10 * 14 / 5 + 20 = 580. The
      // last level has 0, as nothing follows it.
      row.emplace_back("upgrade_exp" + std::to_string(quality),
                       level < kArtifactLevels ? 10 * quality * level * (level + 4) / 5 + 20 : 0);
    }
    tables.add("artifact_level_info", std::move(row));
  }
}

void makeRunes(const World& world, TableRows& tables) {
  for (auto& rune : world.runes) {
    int64_t kind = rune.integer("rune");
    for (int level = 0; level <= kRuneLevels; ++level) {
      // Level 10 needs 40 + 300 + 600 = 940 runes and 28200 gold. The row of the last level asks
      // for neither, though its diamonds go on by the formula.
      int need = level < kRuneLevels ? 40 + 30 * level + 6 * level * level : 0;
      // The last cell takes the rune's own attribute as its column, so the kind decides which one
      // is filled; its value is cut to a whole number.
      tables.add("rune_level_up", {{"entry", kind},
                                   {"level", level},
                                   {"rune_need", need},
                                   {"gold", need * 30},
                                   {"diamond", 10 + level * 8},
                                   {"unlock_level", level < 6    ? kFirstRune
                                                    : level < 11 ? 40
                                                    : level < 16 ? 50
                                                    : level < 21 ? 60
                                                                 : 70},
                                   {rune.text("attribute"), int(rune.number("value") * level)}});
    }
    // The five slots of a hero open one after the other, each with its own row. The first is there when a player of
    // level 30 first hears of runes, although his heroes are some levels behind.
    for (int slot = 0; slot < 5; ++slot) {
      // Slots 1 to 4 open at 38, 46, 54 and 62.
      tables.add("rune_info", {{"entry", kind * 10 + slot},
                               {"rune", kind},
                               {"icon", std::to_string(10000 + kind)},
                               {"unlock_level", slot ? 30 + slot * 8 : kFirstRune}});
    }
  }
  // What suits the vocation: strength or magic first, then life and its own strong points.
  constexpr int kOfVocation[4][5] = {{}, {2, 1, 3, 11, 12}, {4, 1, 5, 7, 9}, {2, 9, 6, 8, 10}};
  for (auto& hero : world.heroes) {
    Cells row = {{"hero", hero.text("entry")}};
    for (int slot = 0; slot < 5; ++slot)
      row.emplace_back("rune" + std::to_string(slot), kOfVocation[hero.integer("vocation")][slot] * 10 + slot);
    tables.add("hero_rune_info", std::move(row));
  }
}

}  // namespace zaro::pack
