// Things from the bag that let something grow: what is chosen flies into its bar, until no more can be taken.
#pragma once
#include "widgets/food_grid.h"
#include "widgets/growth_bar.h"

namespace zaro {

struct Feeding {
  const char* worth;                                // the column of item_info that tells what one piece brings
  std::function<LevelGain(int64_t exp)> gain;       // what so much would do
  const char* fullKey;                              // told when no more can be taken
  std::function<std::string(const Food&)> unfit{};  // why it can't be eaten now, "" when it can
  std::function<bool(const LevelGain&)> stops{};    // no more is taken when this has been reached
  const char *chosenSound = nullptr, *fullSound = nullptr;
};

class FeedGrid : public FoodGrid {
 public:
  // Icons fly from the grid to the bar over `screen`, which holds both.
  void ctor(Size size, Node& screen, GrowthBar& bar, Feeding feeding, std::function<void()> changed);
  LevelGain gain() const { return feeding_.gain(chosenExp()); }

 private:
  int64_t worthOf(const Food& food) const;
  int64_t chosenExp() const;
  bool feed(const Food& food, int count);  // false when no more can be taken now

  Node* screen_ = nullptr;
  GrowthBar* bar_ = nullptr;
  Feeding feeding_;
};

}  // namespace zaro
