// Shows one cast: the caster runs, winds up, strikes and goes home, and each effect of the spell flies on its own. It
// goes with the cast.
#pragma once
#include <vector>

#include "battle/view/battle_host.h"
#include "qx/mm_node.h"
#include "sim/battle_casting.h"

namespace zaro {

class BattleSkillEffect;

class BattleCastShow : public MMNode {
 public:
  void ctor(BattleHost& host);
  void initByData(const BattleCasting& cast);

 private:
  BattleRole* caster() const;  // null when it has gone, or does something else by now
  void onStateChange();
  void onProgressChange();
  void showBar();
  void showPainting(const BattleUnit& caster);
  void showHits();
  void leave();
  Vec2 getTransferXY() const;

  BattleHost* host_ = nullptr;
  PropertyBinding<const BattleCasting> cast_;
  std::vector<Weak<BattleSkillEffect>> effects_;
};

}  // namespace zaro
