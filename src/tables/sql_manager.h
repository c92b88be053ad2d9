// The configuration database: one read-only SQLite file a table, each holding one table of the same name.
#pragma once
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "tables/row.h"

struct sqlite3;

namespace zaro {

class SqlManager {
 public:
  SqlManager();
  ~SqlManager();
  SqlManager(const SqlManager&) = delete;

  // Opens <folder>/<table>.db for every table of the game. False when one is missing or damaged (the log names it).
  bool openDB(const std::string& folder);
  void close();
  bool isOpen() const;
  std::string fileOf(std::string_view table) const;

  // Queries append to `out`, so that one list can collect several; nothing found adds nothing.
  void getTable(std::string_view table, RowList& out) const;
  void getRecords(std::string_view table, std::string_view column, std::string_view value, RowList& out) const;
  void getRecords1(std::string_view table, std::span<const std::string> columns, std::span<const std::string> values,
                   RowList& out) const;

  // A statement of the caller's own, run on that table's file; values are bound to its placeholders, never written in.
  void getSqlRecords(std::string_view table, const std::string& statement, RowList& out,
                     std::span<const std::string> values = {}) const;
  int executeSql(const std::string& statement, RowList& out, std::string_view table,
                 std::span<const std::string> values = {}) const;
  // Each row as one text: its values joined without a separator.
  void execute(const std::string& statement, std::string_view table, std::vector<std::string>& out,
               std::span<const std::string> values = {}) const;

  // Changes rows that getTable, getRecords and getRecords1 deliver (a festival's pictures).
  void setPatch(std::function<void(std::string_view table, RowList& rows)> patch) { patch_ = std::move(patch); }

 private:
  struct Table;
  const Table* find(std::string_view table) const;
  int run(const Table& table, const std::string& statement, std::span<const std::string> values,
          const std::function<void(std::vector<std::string>&&, std::vector<bool>&&)>& onRow,
          std::shared_ptr<const RowColumns>* columns) const;

  std::map<std::string, std::unique_ptr<Table>, std::less<>> tables_;
  std::function<void(std::string_view, RowList&)> patch_;
};

}  // namespace zaro
