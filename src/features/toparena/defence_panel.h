// The three teams that others meet: their order, and the way to the screen that changes them.
#pragma once
#include "features/toparena/team_views.h"

namespace zaro {

class DefencePanel : public MMNode {
 public:
  void ctor(Size size, std::function<void()> saved);
  void onTold(const TopTeams& teams);  // by the server: what the player has changed here stays, unless it has too
  void updateTip(const TopTeams& teams);
  const TopTeams& teams() const { return teams_; }

 private:
  void setSwapping(bool on);
  void openLine();
  void save(MMSButton& button);

  TopTeams teams_;
  std::optional<ThreeLines> told_;
  std::function<void()> saved_;
  std::vector<Ref<TeamColumn>> columns_;
  SwapButtons swap_;
  Ref<AbilityNum> average_;
  bool isSwapping_ = false;
};

}  // namespace zaro
