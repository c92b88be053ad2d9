// Three teams, one of them on screen at a time. Nobody stands in two. Opens with a TopArenaLineOpen.
#pragma once
#include "features/lineup/line_frame.h"
#include "features/toparena/teams.h"

namespace zaro {

class HighArenaLine : public LineFrame {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onInitHero(LineUnit& hero) override { hero.isOtherDefence = isElsewhere(hero, false); }
  void onInitAngel(LineUnit& angel) override { angel.isOtherDefence = isElsewhere(angel, true); }
  bool compareHero(const LineUnit& a, const LineUnit& b) const override;
  bool compareAngel(const LineUnit& a, const LineUnit& b) const override;
  void initTitle() override { addPanels(); }  // the teams' numbers say enough
  void checkLineupInfo() override;
  bool canUpHero(const LineUnit& hero, bool byHand) override;
  bool canUpAngel(const LineUnit& angel, bool byHand) override;
  void onClickLeftHero(const Ref<LineUnit>& hero) override;
  void onClickLeftAngel(const Ref<LineUnit>& angel) override;
  void startFight() override;  // all three teams have to be complete
  void onEnterFight() override;
  std::string getNotFullTipText() const override;
  void onBackHandler() override { onCloseHandler(); }

 private:
  int teamOf(const LineUnit& unit, bool isAngel) const;  // from 0; -1: in none
  bool isElsewhere(const LineUnit& unit, bool isAngel) const;
  void keepTeam();
  void onSelectTeamIndex(int team);
  void handBack(const char* text);

  TopArenaLineOpen open_;
  ThreeLines lines_;  // the team on screen is in the frame
  int team_ = 0;
  Ref<MMSButton> upTeam_, downTeam_;
  Ref<Sprite> number_;
};

}  // namespace zaro
