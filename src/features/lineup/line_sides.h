// The two sides of a line-up screen. Left, what can be placed: tabs and grids of tokens. Right, the line-up: six
// places, the angel's, and the power. They show the screen's LineData and change nothing by themselves: taps and drags
// go to the screen (LineEditor), which tells them what to show.
#pragma once
#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "features/lineup/line_coin.h"

namespace zaro {

class DigitLabel;
class MMListView;

// What the player does, and whom the sides tell.
class LineEditor {
 public:
  virtual ~LineEditor() = default;
  virtual void onClickLeftHero(const Ref<LineUnit>& hero) = 0;
  virtual void onClickLeftAngel(const Ref<LineUnit>& angel) = 0;
  virtual void onClickRightHero(const Ref<LineUnit>& hero) = 0;
  virtual void onClickRightAngel(const Ref<LineUnit>& angel) = 0;  // null: the free place
  virtual void onSwapHeroPos(int a, int b) = 0;
  virtual void onHeroesShown() = 0;   // enough of the hero list is there to choose from
  virtual bool showHire() const = 0;  // a mercenary can be had here ...
  virtual bool mayHire() const = 0;   // ... and by this player
  virtual void showHireList() = 0;
};

// A grid of tokens, three in a row. Where a mercenary can be had, its first cell is his, or the button that hires one.
class LineList : public MMNode {
 public:
  void ctor(const LineData& data, LineEditor& editor, bool angels);
  LineCoin* getCoin(const LineUnit* unit) const;  // null while it isn't made
  void darkCoin(const LineUnit* unit, bool dark);
  void showHired();
  void reload();  // the units have new marks and another order

 private:
  bool hires() const { return !angels_ && editor_->showHire(); }
  Ref<Node> makeCell(const Ref<LineUnit>& unit, int index);
  Ref<Node> addCoin(const Ref<LineCoin>& coin, int index);

  const LineData* lineData_ = nullptr;
  LineEditor* editor_ = nullptr;
  bool angels_ = false;
  Ref<MMListView> scrollList_;
  std::vector<Ref<LineCoin>> coins_;
  Ref<LineCoin> hireCoin_;
};

class LineLeft : public MMNode {
 public:
  enum Type { Type_Hero = 0, Type_God = 1 };
  static constexpr Size kSize{520, 500};

  void ctor(const LineData& data, LineEditor& editor);
  void setType(Type type);
  LineList& getHeroList() { return *heroList_; }
  void reload();                                      // both lists
  LineList* angelList() { return angelList_.get(); }  // null until its tab was chosen

 private:
  const LineData* lineData_ = nullptr;
  LineEditor* editor_ = nullptr;
  std::array<Ref<MMSButton>, 2> tabs_;
  Ref<LineList> heroList_, angelList_;
};

// Which order of places a one-key fill takes for warriors (front) and for shooters (back): 1 the usual one, 2 the one
// for exactly two of them, 3 that for five.
struct LineRule {
  int frontRule = 1, backRule = 1;
};

// The six places: 1 to 3 in front, in the right-hand column, 4 to 6 behind them.
class LineHeroPanel : public MMNode {
 public:
  static constexpr float kStep = 120;
  static constexpr int kMostHeroes = 5;

  void ctor(const std::array<Ref<LineUnit>, 7>& heroes, LineEditor* editor);  // without an editor it only shows
  void updateData(int place, const Ref<LineUnit>& hero) { coins_[size_t(place) - 1]->updateData(hero); }
  // Where a hero goes: the place of the same hero, else the first free one in the order of its vocation. 0: nowhere.
  int getFirstEmptyRect(const LineUnit& hero, std::optional<LineRule> rule = {}) const;
  int getVisibleNum() const;
  int getFighterNum() const;  // warriors
  int getShooterNum() const { return getVisibleNum() - getFighterNum(); }
  int getHerosFight() const;
  int getHerosStarAmount() const;
  void flashRect();
  LineCoin& coin(int place) { return *coins_[size_t(place) - 1]; }

 protected:
  void onExit() override;

 private:
  void addPlace(int place, const Ref<LineUnit>& hero);
  void makeMovable(int place);
  void swapArrayPos(int a, int b);
  int sum(const std::function<int(const LineUnit&)>& value) const;

  LineEditor* editor_ = nullptr;
  std::array<Ref<Node>, 6> frames_;
  std::array<Ref<LineHeroCoin>, 6> coins_;
};

class LineRight : public MMNode {
 public:
  static constexpr Size kSize{440, 470};

  void ctor(const LineData& data, LineEditor* editor);
  void updateAngel(const Ref<LineUnit>& angel) { angelCoin_->updateData(angel); }
  LineHeroPanel& heroPanel() { return *heroPanel_; }
  void refreshFight();  // the power of all that stand there
  int getAngelFight() const;
  int rightLineStar() const;  // all their stars

 private:
  Ref<DigitLabel> power_;
  Ref<LineAngelCoin> angelCoin_;
  Ref<LineHeroPanel> heroPanel_;
};

// An enemy's line-up, mirrored and framed. Its tokens make a sound when they are touched, and no more.
class LineDefender : public LineRight {
 public:
  void ctor(const LineData& team);
};

}  // namespace zaro
