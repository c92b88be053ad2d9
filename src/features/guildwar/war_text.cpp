/*
 * Gives a time in its two largest units and cuts off the rest: 90061 seconds become 1 day and 1
 * hour, 59 stay seconds alone.
 */
#include "features/guildwar/war_text.h"

#include "services/language_manager.h"

namespace zaro {

std::string getDurationText(int64_t seconds) {
  if (seconds <= 0) return "--";
  if (seconds < 60) return getTxt("ad_s", seconds);
  if (seconds < 3600) return getTxt("ad_m", seconds / 60) + getTxt("ad_s", seconds % 60);
  if (seconds < 86400) return getTxt("ad_h", seconds / 3600) + getTxt("ad_m", seconds % 3600 / 60);
  return getTxt("ad_d", seconds / 86400) + getTxt("ad_h", seconds % 86400 / 3600);
}

}  // namespace zaro
