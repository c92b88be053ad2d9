/*
 * Looks up the game's tables through g_SqlManager, which must exist before the first query, and
 * joins rows of several tables where an answer needs it. Variables, items, buffs, skills and
 * effect scales are kept in maps under the text of their key, until clearFightCache empties these.
 * The other lookups query the tables on every call. A single row that isn't found comes back as an
 * empty Row, which tests as false, so callers check it before reading columns.
 */
#include "services/data_manager.h"

#include <algorithm>
#include <set>

#include "base/log.h"
#include "proto/asset_type.h"
#include "tables/growth.h"
#include "tables/row_kinds.h"
#include "tables/sql_manager.h"
#include "tables/vip.h"

namespace zaro {

RowList DataManager::getTableData(const std::string& table, const TableValue& value, const std::string& column) const {
  RowList rows;
  g_SqlManager->getRecords(table, column, value.text, rows);
  return rows;
}

// Reads every matching row and keeps the first, so a column whose values repeat leaves the choice
// to the order of the query.
Row DataManager::getRow(const std::string& table, const TableValue& value, const std::string& column) const {
  RowList rows = getTableData(table, value, column);
  return rows.empty() ? Row() : rows.front();
}

RowList DataManager::getTableByTwo(const std::string& table, const std::string& column, const TableValue& value,
                                   const std::string& column2, const TableValue& value2) const {
  RowList rows;
  std::string columns[] = {column, column2}, values[] = {value.text, value2.text};
  g_SqlManager->getRecords1(table, columns, values, rows);
  return rows;
}

Row DataManager::getTableByConTwo(const std::string& table, const std::string& column, const TableValue& value,
                                  const std::string& column2, const TableValue& value2) const {
  RowList rows = getTableByTwo(table, column, value, column2, value2);
  return rows.empty() ? Row() : rows.front();
}

RowList DataManager::getWholeTable(const std::string& table) const {
  RowList rows;
  g_SqlManager->getTable(table, rows);
  return rows;
}

// The key is the value's text alone, so each map may serve only one table and column. Only rows
// that were found are kept; a missing one is queried again at each call.
Row DataManager::cached(std::unordered_map<std::string, Row>& cache, const char* table, const char* column,
                        const TableValue& value) {
  auto known = cache.find(value.text);
  if (known != cache.end()) return known->second;
  Row row = getRow(table, value, column);
  if (row) cache[value.text] = row;
  return row;
}

std::string DataManager::getVariables(const std::string& key) {
  Row row = cached(serverConfig, "variables", "key", key);
  return row ? row.text("value") : std::string();
}

Row DataManager::getItemData(const TableValue& entry) { return cached(itemList, "item_info", "entry", entry); }
Row DataManager::getBuffVOByEntry(const TableValue& entry) { return cached(buffList, "buff_info", "entry", entry); }

DataManager::Skill DataManager::getSkillVOById(const TableValue& entry) {
  auto known = allSkills.find(entry.text);
  if (known != allSkills.end()) return known->second;
  Skill skill{getRow("spell_info", entry, "entry"), {}};
  if (!skill) {
    trace("!!!ERROR no spell info %s", entry.text.c_str());
    return skill;
  }
  int64_t type = skill.spell.integer("type");
  // The type decides which table holds the effects: these three kinds have theirs in the
  // initiative one, the rest in the passive one.
  bool initiative = type == SPELL_TYPE_INITIATIVE || type == SPELL_TYPE_AUX || type == SPELL_TYPE_STRIKE;
  skill.effects = getTableData(initiative ? "spell_initiative_effect" : "spell_passive_effect", entry, "spell");
  if (skill.effects.empty()) trace("!!!ERROR no sub spell info %s", entry.text.c_str());
  // A skill without effects is stored as well, so its trace comes once until the cache is cleared.
  // One without a spell row returned earlier and is looked up anew each time.
  return allSkills[entry.text] = skill;
}

// Rows of one node differ by level. The match is fetched again by its entry, so that the skill
// comes with its effects and from the cache; without a match the skill is empty and tests as
// false.
DataManager::Skill DataManager::getSkillVOByClassLevel(const TableValue& node, int64_t level) {
  for (auto& row : getTableData("spell_info", node, "node"))
    if (row.integer("level") == level) return getSkillVOById(row.text("entry"));
  return {};
}

// Takes the effect's own zoom_rate, else the default from the variables, else 1.6, and passes over
// any that isn't above 0. The result is stored even when it is a default, so an effect without a
// row is queried only once.
double DataManager::getEffectScale(const std::string& name) {
  auto known = effectScale.find(name);
  if (known != effectScale.end()) return known->second;
  Row row = name.empty() ? Row() : getRow("fight_effect_zoom", name, "fight_effect_name");
  double scale = row ? row.number("zoom_rate") : 0;
  if (scale <= 0) scale = getVariableNumber("FIGHT_EFFECT_DEFAULT_ZOOM");
  return effectScale[name] = scale > 0 ? scale : 1.6;
}

// --- items: where they come from and what they make

RowList DataManager::getDropBaseAry(const TableValue& dropId) const {
  RowList drops;
  // The drops of all groups are meant to gather in one list, which relies on getRecords adding to
  // it.
  for (auto& group : getTableData("drop_group", dropId, "drop_id"))
    g_SqlManager->getRecords("drop_base", "drop_group_id", group.text("drop_group_id"), drops);
  return drops;
}

// Follows the drop tables backwards: from the item to its drops, their groups, the stages that
// show those drops, and each stage's chapter.
std::vector<DataManager::ItemPath> DataManager::getPathAry(const TableValue& itemId, int kind) const {
  std::vector<ItemPath> paths;
  std::set<std::string> seen;  // a stage may drop an item in several ways
  Row item = getRow("item_info", itemId, "entry");
  for (auto& drop : getTableByTwo("drop_base", "drop_type", int(ITEM_TYPE), "item_id", itemId)) {
    for (auto& group : getTableData("drop_group", drop.text("drop_group_id"), "drop_group_id")) {
      for (auto& stage : getTableData("stage_info", group.text("drop_id"), "visible_drops")) {
        Row chapter = getRow("chapter_info", stage.text("chapter"), "entry");
        // Leaves out stages with once set to 1 and those without a chapter row. The insert stands
        // last, so only a stage that passed the other tests is marked as seen.
        if (stage.integer("once") == 1 || !chapter || !seen.insert(stage.text("entry")).second) continue;
        // Soul stones and angel stones are listed from every type of chapter, other items only
        // from common ones.
        if (kind == ItemClass::SoulStone || kind == ItemClass::AngelStone || chapter.integer("type") == kCommonChapters)
          paths.push_back({int(chapter.integer("entry")), chapter, stage, item});
      }
    }
  }
  // Stable, so the stages of one chapter keep the order in which they were found.
  std::stable_sort(paths.begin(), paths.end(), [](auto& a, auto& b) { return a.entry < b.entry; });
  return paths;
}

std::vector<DataManager::ItemPart> DataManager::getCombineItemAry(const TableValue& itemId) const {
  std::vector<ItemPart> parts;
  Row recipe = getCombineItemData(itemId);
  // The digit pairs each item column with its amount column. A slot holding 0 is empty and
  // skipped, wherever it stands; without a recipe the list stays empty.
  for (std::string i : {"0", "1", "2", "3"}) {
    if (recipe && recipe.integer("item" + i) != 0)
      parts.push_back({int(recipe.integer("item" + i)), recipe.integer("amount" + i)});
  }
  return parts;
}

// The reverse of getCombineItemAry. Each slot column is searched by itself, so a recipe that uses
// the item in two slots is listed twice.
std::vector<int> DataManager::getBeComBineItemAry(const TableValue& itemId) const {
  std::vector<int> items;
  for (const char* column : {"item0", "item1", "item2", "item3"})
    for (auto& recipe : getTableData("item_composite", itemId, column)) items.push_back(int(recipe.integer("item_id")));
  return items;
}

// --- heroes, VIP levels, artifacts

Row DataManager::getNpcByQuality(const TableValue& heroEntry, int quality) const {
  // This row only links hero and quality to a prototype, whose entry in npc_info is the answer.
  Row row = getTableByConTwo("hero_quality", "hero", heroEntry, "quality", quality);
  return row ? getRow("npc_info", row.text("prototype"), "entry") : Row();
}

// In vip_info the levels are columns and the entries are rows, so the level picks the column. A
// level outside 0 to kTopVip gives 0.
int64_t DataManager::getVipExp(int level) const {
  Row row = level >= 0 && level <= kTopVip ? getRow("vip_info", VipRow::Experience, "entry") : Row();
  return row ? row.integer(vipColumn(level)) : 0;
}

// Gives the lowest level from first on whose column holds 1: with 0, 0, 1 for levels 0 to 2 that
// is 2. A missing row, or one without a 1, gives otherwise.
int DataManager::getVipUnlock(int entry, int first, int otherwise) const {
  Row row = getRow("vip_info", entry, "entry");
  for (int vip = first; row && vip <= kTopVip; ++vip)
    if (row.integer(vipColumn(vip)) == 1) return vip;
  return otherwise;
}

double DataManager::getAttributeParameter(int attribute) { return attributeWeight(attribute); }

DataManager::ErrorMessage DataManager::getErrorMessage(int status) const {
  Row row = getRow("language", status);
  // An unknown status still gives a text to show: 404 becomes "no errcode 404", with "0" as its
  // desc.
  if (!row) return {"no errcode " + std::to_string(status), "0"};
  return {row.text("content"), row.text("desc")};
}

// Until this runs, the cached lookups go on giving the old rows even if the tables have changed.
void DataManager::clearFightCache() {
  serverConfig.clear();
  itemList.clear();
  buffList.clear();
  allSkills.clear();
  effectScale.clear();
}

}  // namespace zaro
