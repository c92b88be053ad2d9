// The entrance of a hero whom the player has won: the painting first, then the figure in its light, star by star. A hero
// whom the player has already leaves after the painting, as soul stones.
#pragma once
#include <functional>

#include "tables/row.h"
#include "widgets/cards.h"
#include "widgets/drop.h"
#include "widgets/main_scene_role_box.h"

namespace zaro {

// Covers the window wherever it stands. Build it before it is needed, hidden, and start it with showHero.
class TavernHeroStage : public MMNode {
 public:
  void ctor(const DropRecord& hero, std::function<void()> done);
  void showHero();

 protected:
  void onEnter() override;

 private:
  void buildFigure(const Row& npc);
  void sendCardAway();
  void showSoulStones();
  void showFigure();
  void showStars();
  void clear();

  DropRecord hero_;
  std::function<void()> done_;
  Ref<MMHeroBigCardBox> card_;
  Ref<MMNode> show_;  // all that comes after the painting
  Ref<MainSceneRoleBox> figure_;
  bool mayLeave_ = false;
};

// The stage over everything, for rewards that no screen of its own shows.
void playHeroStage(const DropRecord& hero, std::function<void()> done);

}  // namespace zaro
