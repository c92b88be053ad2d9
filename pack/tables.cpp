#include "pack/tables.h"

#include <sqlite3.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <sstream>
#include <stdexcept>

#include "base/digest.h"
#include "base/text.h"
#include "pack/output.h"
#include "pack/rules/rules.h"

namespace zaro::pack {
namespace fs = std::filesystem;

Csv parseCsv(const std::string& text) {
  Csv csv;
  std::vector<std::string> row(1);
  bool quoted = false, note = false;
  auto endRow = [&] {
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
      endRow();
    } else if (c == '\r' || note) {
    } else if (c == '"') {
      quoted = true;
    } else if (c == ',') {
      row.emplace_back();
    } else if (c == '#' && row.size() == 1 && row[0].empty()) {
      note = true;
    } else {
      row.back() += c;
    }
  }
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
    if (fields.size() != csv.columns.size())
      throw std::runtime_error(
          format("%s, row %zu: %zu fields for %zu columns", file.c_str(), r + 1, fields.size(), csv.columns.size()));
    Cells cells;
    for (size_t i = 0; i < fields.size(); ++i) {
      std::string& field = fields[i];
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

void writeTable(const fs::path& file, const std::string& table, const std::vector<Column>& columns,
                const std::vector<Cells>& rows) {
  std::map<std::string, int> places;
  for (size_t i = 0; i < columns.size(); ++i) places[columns[i].name] = int(i) + 1;
  fs::path fresh = file;
  fresh += ".new";
  fs::remove(fresh);
  sqlite3* db = nullptr;
  auto check = [&](int result) {
    if (result != SQLITE_OK && result != SQLITE_DONE) throw std::runtime_error(table + ": " + sqlite3_errmsg(db));
  };
  check(sqlite3_open(fresh.c_str(), &db));
  std::string create = "pragma journal_mode = off; pragma synchronous = off; begin; create table `" + table + "` (",
              insert = "insert into `" + table + "` values (";
  for (size_t i = 0; i < columns.size(); ++i) {
    create += (i ? ", `" : "`") + columns[i].name + "` " + columns[i].type;
    insert += i ? ", ?" : "?";
  }
  check(sqlite3_exec(db, (create + ")").c_str(), nullptr, nullptr, nullptr));
  sqlite3_stmt* statement = nullptr;
  check(sqlite3_prepare_v2(db, (insert + ")").c_str(), -1, &statement, nullptr));
  for (size_t r = 0; r < rows.size(); ++r) {
    for (size_t i = 0; i < columns.size(); ++i)  // a number that a row doesn't mention is 0
      check(columns[i].type == "text" ? sqlite3_bind_null(statement, int(i) + 1)
                                      : sqlite3_bind_int(statement, int(i) + 1, 0));
    for (auto& [column, value] : rows[r]) {
      auto place = places.find(column);
      if (place == places.end())
        throw std::runtime_error(
            format("%s, row %zu: the table has no column %s", table.c_str(), r + 1, column.c_str()));
      if (value.empty()) {
        check(sqlite3_bind_null(statement, place->second));
        continue;
      }
      if (columns[size_t(place->second) - 1].type != "text" &&
          value.find_first_not_of("0123456789+-.eE") != std::string::npos)
        throw std::runtime_error(
            format("%s, row %zu, column %s: not a number: %s", table.c_str(), r + 1, column.c_str(), value.c_str()));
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
  for (auto& column : columns)
    if (&column == &columns[0] || kKeys.contains(column.name))
      indexes += "create index `" + table + "_" + column.name + "` on `" + table + "` (`" + column.name + "`);";
  check(sqlite3_exec(db, (indexes + "commit").c_str(), nullptr, nullptr, nullptr));
  sqlite3_close(db);
  fs::rename(fresh, file);
}

}  // namespace

void packTables(const std::string& data, const std::string& res) {
  // All tables hang together, so a change anywhere makes them all again.
  fs::path target = fs::path(res) / "data/split", stamp = target / "made";
  fs::file_time_type changed = fs::last_write_time("/proc/self/exe");
  for (const char* folder : {"/tables", "/world"})
    if (fs::exists(data + folder))
      for (auto& file : fs::directory_iterator(data + folder)) changed = std::max(changed, file.last_write_time());
  changed = std::max(changed, fs::last_write_time(data + "/schema.tsv"));
  if (fs::exists(stamp) && fs::last_write_time(stamp) > changed) return;

  std::map<std::string, std::vector<Column>> schema;
  std::istringstream lines(readFile(data + "/schema.tsv"));
  std::string line;
  std::getline(lines, line);
  while (std::getline(lines, line)) {
    auto fields = split(line, "\t");
    if (fields.size() >= 3) schema[fields[0]].push_back({fields[1], fields[2]});
  }
  TableRows rows;
  for (auto& [table, columns] : schema) readTable(data + "/tables/" + table + ".csv", table, rows);
  if (fs::exists(data + "/world")) {
    World world(data + "/world");
    makeTables(world, rows);
  }
  fs::create_directories(target);
  std::string marks;  // by them the game knows which tables it has copied already
  for (auto& [table, columns] : schema) {
    fs::path file = target / (table + ".db");
    writeTable(file, table, columns, rows.of(table));
    marks += table + " " + md5(readFile(file)) + "\n";
  }
  writeFile(stamp, marks);
}

}  // namespace zaro::pack
