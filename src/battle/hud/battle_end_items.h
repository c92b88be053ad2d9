// What result screens are made of: fighters whose experience grows, rewards, and tips for the one who lost.
#pragma once
#include <functional>
#include <string>

#include "widgets/drop.h"
#include "widgets/portrait.h"

namespace zaro {

class LevelHelp;
class MMProcessBar;

// Experience before and after; `added` is what the fight was worth.
struct ExpChange {
  int level = 1;
  int64_t exp = 0;
  int newLevel = level;
  int64_t newExp = exp;
  int64_t added = 0;
  bool learns = true;  // false: this fight teaches nobody of his kind anything
};

// Fills a bar from the old experience to the new one, once around when levels were gained. `column` of xp_for_level
// says how much a level needs. Each level on the way is told to `level`, the last one when the bar stands still.
void runExpBar(MMProcessBar& bar, const ExpChange& change, const std::string& column,
               std::function<void(int level)> level);

// A fighter over his experience bar, if he learns. His position is the middle of the portrait.
class BattleEndRoleItem : public MMNode {
 public:
  void ctor(const HeroFace& hero, const ExpChange& change);
  void ctor(const AngelFace& angel, const ExpChange& change);
  void showLevelInfo(const ExpChange& change);  // as it stands after that, without a movement

 private:
  void build(const Ref<MMPortrait>& portrait, const ExpChange& change, const LevelHelp& levels);
  Ref<MMProcessBar> addBar();

  std::string column_;  // of xp_for_level
};
using BattleEndHeroItem = BattleEndRoleItem;
using BattleEndAngelItem = BattleEndRoleItem;

// A reward in a cell of 125 pixels, or of any other size. Its position is its lower left corner.
class BattleEndDropItem : public MMNode {
 public:
  static constexpr float kSize = 125;
  void ctor(const DropRecord& drop = {}, const DropItemStyle& style = {});
  void updateData(const DropRecord& drop);
  void setItemSize(float width, float height);
  void showNum2(int64_t least, int64_t most);  // "3~5" in place of the amount
  MMDropItem& item() { return *item_; }

 private:
  Ref<MMDropItem> item_;
};

// What makes a team stronger; `pos` (1 to 3) chooses the picture. Its position is its middle.
class BattleEndLoseTipItem : public MMNode {
 public:
  void ctor(int pos, const std::string& title, const std::string& text);
};

}  // namespace zaro
