// The player's angel trial as the server tells it, from login to logout.
#pragma once
#include "model/level_help.h"
#include "model/told.h"
#include "proto/angeltrial.pb.h"
#include "tables/row.h"

namespace zaro {

inline constexpr Event<> TRIAL_TOLD{"TRIAL_TOLD"};
inline constexpr Event<> TRIAL_UNITS_TOLD{"TRIAL_UNITS_TOLD"};
inline constexpr Event<> TRIAL_BUFFS_TOLD{"TRIAL_BUFFS_TOLD"};

class AngelTrainViewData {
 public:
  AngelTrainViewData();

  Told<proto::QueryAngeltrialsDataReq, proto::QueryAngeltrialsDataRes> state{TRIAL_TOLD};
  Told<proto::AngeltrialsFightLiveReq, proto::AngeltrialsFightLiveRes> myHeroLeftUnits{TRIAL_UNITS_TOLD};
  Told<proto::QueryAngeltrialsBuffReq, proto::QueryAngeltrialsBuffRes> buffs{TRIAL_BUFFS_TOLD};  // of the whole team

  int level() const { return std::max(1, state->level()); }  // the floor to play next; behind the last one at the end
  bool canCrash() const { return level() <= state->crashlevel(); }  // it can be passed without a fight
  const proto::TrialUnit* unit(UnitKind kind, int refer) const;     // null for one that hasn't fought

  // What the tower shows. A floor that was won in a fight is left, and its stars are counted, before the player's eyes.
  int shownLevel = 0, shownStars = 0;
  void showAll() {
    shownLevel = level();
    shownStars = state->stars();
  }

  static RowList floors();                // from the lowest up
  static constexpr int kGuard = 1100001;  // the npc who waits on those with a fight
};

extern AngelTrainViewData* g_angelTrain;  // from login to logout

}  // namespace zaro
