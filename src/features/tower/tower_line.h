// The line-up against one group of the tower. Who has fought on this floor rests. Opens with TowerLineOpen.
#pragma once
#include <set>

#include "features/lineup/line_frame.h"
#include "shell/open/tower_open.h"

namespace zaro {

class NpcTowerLine : public LineFrame {
 public:
  void ctor(const OpenArgs& data);

 protected:
  std::string getLocalLinekey() const override;  // the floor's last group always has the same one
  void onInitHero(LineUnit& hero) override { hero.isRest = restingHeroes_.contains(hero.entry); }
  void onInitAngel(LineUnit& angel) override { angel.isRest = restingAngels_.contains(angel.entry); }
  bool compareHero(const LineUnit& a, const LineUnit& b) const override;
  bool compareAngel(const LineUnit& a, const LineUnit& b) const override;
  bool canUpHero(const LineUnit& hero, bool byHand) override;
  bool canUpAngel(const LineUnit& angel, bool byHand) override;
  void onEnterFight() override;

 private:
  static bool mayFight(const LineUnit& unit, bool byHand);
  void fight();

  TowerLineOpen open_;
  std::set<int> restingHeroes_, restingAngels_;
};

}  // namespace zaro
