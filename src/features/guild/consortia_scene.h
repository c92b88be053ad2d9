// The guild's hall: a wide meadow with the guild's buildings, its banquet tables and members who stroll about. It
// follows the time of day.
#pragma once
#include <vector>

#include "features/guild/consortia_build.h"
#include "features/guild/hall_figure.h"
#include "features/guild/own_guild.h"
#include "shell/basic_scene.h"
#include "shell/open/guild_open.h"
#include "widgets/mm_camara_2d.h"

namespace zaro {

class ConsortiaScene : public BasicScene {
 public:
  static ConsortiaScene* running();  // null while the player is elsewhere

  Color darkColor;

  int getPartyExtraAddNum(int mode) const;  // energy that research adds to an ingredient
  const proto::Banquet* partyAt(int table) const;
  ConsortiaBuildParty* getMyPartyBuild() const;                 // where the player sits
  ConsortiaBuildParty* getNoPartyBuild(int wanted = -1) const;  // a free table, the wanted one if it is
  ConsortiaBuild* getBuildByEntry(int entry) const;
  void updateRedBtn();

  // Brings this point of the map into the middle, as far as the map reaches.
  void focusAt(Vec2 point, float seconds = 0, float scale = 1);

  AnnouncementPlace announcementPlace() const override;
  bool opensWithClouds() const override { return true; }

 protected:
  void init(const OpenArgs& data) override;
  void onExit() override;

 private:
  void buildFloor();
  void initElements();
  void addFigures();
  void addReturnButton();
  void enterHall();
  void onShow();
  void initColor();
  void onTimeChange();
  void addClouds(int count, int from, int to);
  Vec2 mapPoint(Vec2 world) const { return map_->toLocal(world); }

  bool onTouch(TouchPhase phase, Vec2 world);
  bool tap(Vec2 point);

  void onHallTold();
  void onGuildTold();
  void onGuildWar(const proto::ChangeNotification& record);
  void onChatClosed(const bool& closed) { setVisible(closed); }

  Size window_;
  Ref<Node> stage_, map_, sky_;  // the window's area; what moves; what lies over it
  std::vector<Ref<Sprite>> tiles_;
  std::vector<Ref<ConsortiaBuild>> buildList_;  // the front ones first
  std::vector<Ref<HallFigure>> figures_;
  Ref<ConsortiaBuild> focused_;
  MMCamara2D camera_;
  Vec2 touchFocus_, touchStart_;
  float fit_ = 1;
  int64_t movedAt_ = 0;
  bool firstWarNews_ = false;
  bool isNight_ = false, isShowHall_ = false, touchable_ = false;
};

}  // namespace zaro
