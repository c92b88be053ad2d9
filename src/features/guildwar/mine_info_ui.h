// A mine of the first war in detail: who defends it, what it yields, and what the player can do there. Also shows the
// monsters that turned up on the map.
#pragma once
#include "features/guildwar/war_ways.h"
#include "features/guildwar/war_window.h"

namespace zaro {

class RobMineTeamInfoUI : public WarWindow {
 public:
  void ctor(const OpenArgs& data);  // a RobMineTeamInfoOpen

 protected:
  void onBackHandler() override;  // to the island

 private:
  void update();
  void askAgain();
  void turn(int step);
  void showTeam();
  void showMonsters(const Row& group, const std::string& name, int level);
  void showWon();
  void showYield();
  void addUnit(int place, const Ref<Node>& unit);
  Ref<MMLabel> showPrizes(const Ref<Node>& prizes, const std::vector<std::string>& notes);  // the first note
  void addAction(const char* picture, const char* name, const std::string& title, std::function<void()> click);
  void attack();

  RobMineTeamInfoOpen mine_;
  Ref<Node> left_, right_;
  Ref<MMSButton> arrows_[2];
};

}  // namespace zaro
