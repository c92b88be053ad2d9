// The player's angel trial as the client knows it, from the first look at it until logout.
#pragma once
#include <optional>
#include <vector>

#include "proto/angeltrial.pb.h"
#include "tables/row.h"

namespace zaro {

class AngelTrainViewData {
 public:
  enum Event { Treasure = 1, Battle = 2, Shop = 3 };  // of a floor

  bool known = false;  // the server has told
  int level = 1;       // the floor to play next; behind the last one when all are done
  int64_t points = 0;
  int stars = 0;
  int oldStars = -1;                                             // before the last gain, until that has been shown
  int crashLevel = 0;                                            // floors up to it can be passed without a fight
  std::optional<std::vector<proto::TrialUnit>> myHeroLeftUnits;  // absent: not asked for yet
  std::optional<std::vector<int>> buffs;                         // blessings of the whole team

  void begin(const proto::QueryAngeltrialsDataRes& reply);
  // The answers that tell where the player stands after a fight or many.
  template <class Reply>
  void take(const Reply& reply) {
    oldStars = stars;
    level = reply.newlevel(), points = reply.points(), stars = reply.stars();
    myHeroLeftUnits.emplace(reply.units().begin(), reply.units().end());
  }
  void setUnit(const proto::TrialUnit& unit);
  const proto::TrialUnit* unit(int type, int refer) const;  // null for one that hasn't fought

  bool canCrash() const { return level <= crashLevel; }
  static RowList floors();  // from the lowest up
};

extern AngelTrainViewData* g_angelTrain;  // from login to logout

}  // namespace zaro
