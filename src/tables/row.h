// One row of a configuration table: columns by name, read as text, whole number or number.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace zaro {

// The column names that all rows of one query share.
struct RowColumns {
  std::string table;
  std::vector<std::string> names;
};

class Row {
 public:
  Row() = default;
  Row(std::shared_ptr<const RowColumns> columns, std::vector<std::string> values, std::vector<bool> present);

  // An empty row stands for "nothing found": every value reads as "" or 0.
  explicit operator bool() const { return data_ != nullptr; }

  // Asking for a column that the table doesn't have is a mistake in the program and logged as an error.
  const std::string& text(std::string_view column) const;
  int64_t integer(std::string_view column) const;
  double number(std::string_view column) const;

  // Whether the column holds a value (NULL values are absent).
  bool has(std::string_view column) const;
  const std::vector<std::string>& columnNames() const;

  // The same row with one value replaced; the original stays as it is.
  Row with(std::string_view column, std::string value) const;

 private:
  struct Data {
    std::shared_ptr<const RowColumns> columns;
    std::vector<std::string> values;
    std::vector<bool> present;
  };
  int find(std::string_view column) const;

  std::shared_ptr<const Data> data_;
};

using RowList = std::vector<Row>;

}  // namespace zaro
