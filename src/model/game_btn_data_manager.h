// The red points that the main screen's buttons and others show. Whoever changes one tells all who show it.
#pragma once
#include <cstdint>
#include <map>
#include <set>

#include "proto/red_points.h"
#include "qx/event_manager.h"

namespace zaro {

inline constexpr Event<> RED_POINTS_CHANGED{"RED_POINTS_CHANGED"};

class GameBtnDataManager {
 public:
  void updateBtnDataHdr(RedPointOf point, int64_t value) {
    if (std::exchange(serverGetAlertAry[point], value) != value) qx_eventManager->dispatchEvent(RED_POINTS_CHANGED);
  }
  int64_t get(RedPointOf point) const {
    auto at = serverGetAlertAry.find(point);
    return at == serverGetAlertAry.end() ? 0 : at->second;
  }
  std::set<int> newPlayAry;  // features that a level has opened and nobody has looked at yet
  bool isShowSpardaRedPoint() const { return get(RedPointOf::GuildWarIsland) > 0 || get(RedPointOf::GuildWarMine) > 0; }
  bool isShowGuildRedPoint() const {
    return get(RedPointOf::GuildApplications) == 1 || get(RedPointOf::GuildCamp) > 0 || isShowSpardaRedPoint();
  }

 private:
  std::map<RedPointOf, int64_t> serverGetAlertAry;
};

}  // namespace zaro
