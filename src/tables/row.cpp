/*
 * Looks up a row's values by column name, in data that copies of a Row share and that isn't
 * changed afterwards. find gives one index that serves names, values and present alike. text, and
 * through it integer and number, falls back to an empty text when there is nothing to read.
 */
#include "tables/row.h"

#include "base/log.h"
#include "base/text.h"

namespace zaro {

// text returns a reference, so its fallback has to outlive the call.
static const std::string kNothing;

Row::Row(std::shared_ptr<const RowColumns> columns, std::vector<std::string> values, std::vector<bool> present)
    : data_(std::make_shared<Data>(Data{std::move(columns), std::move(values), std::move(present)})) {}

// Reads data_ unchecked: callers first make sure that the row isn't empty.
int Row::find(std::string_view column) const {
  const auto& names = data_->columns->names;
  for (size_t i = 0; i < names.size(); ++i)
    if (names[i] == column) return int(i);
  return -1;
}

const std::string& Row::text(std::string_view column) const {
  if (!data_) return kNothing;
  int at = find(column);
  if (at < 0) {
    logError("table %s has no column %.*s", data_->columns->table.c_str(), int(column.size()), column.data());
    return kNothing;
  }
  return data_->values[at];
}

int64_t Row::integer(std::string_view column) const { return toInt(text(column)); }
double Row::number(std::string_view column) const { return toNumber(text(column)); }

bool Row::has(std::string_view column) const {
  if (!data_) return false;
  int at = find(column);
  return at >= 0 && data_->present[at];
}

const std::vector<std::string>& Row::columnNames() const {
  static const std::vector<std::string> none;
  return data_ ? data_->columns->names : none;
}

// An empty row or an unknown column gives the row back unchanged, without a log entry.
Row Row::with(std::string_view column, std::string value) const {
  int at = data_ ? find(column) : -1;
  if (at < 0) return *this;
  Data copy = *data_;
  copy.values[at] = std::move(value);
  copy.present[at] = true;
  Row row;
  row.data_ = std::make_shared<const Data>(std::move(copy));
  return row;
}

}  // namespace zaro
