/*
 * Answers small questions from table rows, the texts and the server's clock. The guild war's two
 * questions read today's rows afresh at each call and compare whole hours, so minutes play no
 * part. The others turn a number or an id into a text, a colour, a path or an unpacked fighter.
 */
#include "services/game_data.h"

#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"

namespace zaro {

std::string getQualityName(int64_t quality) {
  // Quality 1 takes the key "c00175", quality 5 "c00179".
  return quality >= 1 && quality <= 5 ? getTxt(format("c%05d", int(174 + quality))) : "";
}

Color getColorByCampsiteIndex(int64_t index) {
  constexpr Color colors[] = {C3_PURPLE_2, C3_SKY_BLUE_3, C3_PINK_3, C3_ORANGE_3,
                              C3_YELLOW_5, C3_BLUE_2,     C3_RED_2,  C3_GREEN_2};
  // An index outside 1 to 8 gets the first colour instead of reading past the array.
  return colors[index >= 1 && index <= 8 ? index - 1 : 0];
}

Row fgetnpcvo(int64_t angelEntry, int64_t star) {
  return angelEntry ? g_dataManager->getTableByConTwo("angel_info", "angel_entry", angelEntry, "star", star) : Row();
}

static RowList warHoursToday() {
  return g_dataManager->getTableData("guildwar_schedule", g_timeManager->getDay(), "start_weekday");
}

bool isinwar() {
  int hour = g_timeManager->getDate().hour;
  RowList rows = warHoursToday();
  // Both bounds are strict: a row from 12 to 14 holds only during hour 13.
  return std::any_of(rows.begin(), rows.end(),
                     [&](auto& row) { return row.integer("start_hour") < hour && hour < row.integer("end_hour"); });
}

bool warstarttoday() {
  int hour = g_timeManager->getDate().hour;
  bool begins = false;  // the last row that says something decides
  for (auto& row : warHoursToday()) {
    // Within a row's hours, both ends included, neither test below fires and the answer of the
    // rows before stands. With rows 10 to 12 and 18 to 20, hour 15 is false after the first and
    // true after the second.
    if (int64_t state = row.integer("state"); state != 1 && state != 2) continue;
    if (hour < row.integer("start_hour")) begins = true;
    if (hour > row.integer("end_hour")) begins = false;
  }
  return begins;
}

std::string getItemCoinPath(const std::string& id) { return "assets/img/icon/item/" + id + ".png"; }
std::string getSkillCoinPath(const std::string& id) { return "assets/img/icon/skill/" + id + ".png"; }

TopArenaUnit getTopArenaBattlechangeTable(uint32_t high, uint32_t low) {
  if (low == 0) return {};
  // Byte 0 is the lowest: 0x0203051E unpacks to level 30, quality 5, star 3 and the flags 2,
  // alive.
  auto byte = [high](int at) { return int(high >> (8 * at) & 255); };
  constexpr int dead = 1, alive = 2;
  // Without the alive bit a fighter counts as dead too, so flags 0 and 3 both mean dead.
  return {low, byte(0), byte(1), byte(2), (byte(3) & dead) || !(byte(3) & alive)};
}

}  // namespace zaro
