// Summoning an angel and raising her star, from wherever the player may: the question, and the show that follows.
// Whether it has worked is told by the player's record, even when the answer is lost.
#pragma once
#include <functional>

#include "proto/units.pb.h"
#include "qx/mm_node.h"

namespace zaro {

class MMSButton;

// `shown` is called after the show, if the owner is still there.
void summonAngel(MMSButton& button, int angelEntry, MMNode* owner, std::function<void()> shown = {});
// Asks the player first, since it costs gold; `pays` may still refuse. Says so when the soul stones don't suffice.
void upstarAngel(int angelEntry, MMNode* owner, std::function<bool(int64_t gold)> pays = {});

// An angel has risen a star: her figure, the stars one after the other, the aura that opens, her skills in their new
// colours, and her power before and now.
class AngelUpstarAlert : public MMNode {
 public:
  void ctor(const proto::ServerAngel& before, const proto::ServerAngel& now);

 private:
  void at(int step, std::function<void()> action);  // of the timeline, 24 a second
  void showFigure();
  void showStar(int index);
  void showNumeral();
  void showAura();
  void showSpell(int index);
  void showPower();

  proto::ServerAngel before_, now_;
  bool canTouch_ = false;
  int starSound_ = -1;
};

}  // namespace zaro
