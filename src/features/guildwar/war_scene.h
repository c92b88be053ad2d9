// What the scenes of the two guild wars share: the map, and over it what the player has, his mines, and the ways to the
// war's screens.
#pragma once
#include <memory>

#include "features/guildwar/my_island_panel.h"
#include "features/guildwar/war_entry.h"
#include "features/guildwar/war_map.h"
#include "shell/basic_scene.h"
#include "shell/resource_panel.h"
#include "widgets/guide_points.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

class WarScene : public BasicScene {
 public:
  AnnouncementPlace announcementPlace() const override;
  bool opensWithClouds() const override { return true; }

 protected:
  // Builds all that both have; the war's data must be there.
  void build(WarMap::Zooms zooms);
  void onExit() override;

  virtual ConsortiaBattleElement* checkContinueFight() = 0;  // what is to be gone on with; the place to look at
  virtual void poll();                                       // every half minute
  virtual void updateResShow() {}                            // the second war's counter beside the resource bar
  virtual void onTold();                                     // all counters of the war, anew
  void onBossTime();
  // Who has no more attacks on the boss hears so. Gives the boss's place.
  ConsortiaBattleElement* backFromBoss(const FightEnd& end);

  void addPlate(Vec2 at, Size size);
  // A round button in the lower right corner, the first one outermost.
  Ref<MMSButton> addTool(const std::string& picture, const char* name, std::function<void()> click);
  void addOtherWar();

  Ref<WarMap> map;
  Ref<Node> uiLayer;
  Ref<SociatyBattleMyIslandPanel> myIslandPanel;
  std::function<void()> then_;  // follows as soon as the map shows

 private:
  void onShow();
  void showBars();
  void onScreens(const bool& allClosed);
  void onShowIsland(const int& island);
  void onOpenIsland(const int& island);
  void openCloud();
  void checkIntroduction();

  int tools_ = 0;
  War war_ = War::First;
};

}  // namespace zaro
