// Makes the configuration tables: one SQLite file for each table of data/schema.tsv, with the rows of its file in
// data/tables/ and those that the rules in pack/rules/ make from the master list in data/world/.
#pragma once
#include <string>
#include <vector>

#include "pack/output.h"

namespace zaro::pack {

struct Csv {
  std::vector<std::string> columns;
  std::vector<std::vector<std::string>> rows;
};

// Fields in double quotes may hold commas, quotes (doubled) and line ends. Lines that begin with # are notes.
Csv parseCsv(const std::string& text);

// Columns that are left out, and empty fields, are NULL. Throws with file, row and column of what is wrong.
void packTables(const std::string& data, Output& output);

}  // namespace zaro::pack
