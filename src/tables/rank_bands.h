// Tables of what ranks bring: each row names the last rank of its band.
#pragma once
#include <algorithm>

#include "tables/row.h"

namespace zaro {

// Whoever stands behind them all belongs to the last band.
inline Row bandOf(const RowList& bands, int64_t rank) {
  auto band = std::find_if(bands.begin(), bands.end(), [rank](auto& row) { return rank <= row.integer("rank"); });
  return band != bands.end() ? *band : bands.empty() ? Row() : bands.back();
}

}  // namespace zaro
