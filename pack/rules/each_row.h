// Runs something for each row of a list of the world. What goes wrong is told with the file and the line.
#pragma once
#include <stdexcept>

#include "tables/row.h"

namespace zaro::pack {

template <class Make>
void eachRow(const RowList& rows, Make make) {
  for (const Row& row : rows) {
    try {
      make(row);
    } catch (const std::exception& error) {
      throw std::runtime_error(row.text("#place") + ": " + error.what());
    }
  }
}

}  // namespace zaro::pack
