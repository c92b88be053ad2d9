// One stage on the campaign's map: its base on the ground, and, once the player has reached it, its building with name
// and stars. The next stage to play drops in from above, has an arrow, and hides the rest of the way in mist.
#pragma once
#include "engine/sprite.h"
#include "model/level_manager.h"
#include "qx/mm_node.h"

namespace zaro {

// What marks the place: a base on the ground, over it a ball that bobs in its glow.
class LevelBuildDot : public MMNode {
 public:
  void ctor(LevelStatus status, int catalog);
  void playBallAction();
  void stopBallAction();
  void hideBall();

 private:
  Ref<Sprite> ball_, glow_;
  Vec2 ballPlace_;
};

class LevelBuild : public MMNode {
 public:
  void ctor(Stage* stage);
  bool isUpToDate() const { return look_ == lookOf(*stage_); }  // what it shows is still so

  void playArrowEffect();
  void stopArrowEffect();
  static constexpr int kSweepStep = 12110;  // of the guide: to the last stage that can be swept ...
  static Stage* stageToSweep();             // ... null when there is none
  // Asks the guide whether it waits for one of the stages that it leads to.
  static void checkGuide();
  // A tap: the stage's detail opens, or the player hears why it doesn't.
  void open();

 private:
  struct Look {
    LevelStatus status = LevelStatus::Missing;
    int star = 0;
    bool locked = false, last = false;
    bool operator==(const Look&) const = default;
  };
  static Look lookOf(const Stage& stage);
  bool isElite() const { return stage_->chapter->type != LevelManager::Mode_Common; }
  void addPicture();
  void addLabels();
  void addArrow();
  void addMist();
  void addTouch();
  void dropIn();

  Stage* stage_ = nullptr;
  Look look_;
  Ref<Node> body_;  // grows under a finger
  Ref<LevelBuildDot> levelBuildDot_;
  Ref<Sprite> picture_, arrow_;
  Vec2 arrowWay_;
  bool isFalling_ = false, isCalm_ = false;
};

}  // namespace zaro
