// An island with its mines, six to a page; what both wars' windows share.
#pragma once
#include <set>

#include "features/guildwar/war_ways.h"
#include "features/guildwar/war_window.h"

namespace zaro {

// A mine on the island: a picture to tap, a plate with a name above it, lines of text below.
class MineSpot : public MMNode {
 public:
  static constexpr Size kSize{300, 220};
  void ctor(const std::string& picture, std::function<void()> click);

 protected:
  void addPlate(const std::string& level, const std::string& name, Color color);
  Ref<MMLabel> addNote(const std::string& text, Color color);  // below the picture
  void addMark(const Ref<Node>& mark, Vec2 at, float scale = 1);
  MMSButton& button() { return *button_; }

 private:
  Ref<MMSButton> button_;
  int notes_ = 0;
};

class IslandWindow : public WarWindow {
 protected:
  void ctor(const OpenArgs& data, const std::string& title);
  virtual void askPage(int page) = 0;  // 0: the server chooses
  void askAgain() { askPage(page_); }
  void askOwnPage() {
    page_ = 0;
    askAgain();
  }
  void showPage(int page, int pages, const std::vector<Ref<Node>>& mines);
  void showNote(const std::string& text);  // in place of mines
  void turn(int step);
  void swipe(int step);

  Ref<Node> bottom;  // for what a window adds below the mines

 private:
  virtual void leaf(int page) { askPage(page); }

  Ref<Node> mines_;
  Ref<MMLabel> pageText_;
  Ref<MMSButton> arrows_[2];
  int page_ = 1, pages_ = 1;
};

// The first war: who holds each mine. A tap tells more about it.
class RobMineUI : public IslandWindow {
 public:
  void ctor(const OpenArgs& data);  // a RobMineOpen

 protected:
  void askPage(int page) override;

 private:
  void leaf(int page) override;
  void update(const proto::WarIslandRes& reply);
  void openMine(const proto::WarMine& mine, int index, const proto::WarIslandRes& island);
  void onAttacked(const proto::WarPrizeNtf&) { askAgain(); }  // one of the player's mines

  Row island_;
  Weak<Node> clouds_;  // while a page changes
};

// The second war: who gathers where, what can be robbed, and a free place for the player.
class IslandsUI : public IslandWindow {
 public:
  void ctor(const OpenArgs& data);  // an IslandsOpen

 protected:
  void askPage(int page) override;

 private:
  void update(const proto::WarIslandRes2& reply);
  void askGathers();
  void onRobbed(const int& mine) {
    robbed_.insert(mine);
    askAgain();
  }
  void onGathering(const proto::WarGatherRes&) { askOwnPage(); }

  IslandsOpen island_;
  Ref<MMSButton> free_;
  bool isNoFight = false;  // hides what can't be robbed
  std::set<int> robbed_;   // since the window opened
};

}  // namespace zaro
