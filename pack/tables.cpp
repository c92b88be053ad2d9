/*
 * Turns CSV text and the rows of the rules into one serialized SQLite database for each table of
 * the schema, and registers each as an output. Rows run from parseCsv through readTable into one
 * TableRows, to which makeTables adds its own, and from there through makeTable into bytes. The
 * tables on disk are read before the rules run, so their rewards ask for ids first. Nothing is
 * made until an output's callback asks; then all tables are made together and shared.
 */
#include "pack/tables.h"

#include <sqlite3.h>

#include <algorithm>
#include <filesystem>
#include <future>
#include <map>
#include <memory>
#include <set>
#include <sstream>
#include <stdexcept>

#include "base/digest.h"
#include "base/text.h"
#include "pack/output.h"
#include "pack/rules/rules.h"
#include "tables/checked_tables.h"

namespace zaro::pack {
namespace fs = std::filesystem;

// Goes over the characters once, with two flags for being inside quotes or a note. The first row
// that is kept becomes the columns. For example, the line a,"b,""c""" gives the two fields a and
// b,"c".
Csv parseCsv(const std::string& text) {
  Csv csv;
  std::vector<std::string> row(1);
  bool quoted = false, note = false;
  auto endRow = [&] {
    // A lone empty field is a blank line and is dropped; a line with just a comma has two fields
    // and stays.
    if (!note && (row.size() > 1 || !row[0].empty())) {
      if (csv.columns.empty()) csv.columns = row;
      else csv.rows.push_back(row);
    }
    row.assign(1, "");
    note = false;
  };
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (quoted) {
      if (c != '"') row.back() += c;
      else if (i + 1 < text.size() && text[i + 1] == '"') row.back() += text[++i];
      else quoted = false;
    } else if (c == '\n') {
      // Tested before the note, or a note would swallow the rest of the file. A line end inside
      // quotes doesn't get here: the first branch keeps it in the field.
      endRow();
    } else if (c == '\r' || note) {
    } else if (c == '"') {
      quoted = true;
    } else if (c == ',') {
      row.emplace_back();
    } else if (c == '#' && row.size() == 1 && row[0].empty()) {
      // Only a # at the start of a row opens a note; further on it is text.
      note = true;
    } else {
      row.back() += c;
    }
  }
  // The last line may lack its line end. After a final line end this finds one empty field and
  // adds nothing.
  endRow();
  return csv;
}

