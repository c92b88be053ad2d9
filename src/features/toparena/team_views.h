// How the top arena shows teams: in columns, three beside each other, and with buttons that exchange two of them.
#pragma once
#include "features/toparena/teams.h"
#include "widgets/arena/ability_num.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_button.h"
#include "widgets/portrait.h"
#include "widgets/tips.h"

namespace zaro {

// A team in one line, the front row at the side of the enemy and the angel outside, so that all are large enough to
// tell them and their stars. It looks to the left; mirrored, to the right.
class TeamLine : public MMLineUpCell {
 public:
  static constexpr float kUnit = 56, kWidth = 440;
  void ctor();
};

// A team with its number and power. Its position is its middle.
class TeamColumn : public MMNode {
 public:
  static constexpr Size kSize{270, 290};
  void ctor(int number);  // from 1
  void updateTeam(const proto::TopArenaTeam& team);
  void HindTeamByIndex(bool hidden);  // somebody stands there, but nobody may see who
  AbilityNum& ability() { return *ability_; }

 private:
  Ref<MMLineUpCell> cell_;
  Ref<AbilityNum> ability_;
};

// An enemy's three teams, shown while a finger rests on the card or the row.
class LineUpTip : public Tip {
 public:
  void ctor(const proto::TopArenaEnemy& enemy);
};

// One button a team: the first press marks a team, the next one exchanges it with another.
class SwapButtons {
 public:
  void add(const Ref<MMSButton>& button);
  void onSwap(std::function<void(int a, int b)> swap) { swap_ = std::move(swap); }
  void setVisible(bool visible);

 private:
  void itemChangeBtnClickHdr(int team);

  std::vector<Ref<MMSButton>> buttons_;
  std::function<void(int, int)> swap_;
  int marked_ = -1;
};
inline const std::string kSwapPicture = g_load_ui + "topArena/rechangeBtn.png";

}  // namespace zaro
