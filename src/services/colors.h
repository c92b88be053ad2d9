// The colours that texts and tints use across the screens.
#pragma once
#include <cstdint>

#include "engine/geometry.h"
#include "tables/hero_quality.h"

namespace zaro {

inline constexpr Color C3_BLACK{0, 0, 0};
inline constexpr Color C3_BLACK2{56, 26, 10};
inline constexpr Color C3_BLUE{0, 158, 247};
inline constexpr Color C3_BLUE_2{105, 142, 253};
inline constexpr Color C3_BROWN{67, 14, 0};
inline constexpr Color C3_BROWN1{255, 190, 132};
inline constexpr Color C3_BROWN2{127, 74, 43};
inline constexpr Color C3_DARK{100, 100, 100};
inline constexpr Color C3_DARK2{60, 60, 60};
inline constexpr Color C3_GOLD{250, 193, 52};
inline constexpr Color C3_GRAY{204, 204, 204};
inline constexpr Color C3_GRAY2{105, 105, 105};
// Also the colour of quality 2 in getQualityColor; C3_GREEN_NUM repeats it as a number.
inline constexpr Color C3_GREEN{45, 255, 35};
inline constexpr Color C3_GREEN_2{98, 234, 42};
inline constexpr Color C3_GREEN_DARK{22, 128, 18};
inline constexpr Color C3_ORANGE{255, 98, 4};
inline constexpr Color C3_ORANGE1{255, 146, 42};
inline constexpr Color C3_ORANGE2{255, 175, 97};
inline constexpr Color C3_ORANGE_3{255, 135, 13};
inline constexpr Color C3_PINK{217, 103, 255};
inline constexpr Color C3_PINK2{255, 196, 255};
inline constexpr Color C3_PINK_3{255, 124, 234};
inline constexpr Color C3_PURPLE{191, 75, 249};
// The same value as C3_PINK_3, but a constant of its own: a change to one leaves the other.
inline constexpr Color C3_PURPLE_2{255, 124, 234};
inline constexpr Color C3_PURPLE_BLUE{42, 193, 250};
inline constexpr Color C3_RED{255, 0, 0};
inline constexpr Color C3_RED1{239, 54, 52};
inline constexpr Color C3_RED_2{254, 63, 30};
inline constexpr Color C3_RED_DARK{128, 0, 0};
inline constexpr Color C3_SKY_BLUE{15, 255, 216};
inline constexpr Color C3_SKY_BLUE2{50, 255, 250};
inline constexpr Color C3_SKY_BLUE_3{102, 207, 255};
inline constexpr Color C3_VIP_YELLOW{254, 221, 46};
inline constexpr Color C3_VIP_YELLOW_LIGHT{255, 255, 0};
inline constexpr Color C3_WHITE{255, 255, 255};
// The same value as C3_WHITE, but getQualityColor uses this one, so a change here retints quality
// 1 and whatever lies out of range.
inline constexpr Color C3_WHITE1{255, 255, 255};
inline constexpr Color C3_WHITE2{230, 210, 182};
inline constexpr Color C3_YELLOW{253, 255, 3};
inline constexpr Color C3_YELLOW_2{255, 248, 116};
inline constexpr Color C3_YELLOW_3{179, 245, 0};
inline constexpr Color C3_YELLOW_4{255, 216, 0};
inline constexpr Color C3_YELLOW_5{255, 224, 19};
inline constexpr Color C3_YELLOW_GOLD{255, 197, 85};
// Follows C3_WHITE when that changes.
inline constexpr Color C3_BRIGHT = C3_WHITE;

// The same as single numbers, for colour attributes in markup.
inline constexpr uint32_t C3_WHITE_NUM = 16777215;
inline constexpr uint32_t C3_WHITE1_NUM = 15127222;
// Red times 65536, plus green times 256, plus blue: 45, 255 and 35 give 2949120 + 65280 + 35 =
// 3014435. Nothing ties the number to C3_GREEN, so both have to be changed together.
inline constexpr uint32_t C3_GREEN_NUM = 3014435;
// No red part, so 158 * 256 + 247 = 40695.
inline constexpr uint32_t C3_BLUE_NUM = 40695;
inline constexpr uint32_t C3_PURPLE_NUM = 12536825;
inline constexpr uint32_t C3_ORANGE_NUM = 16736772;
inline constexpr uint32_t C3_YELLOW_NUM = 16645891;
inline constexpr uint32_t C3_BROWN_NUM = 4394496;
inline constexpr uint32_t C3_BROWN1_NUM = 16760452;
inline constexpr uint32_t C3_BROWN2_NUM = 8342059;
inline constexpr uint32_t C3_GOLD_NUM = 16433460;
inline constexpr uint32_t C3_YELLOW_4_NUM = 16773938;

// By the quality of an item or an angel, by a hero's grade, or by stars.
constexpr Color getQualityColor(int64_t quality) {
  // The quality is the index, and slot 0 only fills the place before 1. Quality 5 gives orange,
  // while 0, 7 or a negative number gives C3_WHITE1. A further colour also needs the upper bound
  // below raised, or it is never reached.
  constexpr Color colors[] = {C3_WHITE1, C3_WHITE1, C3_GREEN, C3_BLUE, C3_PURPLE, C3_ORANGE, C3_RED};
  return quality >= 1 && quality <= 6 ? colors[quality] : C3_WHITE1;
}
// The grade that gradeOf finds picks the colour, so a grade outside 1 to 6 comes out as C3_WHITE1.
constexpr Color getHeroColor(auto quality) { return getQualityColor(gradeOf(quality)); }

}  // namespace zaro
