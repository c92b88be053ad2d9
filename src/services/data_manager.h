// The reads of the configuration tables that the whole game shares, the hot ones cached.
#pragma once
#include <string>
#include <unordered_map>

#include "base/text.h"
#include "services/services.h"
#include "tables/row.h"

namespace zaro {

// A value to look a row up by: a text or a whole number.
struct TableValue {
  TableValue(std::string text) : text(std::move(text)) {}
  TableValue(const char* text) : text(text) {}
  template <class Integer>
    requires std::is_integral_v<Integer>
  TableValue(Integer number) : text(toText(int64_t(number))) {}
  std::string text;
};

class DataManager {
 public:
  // Rows whose column equals the value, in stored order.
  RowList getTableData(const std::string& table, const TableValue& value, const std::string& column = "id") const;
  // The first of them, or an empty row.
  Row getRow(const std::string& table, const TableValue& value, const std::string& column = "id") const;
  Row getTableByConTwo(const std::string& table, const std::string& column, const TableValue& value,
                       const std::string& column2, const TableValue& value2) const;
  RowList getTableByTwo(const std::string& table, const std::string& column, const TableValue& value,
                        const std::string& column2, const TableValue& value2) const;
  RowList getWholeTable(const std::string& table) const;

  // Game constants: the value of a row of `variables`, "" or 0 when there is none.
  std::string getVariables(const std::string& key);
  int64_t getVariableInt(const std::string& key) { return toInt(getVariables(key)); }
  double getVariableNumber(const std::string& key) { return toNumber(getVariables(key)); }

  Row getItemData(const TableValue& entry);
  Row getBuffVOByEntry(const TableValue& entry);

  struct Skill {
    Row spell;
    RowList effects;
    explicit operator bool() const { return bool(spell); }
  };
  Skill getSkillVOById(const TableValue& spellEntry);

  // The text shown for a server status, and a second one.
  struct ErrorMessage {
    std::string content, desc;
  };
  ErrorMessage getErrorMessage(int status) const;

  void clearFightCache();

 private:
  Row cached(std::unordered_map<std::string, Row>& cache, const char* table, const char* column, const TableValue& value);

  std::unordered_map<std::string, Row> serverConfig, itemList, buffList;
  std::unordered_map<std::string, Skill> allSkills;
};

}  // namespace zaro
