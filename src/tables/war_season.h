// The seasons of both guild wars. Prizes are given at the end; in the night before nobody fights any more.
#pragma once
#include "tables/calendar.h"

namespace zaro {

constexpr int kWarTruce = 7;  // hours

inline int64_t warSeasonEnd(const GameDay& day) { return day.period(14).ends; }
inline int64_t lastWarFights(const GameDay& day) { return warSeasonEnd(day) - kWarTruce * 3600; }

}  // namespace zaro
