// The test scene: the player's heroes walk about by themselves, and to where somebody taps.
#pragma once
#include <array>
#include <vector>

#include "battle/test_tool/battle_test_ui.h"
#include "develop/role_sprites.h"

namespace zaro {

// Places for figures that come and go: ten a side, of which the first three are given out, the middle one first.
class TutenManager {
 public:
  int getEmptyTutenIndex(int side);  // 1 to 3, or 0 when all are taken; `side` is 0 or 1
  void delTutenIndex(int index);     // 10 x side + place

 private:
  std::array<bool, 20> taken_{};
};

// Two planes that move at different speeds, so that the ground looks deep.
class MapsBasic : public MMNode {
 public:
  void ctor(const Ref<Node>& back, const Ref<Node>& front);
  void move(float dx);

 private:
  Ref<Node> back_, front_;
};

class ActorScene : public TestScene {
 public:
  bool showsMainScreen() const override { return false; }

 protected:
  void init(const OpenArgs& data) override;

 private:
  void addActor(const OpenArgs& data);
  void stroll(FightRole& role);

  Ref<MapsBasic> map_;
  TutenManager places_;
  std::vector<Ref<FightRole>> actors_;
};

}  // namespace zaro
