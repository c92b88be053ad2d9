#include "pack/tables.h"

#include <sqlite3.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <sstream>
#include <stdexcept>

#include "base/text.h"
#include "pack/output.h"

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

void writeTable(const fs::path& file, const std::string& table, const std::vector<Column>& columns, const Csv& csv) {
  std::vector<int> source;  // schema column -> CSV column
  for (auto& column : columns) {
    auto at = std::find(csv.columns.begin(), csv.columns.end(), column.name);
    source.push_back(at == csv.columns.end() ? -1 : int(at - csv.columns.begin()));
  }
  for (auto& name : csv.columns)
    if (std::none_of(columns.begin(), columns.end(), [&](auto& column) { return column.name == name; }))
      throw std::runtime_error(table + ".csv: the table has no column " + name);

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
  for (size_t r = 0; r < csv.rows.size(); ++r) {
    auto& row = csv.rows[r];
    if (row.size() != csv.columns.size())
      throw std::runtime_error(format("%s.csv, row %zu: %zu fields for %zu columns", table.c_str(), r + 1, row.size(), csv.columns.size()));
    for (size_t i = 0; i < columns.size(); ++i) {
      const std::string* value = source[i] < 0 ? nullptr : &row[size_t(source[i])];
      if (!value || value->empty()) check(sqlite3_bind_null(statement, int(i) + 1));
      else check(sqlite3_bind_text(statement, int(i) + 1, value->data(), int(value->size()), SQLITE_STATIC));
      if (value && !value->empty() && columns[i].type != "text" && value->find_first_not_of("0123456789+-.eE") != std::string::npos)
        throw std::runtime_error(format("%s.csv, row %zu, column %s: not a number: %s", table.c_str(), r + 1, columns[i].name.c_str(), value->c_str()));
    }
    check(sqlite3_step(statement));
    check(sqlite3_reset(statement));
  }
  sqlite3_finalize(statement);
  std::string index = "create index `" + table + "_first` on `" + table + "` (`" + columns[0].name + "`); commit";
  check(sqlite3_exec(db, index.c_str(), nullptr, nullptr, nullptr));
  sqlite3_close(db);
  fs::rename(fresh, file);
}

}  // namespace

void packTables(const std::string& data, const std::string& res) {
  std::map<std::string, std::vector<Column>> schema;
  std::istringstream lines(readFile(data + "/schema.tsv"));
  std::string line;
  std::getline(lines, line);
  while (std::getline(lines, line)) {
    auto fields = split(line, "\t");
    if (fields.size() >= 3) schema[fields[0]].push_back({fields[1], fields[2]});
  }
  fs::path target = fs::path(res) / "data/split";
  fs::create_directories(target);
  auto schemaTime = fs::last_write_time(data + "/schema.tsv");
  for (auto& [table, columns] : schema) {
    fs::path source = data + "/tables/" + table + ".csv", file = target / (table + ".db");
    bool there = fs::exists(source);
    auto changed = there ? std::max(schemaTime, fs::last_write_time(source)) : schemaTime;
    if (fs::exists(file) && fs::last_write_time(file) > changed) continue;
    writeTable(file, table, columns, there ? parseCsv(readFile(source)) : Csv());
  }
}

}  // namespace zaro::pack
