/*
 * Turns a hero's record and the tables into the state of a rune, and sorts heroes and food for the
 * screens. The RuneInfo constructor goes from the hero's row to the rune's kind and on to its
 * level rows, which value and limitText read later. Level and experience are copied, so a RuneInfo
 * must be built anew once the hero has changed.
 */
#include "features/runes/rune_data_help.h"

#include <algorithm>

#include "base/text.h"
#include "base/time_util.h"
#include "model/attr_manager.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "tables/row_kinds.h"

namespace zaro {

// Of these columns a level of a rune fills one.
constexpr std::string_view kAttributes[] = {"max_hp",     "power",        "defence",   "magic",     "magic_defence",
                                            "agility",    "hit_base",     "duck_base", "crit_base", "crit_damage_base",
                                            "block_base", "tenacity_base"};

// Returns the first column above zero, in the order of kAttributes, or an empty view when there is
// none. Callers have to check for that before they read the column.
static std::string_view attributeOf(const Row& level) {
  for (auto attribute : kAttributes)
    if (level.integer(attribute) > 0) return attribute;
  return {};
}

RuneInfo::RuneInfo(const ClientHero& hero, int idx) : idx(idx) {
  TimeUtil timed;
  Row kinds = g_dataManager->getRow("hero_rune_info", hero.entry, "hero");
  Row info = g_dataManager->getRow("rune_info", kinds.integer("rune" + toText(idx)), "entry");
  // Must come before the lines below, which take both maxima and the name from levels_.
  levels_ = {g_dataManager->getTableData("rune_level_up", info.text("rune"), "entry"), hero.level};
  maxLevel = levels_.top;
  maxRuneLevel = levels_.highest;
  icon = info.text("icon");
  runeUnLockLv = int(info.integer("unlock_level"));
  isLocked = hero.level < runeUnLockLv;
  // The first row that raises an attribute names the rune; later rows leave the name alone.
  for (auto& row : levels_.rows()) {
    if (auto attribute = attributeOf(row); name.empty() && !attribute.empty())
      name = replaceAll(g_attrManager->getAttrName(attribute), "：", "");
  }
  // A rune without a record stays at level 0 with no experience.
  if (auto at = hero.runes.find(idx); at != hero.runes.end()) {
    curLevel = at->second.level;
    runeExp = at->second.value;
  }
}

// A level without a row, or whose row raises nothing, gives 0.
int64_t RuneInfo::value(int level) const {
  for (auto& row : levels_.rows()) {
    if (auto attribute = attributeOf(row); row.integer("level") == level && !attribute.empty())
      return row.integer(attribute);
  }
  return 0;
}

std::string RuneInfo::limitText() const {
  if (curLevel >= maxRuneLevel) return getTxt("m00411");
  // openRune asks once curLevel has reached maxLevel. As curLevel is still below maxRuneLevel
  // here, maxLevel + 1 is at most maxRuneLevel.
  int64_t heroLevel = levels_.at(maxLevel + 1, "unlock_level");
  return format(getTxt("m00412").c_str(), int(heroLevel), std::max(maxLevel, levels_.reachedAt(heroLevel)));
}

// --- lists

std::vector<RuneInfo> RuneDataHelp::getHeroRuneList(const ClientHero& hero) {
  std::vector<RuneInfo> runes;
  for (int idx = 0; idx < kRuneSlots; ++idx) runes.emplace_back(hero, idx);
  return runes;
}

std::vector<Ref<ClientHero>> RuneDataHelp::sortHeroData() {
  // Copies the list, so sorting leaves the player's own order as it was, while the heroes
  // themselves are shared.
  auto heroes = g_roleData->heroes;
  auto key = [](const ClientHero& hero) {
    // Negated fields put higher values first. The entry settles ties, lower first.
    return std::tuple(-hero.level, -hero.star, -hero.quality, -hero.xp, hero.entry);
  };
  std::sort(heroes.begin(), heroes.end(), [&](auto& a, auto& b) { return key(*a) < key(*b); });
  return heroes;
}

bool RuneDataHelp::isUsable(const ClientStock& stock) {
  int64_t tag = stock.itemVo.integer("tag");
  return stock.itemVo.integer("rune_val") > 0 &&
         (tag == ItemTag::Equipment || tag == ItemTag::Consumable || stock.itemClass == ItemClass::RuneStone);
}

// The upper bound is excluded: a stone with arg0 5 and arg1 10 suits levels 5 to 9. Items of other
// classes suit any level.
bool RuneDataHelp::suits(const Row& item, int level) {
  return item.integer("class") != ItemClass::RuneStone ||
         (level >= item.integer("arg0") && level < item.integer("arg1"));
}

}  // namespace zaro
