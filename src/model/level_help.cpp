/*
 * Moves a unit's level and experience forwards or backwards through the xp_for_level table, within
 * the cap that the constructor works out from the player's level and, for an angel, its own
 * maximum.
 */
#include "model/level_help.h"

#include <algorithm>

#include "base/text.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"

namespace zaro {

LevelHelp::LevelHelp(UnitKind kind, int entry, int playerLevel) : kind_(kind) {
  int64_t player = playerLevel ? playerLevel : g_roleData->player.level;
  most_ = g_dataManager->getRow("xp_for_level", player, "lvl").integer("hero_max_level");
  if (kind == UnitKind::Angel)
    most_ = std::min(most_, g_dataManager->getRow("angel_info", entry, "entry").integer("max_level"));
}

const char* LevelHelp::column() const {
  return kind_ == UnitKind::Hero ? "hero_xp_for_next_level" : "angel_xp_for_next_level";
}

int64_t LevelHelp::getNeeded(int level) const {
  Row row = g_dataManager->getRow("xp_for_level", level, "lvl");
  // The 0 for a level without a row also ends the loop in getFutureExp.
  return row ? row.integer(column()) : 0;
}

UnitLevel LevelHelp::getFutureExp(UnitLevel now, int64_t gained) const {
  now.exp += gained;
  // If level 3 needs 100 and level 4 needs 150, {3, 90} plus 60 becomes {4, 50}; with level 4
  // barred it becomes {3, 99}.
  for (int64_t needed; (needed = getNeeded(now.level)) > 0 && now.exp >= needed; ++now.level) {
    if (!checkLevel(now.level + 1)) return {now.level, needed - 1};
    now.exp -= needed;
  }
  return now;
}

UnitLevel LevelHelp::getOrgExp(UnitLevel now, int64_t gained) const {
  // A negative rest borrows from the levels below.
  now.exp -= gained;
  while (now.exp < 0 && now.level > 1) now.exp += getNeeded(--now.level);
  return {now.level, std::max<int64_t>(now.exp, 0)};
}

std::string levelProgress(int64_t exp, int64_t needed) {
  return needed ? toText(exp) + "/" + toText(needed) : getTxt("m00314");
}

}  // namespace zaro
