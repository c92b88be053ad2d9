// Things from the bag of which several can be chosen, some of each: to feed something, or to smelt them. A tap takes
// one more, a finger that stays takes on and on, the minus mark gives one back.
#pragma once
#include <functional>
#include <vector>

#include "widgets/drop.h"
#include "widgets/mm_button.h"
#include "widgets/mm_list_view.h"

namespace zaro {

struct ItemChange;

struct Food {
  int entry = 0;   // the item
  int64_t id = 0;  // of an artifact, which is a single piece; 0: a stack of the bag
  int64_t amount = 1;
  int level = 0;  // shown when above 0, and so is the advance
  int advance = 0;
  bool worn = false;
  bool operator==(const Food& other) const { return entry == other.entry && id == other.id; }
};

// An item's icon with what is special about this piece. Its position is its lower left corner, as that of every reward.
class MMPieceItem : public MMDropItem {
 public:
  void ctor(const Food& food, const DropItemStyle& style = {.tips = false});
};

class FoodCell : public MMNode {
 public:
  static constexpr Size kSize{122, 122};
  // `wish` is told the number that the player wants; the cell shows it once it is set.
  void ctor(const Food& food, std::function<void(int count)> wish);
  const Food& food() const { return food_; }
  int count() const { return count_; }
  void setCount(int count);
  void setAmount(int64_t amount);
  void add() { wish_(count_ + 1); }

 private:
  void repeat();

  Food food_;
  std::function<void(int)> wish_;
  Ref<MMPieceItem> icon_;
  Ref<MMSButton> minus_;
  int count_ = 0;
};

class FoodGrid : public MMListView, public EventTarget {
 public:
  // `allow` is asked before the player's choice changes, `changed` is told afterwards.
  using Allow = std::function<bool(const Food& food, int count)>;
  void ctor(Size size, int columns, Allow allow, std::function<void()> changed);

  void showFood(std::vector<Food> foods);  // whoever looks at the list stays at his place
  const std::vector<Food>& foods() const { return foods_; }
  int count(const Food& food) const;
  void choose(const Food& food, int count);  // as if the player had
  void clearChoice();                        // tells nobody
  struct Choice {
    Food food;
    int count;
  };
  std::vector<Choice> choices() const;
  void removeChosen();  // when the chosen food is used up: pieces leave, and stacks follow the bag
  FoodCell* cellOf(const Food& food) const;

 private:
  int indexOf(const Food& food) const;
  void setCount(int index, int count);
  void onBagChange(const ItemChange& change);
  void remove(const std::vector<int>& indexes);

  std::vector<Food> foods_;
  std::vector<int> counts_;
  Allow allow_;
  std::function<void()> changed_;
};

// An item's icon flies over a screen from one place in the window to another, growing or shrinking, and goes.
void flyItem(Node& screen, int entry, Vec2 from, Vec2 to, float fromScale, float toScale, float seconds,
             std::function<void()> arrived = {});

}  // namespace zaro
