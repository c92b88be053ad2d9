// The moments that a player has worked for: a hero has gained a star, or reached a new quality.
#pragma once
#include <functional>

#include "model/client_hero.h"
#include "widgets/mm_button.h"

namespace zaro {

// What both have: a darkened window, the ability before and after, and the button that ends it.
class SuccessPanel : public MMNode {
 public:
  void ctor(const char* sound, std::function<void()> done);

 protected:
  // Comes in after so many seconds, from so far away.
  void enter(const Ref<Node>& node, float after, Vec2 from = {}, float seconds = 0.15f);
  void showAbility(const char* caption, int before, int now, float y, float after);
  void showOk(float y, float after);

 private:
  std::function<void()> done_;
  Weak<MMSButton> ok_;
};

class UpStarSucPanel : public SuccessPanel {
 public:
  void ctor(const ClientHero& hero, int abilityBefore, std::function<void()> done);
};

// With the skill that the new grade has unlocked.
class ProgressSucPanel : public SuccessPanel {
 public:
  void ctor(const ClientHero& hero, int abilityBefore, int qualityBefore, std::function<void()> done);
};

}  // namespace zaro
