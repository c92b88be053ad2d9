// Cleared chapters of the tower can be swept: the list of all chapters with what they drop, and the sweep of one of
// them.
#pragma once
#include "model/level_manager.h"
#include "proto/trials.pb.h"
#include "shell/base_ui.h"
#include "widgets/sweep_alert.h"

namespace zaro {

class NpcTowerSweepUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override;
};

// Opens with TowerSweepOpen.
class NpcTowerSweepDetailUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  struct Card {
    int64_t cost = 0;  // for one floor
    bool selected = false;
    Ref<Node> check;
  };
  void addCounter();
  void addCards();
  void addCosts();
  void showChooseNum(int number);
  void showCosts();
  int64_t cardCost() const;
  static int sweepsLeft();
  static bool mayBuy();
  void onTold() { showChooseNum(sweepsLeft()); }
  void offerToBuy();
  void onStartSweep();
  void sweep(const proto::TowerSweepReq& request);

  Chapter* chapter_ = nullptr;
  int64_t powerNeed_ = 0;  // energy for one sweep
  int curChooseNum_ = 0;
  Card silver_, gold_;
  Ref<MMSButton> less_, more_, start_;
  Ref<MMLabel> count_, diamonds_, energy_;
};

}  // namespace zaro
