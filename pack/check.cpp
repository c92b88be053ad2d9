/*
 * Looks for values in the game's tables that point at nothing. A schema line names a table and a
 * column and says what the column's values refer to; parse() turns that text into references, and
 * the rows' values are looked up among another table's ids or as files below the resource folder.
 * Findings are gathered as lines of text, so one gap doesn't end the search.
 */
#include "pack/check.h"

#include <filesystem>
#include <map>
#include <set>
#include <sstream>

#include "base/text.h"
#include "pack/output.h"
#include "tables/sql_manager.h"

namespace zaro::pack {
namespace {

struct Reference {
  std::string table, column;     // the id's place; without a table a picture, and column is its path
  std::string condition, value;  // holds only in rows where this column has this value
};

// "item_info.entry if drop_type=20" becomes table item_info, column entry, condition drop_type and
// value 20. Without " if " the condition stays empty, which the caller takes as holding in each
// row.
std::vector<Reference> parse(const std::string& text) {
  if (text.starts_with("picture ")) return {{"", text.substr(8), "", ""}};
  std::vector<Reference> references;
  for (auto& piece : split(text, "; ")) {
    auto parts = split(piece, " if ");
    auto place = split(parts[0], ".");
    auto condition = parts.size() > 1 ? split(parts[1], "=") : std::vector<std::string>{"", ""};
    references.push_back({place[0], place[1], condition[0], condition[1]});
  }
  return references;
}

}  // namespace

std::vector<std::string> brokenReferences(const std::string& data, const std::string& res) {
  SqlManager tables;
  if (!tables.openDB(res + "/data/split")) return {"the tables can't be opened"};
  std::map<std::string, std::set<std::string>> known;  // by "table.column"
  // try_emplace() tells whether this column is asked for the first time, so its table is read
  // once; later calls get the filled set.
  auto idsOf = [&](const Reference& reference) -> std::set<std::string>& {
    auto [at, fresh] = known.try_emplace(reference.table + "." + reference.column);
    RowList rows;
    if (fresh) tables.getTable(reference.table, rows);
    for (auto& row : rows) at->second.insert(row.text(reference.column));
    return at->second;
  };
  std::vector<std::string> broken;
  std::set<std::string> told;
  std::istringstream schema(readFile(data + "/schema.tsv"));
  std::string line;
  std::getline(schema, line);
  while (std::getline(schema, line)) {
    auto fields = split(line, "\t");
    if (fields.size() < 4) continue;
    RowList rows;
    tables.getTable(fields[0], rows);
    if (fields[3].starts_with("unique")) {
      std::set<std::string> seen;
      for (auto& row : rows) {
        if (!seen.insert(row.text(fields[1])).second)
          broken.push_back(fields[0] + ": two rows have the " + fields[1] + " " + row.text(fields[1]));
      }
      // "unique; " is 8 characters long: anything shorter than 9 has no reference behind it, and
      // the rest goes on to parse().
      if (fields[3].size() < 9) continue;
      fields[3] = fields[3].substr(8);
    }
    auto references = parse(fields[3]);
    for (auto& row : rows) {
      const std::string& value = row.text(fields[1]);
      if (value.empty() || value == "0") continue;
      for (auto& reference : references) {
        if (!reference.condition.empty() && row.text(reference.condition) != reference.value) continue;
        // A number is written anew from its value, since ids are compared as text.
        std::string id = reference.table.empty() ? replaceAll(reference.column, "$", value) : toText(toInt(value));
        bool there = reference.table.empty() ? std::filesystem::exists(res + "/" + id) : idsOf(reference).contains(id);
        // A missing id is told once for a column, with the first row that names it.
        if (!there && told.insert(fields[0] + fields[1] + id).second) {
          broken.push_back(format("%s, row %s %s, column %s: there is no %s%s%s", fields[0].c_str(),
                                  row.columnNames()[0].c_str(), row.text(row.columnNames()[0]).c_str(),
                                  fields[1].c_str(), reference.table.c_str(), reference.table.empty() ? "" : " ",
                                  id.c_str()));
        }
      }
    }
  }
  return broken;
}

}  // namespace zaro::pack
