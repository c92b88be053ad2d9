#include "services/game_data.h"

#include "services/data_manager.h"
#include "services/language_manager.h"

namespace zaro {

std::string getQualityName(int64_t quality) {
  return quality >= 1 && quality <= 5 ? getTxt(format("c%05d", int(174 + quality))) : "";
}

Color getColorByCampsiteIndex(int64_t index) {
  constexpr Color colors[] = {C3_PURPLE_2, C3_SKY_BLUE_3, C3_PINK_3, C3_ORANGE_3,
                              C3_YELLOW_5, C3_BLUE_2,     C3_RED_2,  C3_GREEN_2};
  return colors[index >= 1 && index <= 8 ? index - 1 : 0];
}

Row fgetnpcvo(int64_t angelEntry, int64_t star) {
  return angelEntry ? g_dataManager->getTableByConTwo("angel_info", "angel_entry", angelEntry, "star", star) : Row();
}

std::string getItemCoinPath(const std::string& id) { return "assets/img/icon/item/" + id + ".png"; }
std::string getSkillCoinPath(const std::string& id) { return "assets/img/icon/skill/" + id + ".png"; }

TopArenaUnit getTopArenaBattlechangeTable(uint32_t high, uint32_t low) {
  if (low == 0) return {};
  auto byte = [high](int at) { return int(high >> (8 * at) & 255); };
  constexpr int dead = 1, alive = 2;
  return {low, byte(0), byte(1), byte(2), (byte(3) & dead) || !(byte(3) & alive)};
}

}  // namespace zaro
