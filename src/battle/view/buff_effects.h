// What shows a buff for as long as a unit carries it: a light over its head or around it, a sheep in its place, more
// size, a totem that stands for its whole side.
#pragma once
#include <functional>

#include "battle/view/battle_element.h"

namespace zaro {

struct BattleBuff;
class BattleRole;

class BattleBuffBaseEffect : public BattleElement {
 public:
  void dispose() override;

 private:
  friend Ref<BattleBuffBaseEffect> createBattleBuffEffect(const BattleBuff&, BattleRole&);
  std::function<void()> undo_;  // gives the figure back what the buff changed about it
  int totem_ = 0, side_ = 0;
};

// Shows it on the figure. Null for a buff that shows nothing, and for a totem that the side has already.
Ref<BattleBuffBaseEffect> createBattleBuffEffect(const BattleBuff& buff, BattleRole& role);

}  // namespace zaro
