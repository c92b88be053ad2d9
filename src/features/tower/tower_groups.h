// A floor's groups to choose from, who of them is beaten, and the resets that bring them back.
#pragma once
#include <vector>

#include "features/tower/tower_group_card.h"
#include "features/tower/tower_place.h"
#include "proto/trials.pb.h"

namespace zaro {

class MMLabel;

class TowerGroups : public MMNode {
 public:
  void ctor(const Stage& floor, std::function<void()> changed);  // the beaten groups are others now
  void updateResetInfo(const proto::TowerInfoRes& info);

 private:
  void onResetClick();
  void askForPrice();
  void reset();
  void buyReset();
  void showCoolDown();
  void onStartFight(int index);
  bool mayBuy() const { return challengeInfo_.balance() <= 0 && price_.used() < price_.max(); }

  const Stage* floor_ = nullptr;
  std::function<void()> changed_;
  proto::TowerInfoRes challengeInfo_;
  proto::TowerResetPriceRes price_;
  bool known_ = false;  // the server has told
  int64_t restUntil_ = 0;
  std::vector<Ref<NpcTowerMonstorTeam>> npcItemList_;
  Ref<MMSButton> resetBtn_;
  Ref<MMLabel> resetLine_, coolDown_;
};

}  // namespace zaro
