// The entrance of a hero or an angel whom the player has won: the painting first, then the figure in its light, star by
// star. A hero whom the player has already leaves after the painting, as soul stones.
#pragma once
#include <functional>
#include <optional>

#include "services/layer_manager.h"
#include "tables/row.h"
#include "widgets/cards.h"
#include "widgets/drop.h"
#include "widgets/main_scene_role_box.h"

namespace zaro {

// Covers the window wherever it stands. Build it before it is needed, hidden, and start it with showHero.
class EntranceStage : public MMNode {
 public:
  void showHero();

 protected:
  struct Newcomer {
    CardFace face;
    std::string ground, title, name, half;  // pictures
    FigureKind kind = FigureKind::Hero;
    std::string figure;  // "": leaves after the painting
    float zoom = 1;
    int stars = 0;
  };
  void build(const Newcomer& newcomer, std::function<void()> done);
  void onEnter() override;
  void onExit() override;
  virtual void onPainting() {}  // the painting is in full view

  static constexpr float kPop = 0.5f;  // seconds until then
  float stay_ = 0;                     // how long the painting stays by itself; 0: until it is tapped

 private:
  void buildFigure();
  void askForTap();
  void sendCardAway();
  void showFigure();
  void showOk();
  void showStars();
  void clear();

  Newcomer newcomer_;
  std::function<void()> done_;
  Ref<MMBigCard> card_;
  Ref<MMNode> show_;  // all that comes after the painting
  Ref<MainSceneRoleBox> figure_;
  Ref<MMLabel> hint_;
  std::optional<OpenBox> box_;
  bool mayLeave_ = false;
};

class TavernHeroStage : public EntranceStage {
 public:
  void ctor(const DropRecord& hero, std::function<void()> done);
  static std::vector<std::string> pictures(const DropRecord& hero);  // the large ones, to be loaded in time

 private:
  static Newcomer newcomer(const DropRecord& hero);
  void onPainting() override;  // tells how many soul stones it is
  DropRecord hero_;
};

class AngelSummonAlert : public EntranceStage {
 public:
  void ctor(int angelEntry, std::function<void()> done);

 protected:
  void onExit() override;
};

// Puts a stage over everything and starts it at once.
void playEntrance(const Ref<EntranceStage>& stage);

}  // namespace zaro
