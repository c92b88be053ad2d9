// One skill or one aura of the angel that is shown: what it is, what the next level costs, and the buttons that raise
// it.
#pragma once
#include "engine/scheduler.h"
#include "model/angel_manager.h"
#include "widgets/mm_button.h"
#include "widgets/skill_item.h"

namespace zaro {

class AngelSpellCell : public MMNode {
 public:
  enum Kind { Spell, Aura };
  void ctor(Kind kind, int index);  // from 0
  void refresh();                   // gold or the angel has changed; what has risen shines
  void raiseOnce();                 // by one level, however quickly taps follow each other

  static constexpr Size kSpellSize{302, 176}, kAuraSize{604, 116};

 private:
  int entry() const;  // 0: an aura that a later star opens
  void showLocked();
  void addCostLine();
  void onAdd();
  void oneKey();
  void raise(int target);  // 0: by one level
  void showRise();

  Kind kind_ = Spell;
  int index_ = 0;
  Row row_;
  Ref<MMNode> details_;
  Ref<AngelSkillCoin> coin_;
  Ref<MMSButton> add_, oneKey_;
  Timer hide_;
  int64_t lastPress_ = -1000;    // milliseconds
  std::weak_ptr<void> raising_;  // until the answer is there
};

}  // namespace zaro
