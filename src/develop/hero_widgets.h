// Widgets about line-ups, heroes and angels that no screen of the game shows. HeroWidgetsUI has a button for each.
#pragma once
#include "features/lineup/line_coin.h"
#include "shell/base_ui.h"
#include "shell/resource_panel.h"

namespace zaro {

// An angel's head that flies from the gallery into its slot.
class RightAngelCoin : public LineAngelCoin {
 public:
  void ctor(int angel, float x, float y);
  void UpdateImg(int angel);
  void fly();
};

// One of the player's heroes on a place of the line-up.
class RectCoin : public LineHeroCoin {
 public:
  void ctor(int hero, int index, float x, float y);
  void UpdateImg(int hero);
  void UpdataData(int hero, float x, float y);
  void UpdatePos(float x, float y) { setPosition(x, y); }
};

// The stars of all elite stages on the way to their next prize.
class HeroTrainBoxPanel : public MMNode {
 public:
  void ctor();
};

// A card of the tavern: a tap asks what draws cost right now.
class LotteryOptionItem : public MMNode {
 public:
  void ctor();
};

inline constexpr Event<int> SUVO_ANGELTRAIN_STAGE_SELECT_EVENT{"SUVO_ANGELTRAIN_STAGE_SELECT_EVENT"};

// The angel trial as a choice of three stages, each open from a level of the player's on.
class AngelMainUIPanel : public MMNode {
 public:
  struct Stage {
    int id = 0, minLevel = 0;
  };
  void ctor(const std::vector<Stage>& stages);
};

// The resource bar with the coins of the angel trial.
class AngelTrainSceneResourcePanel : public GameResourcePanel {
 public:
  void ctor();

 protected:
  void updateInfoData() override;

 private:
  Ref<ResIconNum> coins_;
};

// A blessing's name, and what it adds.
class AngelTrainBuffItem : public MMNode {
 public:
  void ctor(const std::string& name);
  void setBuffData(double value);  // a fraction

 private:
  Ref<MMLabel> value_;
};

// All blessings that the player owns, by their ids.
class AngelTrainWishPanel : public MMNode {
 public:
  static constexpr Size kSize{635, 651};
  void ctor(const std::vector<int>& buffs);
};

class HeroWidgetsUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void show(const Ref<Node>& widget);  // in the middle, in place of the one before
  Ref<Node> stage_;
};

}  // namespace zaro
