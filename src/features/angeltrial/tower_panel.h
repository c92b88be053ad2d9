// The tower of the trial: the climber walks to what waits on his floor, and climbs on when it is done, while the tower
// sinks by a floor.
#pragma once
#include <functional>
#include <vector>

#include "tables/row.h"
#include "widgets/main_scene_role_box.h"

namespace zaro {

// One floor with what waits there.
class AngelTrainTowerRender : public MMNode {
 public:
  static constexpr float kHeight = 241;
  // `number` 0 is the start, one behind the last floor the end.
  void ctor(int number, const Row& floor, bool passed, std::function<void()> tapped);

  bool isEnemy() const { return enemy_ != nullptr; }
  void removeGemHdr(bool fade);           // it is done
  void meet(std::function<void()> done);  // the enemy notices the climber and steps up to him
  void reposition();                      // the enemy goes back

 private:
  Ref<Node> figure_;
  Ref<MainSceneRoleBox> enemy_;
  Vec2 place_;
  float facing_ = 1;
};

class AngelTrainTowerPanel : public MMNode {
 public:
  struct Handlers {
    std::function<void(const Row& floor)> setsOut;  // the climber is on his way to the floor's event ...
    std::function<void()> arrived;                  // ... and has reached it
    std::function<void()> starLanded;               // the counter may show all stars of the trial now
  };
  // Fills the window; shows the floor that the player has seen last (AngelTrainViewData::shownLevel).
  void ctor(Handlers handlers);

  bool getIsMoving() const { return isMoving_; }  // or waits for the end of an event
  void repositionAvtHdr();                        // the event was left: the climber may set out again
  void closeEventPanelHdr();                      // the trial has left the floor that is shown: the climber follows

 private:
  void showFloors();
  void buildFloors();
  void await();  // a tap
  void onFloor();
  void walkToEnemy();
  void arrive();
  void climb();
  void arriveAbove();
  void playStarFlyAnim(int gain);
  void placeTip();
  AngelTrainTowerRender& current() { return *floors_[1]; }
  bool isOdd() const { return curStage_ % 2 == 1; }

  Handlers handlers_;
  RowList rows_;
  Ref<MMNode> tower_;
  std::vector<Ref<AngelTrainTowerRender>> floors_;
  Ref<MainSceneRoleBox> climber_;
  Ref<Node> tip_;
  int curStage_ = 1;
  bool isMoving_ = false, isOver_ = false, climbs_ = false;
};

}  // namespace zaro
