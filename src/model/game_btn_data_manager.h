// The red points that the server lights on the main screen's buttons, by their numbers.
#pragma once
#include <cstdint>
#include <map>

namespace zaro {

class GameBtnDataManager {
 public:
  enum Point {
    SignIn = 1,
    Arena = 2,
    ArenaReward = 3,
    CrossArena = 4,
    Tavern = 5,
    SevenDays = 6,
    Activities = 7,
    GuildApplications = 8,
    NewYear = 10,
    TopArena = 11,
    GuildWarIsland = 58,
    GuildWarMine = 59
  };

  void updateBtnDataHdr(int point, int64_t value) { serverGetAlertAry[point] = value; }
  int64_t get(int point) const {
    auto at = serverGetAlertAry.find(point);
    return at == serverGetAlertAry.end() ? 0 : at->second;
  }
  bool isShowSpardaRedPoint() const { return get(GuildWarIsland) > 0 || get(GuildWarMine) > 0; }
  bool isShowGuildRedPoint() const { return get(GuildApplications) == 1 || isShowSpardaRedPoint(); }

 private:
  std::map<int, int64_t> serverGetAlertAry;
};

}  // namespace zaro
