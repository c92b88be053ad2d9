// Lists of the guild wars that the server gives page by page, counted from 1 like what is on them.
#pragma once

namespace zaro {

inline constexpr int kMinesOnPage = 6, kRanksOnPage = 50;

// The page of the place; of the last place: how many pages there are.
constexpr int pageOf(int place, int onPage) { return (place + onPage - 1) / onPage; }

}  // namespace zaro
