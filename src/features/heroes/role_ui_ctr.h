// What a player can ask the server to do with a hero. What becomes of it comes as changes of the hero's record and of
// the bag, which the hero screen shows. Each request keeps the button off that asked for it.
#pragma once
#include <functional>

#include "model/client_hero.h"
#include "widgets/mm_button.h"

namespace zaro {

class RoleUICtr : public EventTarget {
 public:
  explicit RoleUICtr(Ref<ClientHero> hero) : hero_(std::move(hero)) {}
  ClientHero& hero() const { return *hero_; }

  void upStar(MMSButton& button);
  void upProcess(MMSButton& button);            // to the next quality
  void takeEquip(MMSButton& button, int slot);  // 1 to 6
  void takeAllEquip(MMSButton& button, std::function<void()> done = {});
  void combine(MMSButton& button, int item, std::function<void()> done);
  // A skill slot, 1 to 4, to the next level or as far as the spell `target`.
  void upSkill(MMSButton& button, int slot, int target = 0);

 private:
  Ref<ClientHero> hero_;
};

}  // namespace zaro
