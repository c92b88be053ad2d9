// The red points that the server lights on the main screen's buttons.
#pragma once
#include <cstdint>
#include <map>

#include "proto/red_points.h"

namespace zaro {

class GameBtnDataManager {
 public:
  void updateBtnDataHdr(RedPointOf point, int64_t value) { serverGetAlertAry[point] = value; }
  int64_t get(RedPointOf point) const {
    auto at = serverGetAlertAry.find(point);
    return at == serverGetAlertAry.end() ? 0 : at->second;
  }
  bool isShowSpardaRedPoint() const { return get(RedPointOf::GuildWarIsland) > 0 || get(RedPointOf::GuildWarMine) > 0; }
  bool isShowGuildRedPoint() const {
    return get(RedPointOf::GuildApplications) == 1 || get(RedPointOf::GuildCamp) > 0 || isShowSpardaRedPoint();
  }

 private:
  std::map<RedPointOf, int64_t> serverGetAlertAry;
};

}  // namespace zaro
