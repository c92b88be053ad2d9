// The reads of the configuration tables that the whole game shares, the hot ones cached.
#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "base/text.h"
#include "services/services.h"
#include "tables/row.h"
#include "tables/vip.h"

namespace zaro {

// A value to look a row up by: a text or a whole number.
struct TableValue {
  TableValue(std::string text) : text(std::move(text)) {}
  TableValue(const char* text) : text(text) {}
  template <class Integer>
  requires std::is_integral_v<Integer> TableValue(Integer number) : text(toText(number)) {}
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
  Skill getSkillVOByClassLevel(const TableValue& node, int64_t level);  // of a line of spells

  // How large a battle effect is shown; without a name the usual size.
  double getEffectScale(const std::string& effectName = "");

  // What a drop id can give: rows of drop_base.
  RowList getDropBaseAry(const TableValue& dropId) const;
  // The campaign stages that drop an item, by chapter. Elite ones only for soul stones and angel items (kinds 30, 40).
  struct ItemPath {
    int entry;  // the chapter's
    Row chapterVo, stageVo, itemVo;
  };
  std::vector<ItemPath> getPathAry(const TableValue& itemId, int kind = 0) const;

  // What an item is combined from, and what it can become a part of.
  struct ItemPart {
    int itemId;
    int64_t num;
  };
  Row getCombineItemData(const TableValue& itemId) const { return getRow("item_composite", itemId, "item_id"); }
  std::vector<ItemPart> getCombineItemAry(const TableValue& itemId) const;
  std::vector<int> getBeComBineItemAry(const TableValue& itemId) const;

  Row getNpcByQuality(const TableValue& heroEntry, int quality) const;
  Row getRechargeInfo(const TableValue& productId) const { return getRow("mall", productId, "entry"); }

  int64_t getVipExp(int level) const;  // to reach that VIP level
  // The lowest VIP level, from `first` on, that a row of vip_info switches on.
  int getVipUnlock(int row, int first, int otherwise) const;
  int getTavernVip_Unlock() const { return getVipUnlock(VipRow::TavernCard, 1, 7); }
  int getTavernVip_Function() const { return getVipUnlock(VipRow::TavernDraw, 1, 9); }

  static double getAttributeParameter(int attribute);  // how much it weighs in an artifact's power

  // The text shown for a server status, and a second one.
  struct ErrorMessage {
    std::string content, desc;
  };
  ErrorMessage getErrorMessage(int status) const;

  void clearFightCache();

 private:
  Row cached(std::unordered_map<std::string, Row>& cache, const char* table, const char* column,
             const TableValue& value);

  std::unordered_map<std::string, Row> serverConfig, itemList, buffList;
  std::unordered_map<std::string, Skill> allSkills;
  std::unordered_map<std::string, double> effectScale;
};

}  // namespace zaro
