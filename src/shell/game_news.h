// What the server tells about the player at any moment and wherever he is: a new level, a payment, a rank, a name, and
// what he has received while the link was broken.
#pragma once
#include <optional>
#include <vector>

#include "model/fight_end.h"
#include "proto/player.pb.h"
#include "proto/shell.pb.h"
#include "qx/event_manager.h"
#include "shell/player_upgrade_panel.h"

namespace zaro {

inline constexpr Event<proto::RechargeNtf> Recharge_Suc{"Recharge_Suc"};
inline constexpr Event<proto::NobilityUpNtf> NOBILITY_UP_EVENT{"NOBILITY_UP_EVENT"};

class GameNews : public EventTarget {
 public:
  GameNews();
  // Shows the new level, once and after the last one; during a fight it waits for the result screen to ask. One that
  // the player hasn't seen when the program ends is shown at his next login: it brings the lessons of what it opens.
  void playerUpgrade();
  void showMissed();  // unless a pop-up would cover it: then when that has closed

 private:
  void onLevelUp(const proto::LevelUpNtf& message);
  void onRecharge(const proto::RechargeNtf& message);
  void onNobilityUp(const proto::NobilityUpNtf& message);
  void onSpecialAvatars(const proto::SpecialAvatarsNtf& message);
  void onError(const std::string& text);
  void onMissed(const std::vector<proto::Drop>& rewards);
  void onFightEnd(const FightEnd&) { showMissed(); }
  void checkUpgrade();
  void keepUpgrade() const;

  std::optional<proto::LevelUpNtf> upgradeData_;
  Weak<MMPlayerUpgradePanel> upgradePanel_;
  std::vector<proto::Drop> missed_;  // and not shown yet
};

extern GameNews* g_gameNews;  // from login to logout

}  // namespace zaro
