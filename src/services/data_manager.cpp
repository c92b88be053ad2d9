#include "services/data_manager.h"

#include "base/log.h"
#include "tables/sql_manager.h"

namespace zaro {

RowList DataManager::getTableData(const std::string& table, const TableValue& value, const std::string& column) const {
  RowList rows;
  g_SqlManager->getRecords(table, column, value.text, rows);
  return rows;
}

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
  bool initiative = type == 1 || type == 2 || type == 100;
  skill.effects = getTableData(initiative ? "spell_initiative_effect" : "spell_passive_effect", entry, "spell");
  if (skill.effects.empty()) trace("!!!ERROR no sub spell info %s", entry.text.c_str());
  return allSkills[entry.text] = skill;
}

DataManager::ErrorMessage DataManager::getErrorMessage(int status) const {
  Row row = getRow("language", status);
  if (!row) return {"no errcode " + std::to_string(status), "0"};
  return {row.text("content"), row.text("desc")};
}

void DataManager::clearFightCache() {
  serverConfig.clear();
  itemList.clear();
  buffList.clear();
  allSkills.clear();
}

}  // namespace zaro
