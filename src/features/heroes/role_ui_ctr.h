// What a player can ask the server to do with a hero. What becomes of it comes as changes of the hero's record and of
// the bag, which the hero screen shows. Each request keeps the button off that asked for it. All that shows the hero
// holds on to this.
#pragma once
#include <array>
#include <functional>
#include <memory>

#include "model/client_hero.h"
#include "widgets/mm_button.h"

namespace zaro {

class RoleUICtr : public RefCounted, public EventTarget {
 public:
  void ctor(const Ref<ClientHero>& hero) { hero_ = hero; }
  ClientHero& hero() const { return *hero_; }

  void upStar(MMSButton& button);
  void upProcess(MMSButton& button);            // to the next quality
  void takeEquip(MMSButton& button, int slot);  // 1 to 6
  void takeAllEquip(MMSButton& button);
  // Calls `done` unless the owner has gone.
  void combine(MMSButton& button, int item, EventTarget* owner, std::function<void()> done);
  // A skill slot, 1 to 4, to the next level or as far as the spell `target`.
  void upSkill(MMSButton& button, int slot, int target = 0);
  bool isRaising(int slot) const { return !raising_[size_t(slot) - 1].expired(); }  // the answer isn't there yet

 private:
  Ref<ClientHero> hero_;
  std::array<std::weak_ptr<void>, 4> raising_;
};

}  // namespace zaro
