// The ground of the campaign's map with the buildings on it. The player drags it sideways, flings it, and it springs
// back from its right end, a little beyond the next stage to play. Both modes have the same ground.
#pragma once
#include <map>

#include "engine/sprite.h"
#include "features/campaign/level_build.h"
#include "proto/change.h"

namespace zaro {

// The ground's pictures around the window.
class LevelFloor : public MMNode {
 public:
  void focusAt(float x);

 private:
  std::map<int, Ref<Node>> columns_;
};

Ref<Node> createEliteLight(Size size);  // in which the ground of the elite stages lies

// The buildings around the window.
class LevelElements : public MMNode {
 public:
  void focusAt(float x);
  void clear();
  void setCalm(bool calm);
  void dropOutdated();

 private:
  std::map<int, Ref<LevelBuild>> buildings_;  // by stage
};

class LevelScene : public MMNode {
 public:
  void ctor();

  // The place of the map that the window's middle shows, within the map's ends.
  float focus() const { return curX_; }
  // False when x lies at an end or beyond.
  bool focusAt(float x);
  void switchMode();  // shows the campaign's mode of now, where the player left it
  void goToDstLevel(int entry);
  void comeCloser();                                     // an entrance for what the clouds uncover
  void setCalm(bool calm) { elements_->setCalm(calm); }  // behind another screen nothing moves

  bool takesDrag(Vec2 moved) const override;

 protected:
  void update(float seconds) override;

 private:
  enum class Motion { None, Fling, Bounce };

  float rightBound() const;  // the next stage to play
  float& focusOfMode();
  void refresh();
  void rebuild();
  void onPlayerChange(const FieldChanges& changes);
  bool handleTouch(TouchPhase phase, Vec2 point);
  void onBuildingTouched(const Vec2& point);
  void touchEnd(float x);
  bool checkBounce();
  void setMotion(Motion motion, float speed = 0, float distance = 0);

  std::map<int, float> focuses_;  // by mode: where the player left it
  Ref<LevelFloor> floor_;
  Ref<Node> cover_;
  Ref<LevelElements> elements_;
  float beginX_ = 0, margin_ = 0, curX_ = 0;
  float touchX_ = 0, touchFocus_ = 0;  // where the finger came down, and the focus then
  float buildingX_ = -1;               // where a finger came down on a building
  int64_t touchTime_ = 0;
  Motion motion_ = Motion::None;
  float speed_ = 0, left_ = 0;  // of the fling or the bounce: map pixels a second, and how far it still goes
};

}  // namespace zaro
