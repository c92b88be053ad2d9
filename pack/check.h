// Finds what the game's data names but lacks.
#pragma once
#include <string>
#include <vector>

namespace zaro::pack {

// Every value that the fourth column of data/schema.tsv calls an id or a picture, and that isn't there: a line each,
// with table, row and column. 0 and empty fields name nothing. The column's forms:
//   unique                              no two rows have the same; "unique; " may stand before the others
//   item_info.entry                     an id of another table
//   item_info.entry if drop_type=20     only in rows where another column says so; more of these after "; "
//   picture assets/img/icon/item/$.png  a file of the resource folder
std::vector<std::string> brokenReferences(const std::string& data, const std::string& res);

}  // namespace zaro::pack
