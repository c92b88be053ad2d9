// The floor as the player sees it: the princess at the left, the enemy groups at the right, each as its strongest
// fighter.
#pragma once
#include <functional>
#include <vector>

#include "features/tower/tower_place.h"
#include "qx/mm_node.h"
#include "widgets/armature_box.h"

namespace zaro {

class TowerScene : public MMNode {
 public:
  static constexpr Size kSize{1000, 570};
  void ctor(const TowerPlace& place);

  void refresh();                           // beaten groups are tombs
  void showFigures(bool shown);             // hidden while the groups' cards stand before them
  void walkUp(std::function<void()> done);  // she meets the enemies half-way
  void putBack();
  void fall(int group, std::function<void()> done);  // the defeat of the last group beaten, 1 to 3
  // On to the next floor: through clouds when it is in another chapter. `changed` is called when the new floor comes
  // into view.
  void goOn(std::function<void()> changed, std::function<void()> done);

 private:
  struct Figure {
    Ref<Node> stand, tomb;
    Ref<MMArmatureBox> body;
    int group;  // from 0
    float startX;
  };
  std::vector<Figure> initNpcList(const Stage& floor, float further);
  static void showTomb(const Figure& figure, bool dead);
  static void walk(const Figure& figure, float way, float seconds);
  void showGround(const Stage& floor);
  bool isBeaten(const Figure& figure) const;
  void meet(std::function<void()> done);
  void fly(std::function<void()> changed, std::function<void()> done);
  void stroll(std::function<void()> changed, std::function<void()> done);

  TowerPlace place_;
  Ref<Node> view_, ground_;
  std::vector<Figure> npcAvtList_, dieList_;  // of the floor to climb, and of the cleared one
  Ref<MMArmatureBox> angelGirl_;
};

}  // namespace zaro
