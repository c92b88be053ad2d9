// Small answers from the configuration tables that many screens want.
#pragma once
#include <cstdint>
#include <string>

#include "services/colors.h"
#include "tables/row.h"

namespace zaro {

std::string getQualityName(int64_t quality);      // 1 to 5, else ""
Color getColorByCampsiteIndex(int64_t index);     // a guild's camp in the guild war, 1 to 8
Row fgetnpcvo(int64_t angelEntry, int64_t star);  // the `angel_info` row of an angel at a star level

// The guild war's hours, by `guildwar_schedule` and the server's clock.
bool isinwar();        // it runs, and not only since this hour
bool warstarttoday();  // it is still to begin today

std::string getItemCoinPath(const std::string& id);
std::string getSkillCoinPath(const std::string& id);

// A fighter of a top-arena team as the server packs it into two numbers.
struct TopArenaUnit {
  int64_t entry = 0;  // 0: an empty slot
  int level = 0, quality = 0, star = 0;
  bool died = false;
};
TopArenaUnit getTopArenaBattlechangeTable(uint32_t high, uint32_t low);

}  // namespace zaro
