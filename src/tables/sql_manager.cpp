/*
 * Answers queries on a folder of SQLite files, one database for each table. openDB only checks the
 * files and notes their paths; find opens a database when it is first asked for, and run prepares,
 * binds and steps the statements, which stay cached with their table. The getters build or pass on
 * SQL and collect what run hands them, as Row objects or as plain lines. Const methods thus still
 * open connections and fill caches, and close drops all of it.
 */
#include "tables/sql_manager.h"

#include <sqlite3.h>

#include <charconv>
#include <cstring>
#include <fstream>
#include <unordered_map>

#include "base/log.h"
#include "base/text.h"
#include "tables/table_names.h"

namespace zaro {

struct SqlManager::Table {
  // Statements go first: sqlite3_close refuses a connection that still has some, and it would stay
  // open.
  ~Table() {
    for (auto& [text, prepared] : statements) sqlite3_finalize(prepared.statement);
    sqlite3_close(db);
  }

  struct Prepared {
    sqlite3_stmt* statement = nullptr;
    std::shared_ptr<const RowColumns> columns;
  };

  std::string name, file;
  sqlite3* db = nullptr;  // opened for the first question: a session asks half of the tables
  mutable std::unordered_map<std::string, Prepared> statements;  // kept, since screens ask the same again and again
};

namespace {

// Backquotes, since SQLite takes an unknown name in double quotes for a text instead of refusing it.
std::string quoted(std::string_view name) {
  // A backquote within the name is doubled, so that it can't end the quoting early.
  std::string text = "`";
  for (char c : name) text.append(c == '`' ? 2 : 1, c);
  return text + '`';
}

// By its head: a table file tells its own length.
bool isWhole(const std::string& file) {
  uint8_t head[32] = {};
  std::ifstream stream(file, std::ios::binary | std::ios::ate);
  // Opened at its end, the stream tells the length at once. For a missing file the read below
  // fails, so the length is never compared.
  auto length = uint64_t(stream.tellg());
  stream.seekg(0);
  // The 16 bytes include the zero that ends the text.
  if (!stream.read(reinterpret_cast<char*>(head), sizeof head) || std::memcmp(head, "SQLite format 3", 16) != 0)
    return false;
  // Both numbers are stored with the high byte first. Bytes 0x10 0x00 make pages of 4096, and with
  // 10 pages the file must have 40960 bytes. A size of 1 stands for 65536, which two bytes can't
  // hold.
  uint64_t page = head[16] << 8 | head[17], pages = 0;
  for (int i = 28; i < 32; ++i) pages = pages << 8 | head[i];
  return length == (page == 1 ? 65536 : page) * pages;
}

// Tables are replaced as whole files, never written to: SQLite needn't lock them and look for changes at each query.
std::string unchangingFile(const std::string& path) {
  std::string uri = "file:";
  // These three would start an escape, the parameters or a fragment of the URI: "a#1.db" is
  // written "a%231.db".
  for (char c : path) uri += c == '%' || c == '?' || c == '#' ? format("%%%02x", c) : std::string(1, c);
  return uri + "?immutable=1";
}

}  // namespace

// SQLITE_OPEN_NOMUTEX leaves out the connection's own locking, so a connection and its statements
// may serve only one thread at a time.
static bool openTable(const std::string& file, sqlite3*& db) {
  bool opened = sqlite3_open_v2(unchangingFile(file).c_str(), &db,
                                SQLITE_OPEN_READONLY | SQLITE_OPEN_NOMUTEX | SQLITE_OPEN_URI, nullptr) == SQLITE_OK;
  // A small heap of its own costs each connection 40 KB, and there are dozens.
  if (opened) sqlite3_db_config(db, SQLITE_DBCONFIG_LOOKASIDE, nullptr, 0, 0);
  else logError("table file %s can't be opened: %s", file.c_str(), sqlite3_errmsg(db));
  return opened;
}

SqlManager::SqlManager() = default;
SqlManager::~SqlManager() = default;

// A bad file is logged and left out, while the others stay usable: isOpen can be true although
// this returned false.
bool SqlManager::openDB(const std::string& folder) {
  close();
  bool complete = true;
  for (const char* name : kTableNames) {
    auto table = std::make_unique<Table>();
    table->name = name;
    table->file = folder + "/" + name + ".db";
    if (!isWhole(table->file)) {
      logError("table file %s is missing or damaged", table->file.c_str());
      complete = false;
      continue;
    }
    tables_[name] = std::move(table);
  }
  return complete;
}

void SqlManager::close() { tables_.clear(); }
bool SqlManager::isOpen() const { return !tables_.empty(); }

std::string SqlManager::fileOf(std::string_view name) const {
  const Table* table = find(name);
  return table ? table->file : "";
}

const SqlManager::Table* SqlManager::find(std::string_view table) const {
  if (table == "function") table = "functions";
  auto found = tables_.find(table);
  // A table that openDB left out ends in the log entry below, like an unknown name.
  if (found != tables_.end() && (found->second->db || openTable(found->second->file, found->second->db)))
    return found->second.get();
  logError("no open table %.*s", int(table.size()), table.data());
  return nullptr;
}

int SqlManager::run(const Table& table, const std::string& sql, std::span<const std::string> values,
                    const std::function<void(std::vector<std::string>&&, std::vector<bool>&&)>& onRow,
                    std::shared_ptr<const RowColumns>* columns) const {
  // The text is the key, so values belong in `values` behind a "?": written into the SQL, each new
  // value would add another cached statement.
  auto& prepared = table.statements[sql];
  if (!prepared.statement) {
    int result = sqlite3_prepare_v2(table.db, sql.c_str(), int(sql.size()), &prepared.statement, nullptr);
    if (result != SQLITE_OK || !prepared.statement) {
      logError("table %s: %s in: %s", table.name.c_str(), sqlite3_errmsg(table.db), sql.c_str());
      // Without this, a failed text would stay in the cache as an empty entry. `prepared` refers
      // to nothing from here on.
      table.statements.erase(sql);
      return result;
    }
    auto names = std::make_shared<RowColumns>();
    names->table = table.name;
    for (int i = 0; i < sqlite3_column_count(prepared.statement); ++i)
      names->names.emplace_back(sqlite3_column_name(prepared.statement, i));
    prepared.columns = names;
  }
  sqlite3_stmt* statement = prepared.statement;
  // Set before the first row, because the callback of executeSql builds each Row with it.
  if (columns) *columns = prepared.columns;
  // A cached statement keeps the bindings of its last run. Parameters that get no value now count
  // as NULL.
  sqlite3_clear_bindings(statement);
  // SQLITE_STATIC means that SQLite doesn't copy the texts: `values` must live until the last
  // step. Parameters count from 1.
  for (size_t i = 0; i < values.size(); ++i)
    sqlite3_bind_text(statement, int(i) + 1, values[i].data(), int(values[i].size()), SQLITE_STATIC);
  int count = sqlite3_column_count(statement), result;
  while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
    std::vector<std::string> row(count);
    std::vector<bool> present(count);
    for (int i = 0; i < count; ++i) {
      if (sqlite3_column_type(statement, i) == SQLITE_INTEGER) {  // most are, and SQLite takes long to write them
        // The longest number, -9223372036854775808, takes 20 characters.
        char digits[24];
        row[i].assign(digits, std::to_chars(digits, std::end(digits), sqlite3_column_int64(statement, i)).ptr);
        present[i] = true;
        continue;
      }
      // NULL gives no pointer, and stays an empty text that isn't present. The length is asked for
      // after the text, since that call may convert the value.
      if (auto text = reinterpret_cast<const char*>(sqlite3_column_text(statement, i))) {
        row[i].assign(text, sqlite3_column_bytes(statement, i));
        present[i] = true;
      }
    }
    // onRow mustn't run the same SQL on this table again: both loops would step the one cached
    // statement.
    onRow(std::move(row), std::move(present));
  }
  // Makes the statement ready for its next use, after a failure too.
  sqlite3_reset(statement);
  if (result == SQLITE_DONE) return SQLITE_OK;
  logError("table %s: %s in: %s", table.name.c_str(), sqlite3_errmsg(table.db), sql.c_str());
  return result;
}