namespace {

struct Column {
  std::string name, type;
};

// The rows of a table written by hand. "{gold 100; item 1300 5}" in a field stands for the id of that reward.
void readTable(const std::string& file, const std::string& table, TableRows& rows) {
  if (!fs::exists(file)) return;
  Csv csv = parseCsv(readFile(file));
  for (size_t r = 0; r < csv.rows.size(); ++r) {
    auto& fields = csv.rows[r];
    if (fields.size() != csv.columns.size()) {
      throw std::runtime_error(
          format("%s, row %zu: %zu fields for %zu columns", file.c_str(), r + 1, fields.size(), csv.columns.size()));
    }
    Cells cells;
    for (size_t i = 0; i < fields.size(); ++i) {
      std::string& field = fields[i];
      // Searches from the start after each replacement. This ends because an id holds no brace,
      // and it lets one field name several rewards: "{gold 100}|{item 1300 5}" becomes two ids
      // with | between them.
      for (size_t open; (open = field.find('{')) != std::string::npos;) {
        size_t close = field.find('}', open);
        if (close == std::string::npos)
          throw std::runtime_error(format("%s, row %zu, column %s: no }", file.c_str(), r + 1, csv.columns[i].c_str()));
        field.replace(open, close - open + 1, std::to_string(rows.reward(field.substr(open + 1, close - open - 1))));
      }
      cells.emplace_back(csv.columns[i], std::move(field));
    }
    rows.add(table, std::move(cells));
  }
}

// Fills a database in memory within one transaction, through one prepared insert. A row's cells
// may come in any order, since they are bound by column name; if a column comes twice, the last
// cell wins.
std::string makeTable(const std::string& table, const std::vector<Column>& columns, const std::vector<Cells>& rows) {
  // Counted from 1, as SQLite counts the parameters of a statement.
  std::map<std::string, int> places;
  for (size_t i = 0; i < columns.size(); ++i) places[columns[i].name] = int(i) + 1;
  sqlite3* db = nullptr;
  auto check = [&](int result) {
    if (result != SQLITE_OK && result != SQLITE_DONE) throw std::runtime_error(table + ": " + sqlite3_errmsg(db));
  };
  check(sqlite3_open(":memory:", &db));
  std::string create = "begin; create table `" + table + "` (", insert = "insert into `" + table + "` values (";
  for (size_t i = 0; i < columns.size(); ++i) {
    create += (i ? ", `" : "`") + columns[i].name + "` " + columns[i].type;
    insert += i ? ", ?" : "?";
  }
  check(sqlite3_exec(db, (create + ")").c_str(), nullptr, nullptr, nullptr));
  // A server may work out a table's digest from columns that SQLite joins: one null among them makes the whole null.
  bool isChecked = std::ranges::find(kCheckedTables, table) != std::end(kCheckedTables);
  auto bindNothing = [&](sqlite3_stmt* to, size_t column) {
    bool text = isChecked && columns[column].type == "text";
    return text ? sqlite3_bind_text(to, int(column) + 1, "", 0, SQLITE_STATIC) : sqlite3_bind_null(to, int(column) + 1);
  };
  sqlite3_stmt* statement = nullptr;
  check(sqlite3_prepare_v2(db, (insert + ")").c_str(), -1, &statement, nullptr));
  for (size_t r = 0; r < rows.size(); ++r) {
    // Each column is bound anew for each row: sqlite3_reset keeps the old bindings, so a row would
    // otherwise inherit values from the one before.
    for (size_t i = 0; i < columns.size(); ++i)  // a number that a row doesn't mention is 0
      check(columns[i].type == "text" ? bindNothing(statement, i) : sqlite3_bind_int(statement, int(i) + 1, 0));
    for (auto& [column, value] : rows[r]) {
      auto place = places.find(column);
      if (place == places.end()) {
        throw std::runtime_error(
            format("%s, row %zu: the table has no column %s", table.c_str(), r + 1, column.c_str()));
      }
      // An empty cell isn't the same as a missing one: in a number column the missing one is 0,
      // the empty one null.
      if (value.empty()) {
        check(bindNothing(statement, size_t(place->second) - 1));
        continue;
      }
      if (columns[size_t(place->second) - 1].type != "text" &&
          value.find_first_not_of("0123456789+-.eE") != std::string::npos) {
        throw std::runtime_error(
            format("%s, row %zu, column %s: not a number: %s", table.c_str(), r + 1, column.c_str(), value.c_str()));
      }
      // SQLITE_STATIC makes SQLite keep the pointer without a copy. The text belongs to rows,
      // which outlives the step below.
      check(sqlite3_bind_text(statement, place->second, value.data(), int(value.size()), SQLITE_STATIC));
    }
    check(sqlite3_step(statement));
    check(sqlite3_reset(statement));
  }
  sqlite3_finalize(statement);
  // Rows are looked up by their first column, and by these: a battle reads hundreds of spells and effects at its start.
  static const std::set<std::string> kKeys = {"spell",   "node",          "prototype", "hero",
                                              "chapter", "drop_group_id", "item_id",   "visible_drops"};
  std::string indexes;
  for (auto& column : columns) {
    // The first column gets its index whatever its name, hence the comparison of addresses.
    if (&column == &columns[0] || kKeys.contains(column.name))
      indexes += "create index `" + table + "_" + column.name + "` on `" + table + "` (`" + column.name + "`);";
  }
  // The indexes are built once, after all rows are in, and the commit ends the transaction that
  // the create statement began.
  check(sqlite3_exec(db, (indexes + "commit").c_str(), nullptr, nullptr, nullptr));
  sqlite3_int64 size = 0;
  // With flags 0 SQLite hands over its own copy of the database, so db can be closed before the
  // bytes go into the string.
  std::unique_ptr<unsigned char, void (*)(void*)> bytes(sqlite3_serialize(db, "main", &size, 0), sqlite3_free);
  sqlite3_close(db);
  return {reinterpret_cast<char*>(bytes.get()), size_t(size)};
}

using Schema = std::map<std::string, std::vector<Column>>;

// Skips the heading line, then reads table, column and type from each line. The order of lines is
// the order of columns, which also decides which column comes first and gets an index.
Schema readSchema(const std::string& file) {
  Schema schema;
  std::istringstream lines(readFile(file));
  std::string line;
  std::getline(lines, line);
  while (std::getline(lines, line)) {
    auto fields = split(line, "\t");
    if (fields.size() >= 3) schema[fields[0]].push_back({fields[1], fields[2]});
  }
  return schema;
}

// All files of the tables' folder by name. "made" tells the game which tables it has copied already.
std::map<std::string, std::string> makeFiles(const std::string& data, const Schema& schema) {
  TableRows rows;
  for (auto& [table, columns] : schema) readTable(data + "/tables/" + table + ".csv", table, rows);
  makeTables(World(data + "/world"), rows);
  std::map<std::string, std::string> files;
  for (auto& [table, columns] : schema) {
    // A table without rows still gets its file, with columns and indexes alone.
    std::string bytes = makeTable(table, columns, rows.of(table));
    files["made"] += table + " " + md5(bytes) + "\n";
    files[table + ".db"] = std::move(bytes);
  }
  return files;
}

}  // namespace

void packTables(const std::string& data, Output& output) {
  // All tables hang together, so a change anywhere, also in the rules, makes them all again.
  std::string sources = readFile("/proc/self/exe") + readFile(data + "/schema.tsv");
  for (const char* folder : {"/tables", "/world"}) {
    // The set sorts the paths: a directory is listed in no fixed order, and the digest must not
    // depend on it. Names are digested too, so renaming a file counts as a change.
    std::set<fs::path> files(fs::directory_iterator(data + folder), fs::directory_iterator{});
    for (auto& file : files) sources += file.filename().string() + "\n" + readFile(file);
  }
  std::string recipe = md5(sources);
  Schema schema = readSchema(data + "/schema.tsv");
  // Deferred: makeFiles runs inside the first get(), on the thread that calls it. Each callback
  // holds a copy of the shared future, so later calls reuse the result, or get the same exception.
  std::shared_future files = std::async(std::launch::deferred, makeFiles, data, schema);
  auto add = [&](const std::string& name) {
    output.add("data/split/" + name, recipe + name, [files, name] { return files.get().at(name); });
  };
  add("made");
  for (auto& [table, columns] : schema) add(table + ".db");
}

}  // namespace zaro::pack
