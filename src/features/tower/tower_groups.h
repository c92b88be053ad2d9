// A floor's groups to choose from, who of them is beaten, and the resets that bring them back.
#pragma once
#include <vector>

#include "features/tower/tower_group_card.h"
#include "features/tower/tower_place.h"
#include "proto/change.h"
#include "proto/trials.pb.h"

namespace zaro {

class MMLabel;

class TowerGroups : public MMNode {
 public:
  void ctor(const Stage& floor);

 private:
  void show();
  void showBeaten();
  void onPlayerChange(const FieldChanges& changes);
  void onResetClick();
  std::string resetQuestion() const;
  void reset();
  void buyReset(int price);
  void showCoolDown();
  bool isResting() const;
  void onStartFight(int index);
  static bool mayBuy();

  const Stage* floor_ = nullptr;
  std::vector<Ref<NpcTowerMonstorTeam>> npcItemList_;
  Ref<MMSButton> resetBtn_;
  Ref<MMLabel> resetLine_, coolDown_;
};

}  // namespace zaro
