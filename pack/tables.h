// Makes the configuration tables: one SQLite file for each table of data/schema.tsv, with the rows of its CSV file.
#pragma once
#include <string>
#include <vector>

namespace zaro::pack {

struct Csv {
  std::vector<std::string> columns;
  std::vector<std::vector<std::string>> rows;
};

// Fields in double quotes may hold commas, quotes (doubled) and line ends. Lines that begin with # are notes.
Csv parseCsv(const std::string& text);

// Columns that a CSV leaves out, and empty fields, are NULL. Throws with file, row and column of what is wrong.
void packTables(const std::string& data, const std::string& res);

}  // namespace zaro::pack
