// Who defends a place on the map of the first war, and what beating him brings: a mine, with all that the player can do
// there, or a monster that turned up.
#pragma once
#include "features/guildwar/war_ways.h"
#include "features/guildwar/war_window.h"

namespace zaro {

class DefenderWindow : public WarWindow {
 protected:
  void ctor(const OpenArgs& data, const std::string& title);
  void clear(bool attackable);  // begins anew: with a panel for the prizes, or the defenders alone in the middle
  void addHead(const Ref<Node>& head, const std::string& name);
  // Places 1 to 6 are three in front and three behind them, 0 the angel's beside.
  void addUnit(int place, const Ref<Node>& unit);
  void addStage(int stage, int level);  // its monsters, and what they leave
  Ref<MMLabel> addPrizes(const char* title, const Ref<Node>& prizes, const std::vector<std::string>& notes,
                         Color color = C3_WHITE2);  // gives the first note
  void addAction(const char* picture, const char* name, const std::string& title, std::function<void()> click);

  Ref<Node> left_, right_;
};

class RobMineTeamInfoUI : public DefenderWindow {
 public:
  void ctor(const OpenArgs& data);  // a RobMineTeamInfoOpen

 protected:
  void onBackHandler() override;  // to the island

 private:
  void update();
  void askAgain();
  void turn(int step);
  void showTeam();
  void showSettlers();
  void showWon();
  void showYield();
  void attack();

  RobMineTeamInfoOpen mine_;
  Ref<MMSButton> arrows_[2];
};

class EventMonsterUI : public DefenderWindow {
 public:
  void ctor(const OpenArgs& data);  // a proto::WarEvent
};

}  // namespace zaro
