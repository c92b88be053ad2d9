// What VIP levels bring. Each level is a column of the table vip_info.
#pragma once
#include <algorithm>
#include <string>

#include "base/text.h"

namespace zaro {

inline constexpr int kTopVip = 12;

inline std::string vipColumn(int64_t level) { return "vip" + toText(std::min<int64_t>(level, kTopVip)); }

// The rows: a number of something, or 1 from the level on that allows it.
namespace VipRow {
inline constexpr int Experience = 10090;  // to reach the level
inline constexpr int Description = 10200;
inline constexpr int GoldPurchases = 10210, EnergyPurchases = 10220;  // a day
inline constexpr int ManyGoldPurchases = 20000;                       // at once
inline constexpr int TavernCard = 20010, TavernDraw = 20020, ManySweeps = 20030, RuneDiamonds = 20050, Sweeps = 20060;
inline constexpr int IslandMines = 20080;
}  // namespace VipRow

}  // namespace zaro