void SqlManager::getTable(std::string_view table, RowList& out) const { getRecords1(table, {}, {}, out); }

void SqlManager::getRecords(std::string_view table, std::string_view column, std::string_view value,
                            RowList& out) const {
  std::string columns[] = {std::string(column)}, values[] = {std::string(value)};
  getRecords1(table, columns, values, out);
}

void SqlManager::getRecords1(std::string_view name, std::span<const std::string> columns,
                             std::span<const std::string> values, RowList& out) const {
  const Table* table = find(name);
  if (!table) return;
  std::string sql = "select * from " + quoted(table->name);
  // Columns and values pair up by position: entry and level give " where `entry` = ? and `level` =
  // ?". Without columns the whole table is read.
  for (size_t i = 0; i < columns.size(); ++i) sql += (i ? " and " : " where ") + quoted(columns[i]) + " = ?";
  executeSql(sql, out, name, values);
  // Rows are appended, so patch_ gets everything in `out`, also what was there before.
  // getSqlRecords and execute don't pass through it.
  if (patch_) patch_(table->name, out);
}

void SqlManager::getSqlRecords(std::string_view table, const std::string& statement, RowList& out,
                               std::span<const std::string> values) const {
  executeSql(statement, out, table, values);
}

int SqlManager::executeSql(const std::string& statement, RowList& out, std::string_view name,
                           std::span<const std::string> values) const {
  const Table* table = find(name);
  if (!table) return SQLITE_ERROR;
  std::shared_ptr<const RowColumns> columns;
  return run(
      *table, statement, values,
      [&](auto&& row, auto&& present) { out.emplace_back(columns, std::move(row), std::move(present)); }, &columns);
}

void SqlManager::execute(const std::string& statement, std::string_view name, std::vector<std::string>& out,
                         std::span<const std::string> values) const {
  if (const Table* table = find(name)) {
    run(
        *table, statement, values,
        [&](auto&& row, auto&&) {
          std::string line;
          // Values are joined without a separator, and NULL adds nothing: 12, NULL and 3 become
          // "123". The table digests are built on this form.
          for (auto& value : row) line += value;
          out.push_back(std::move(line));
        },
        nullptr);
  }
}

}  // namespace zaro
