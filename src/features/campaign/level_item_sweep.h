// Collecting heroes' soul stones without a fight: every hero, the stages that drop its stones, and what sweeping them
// takes in tickets.
#pragma once
#include "model/role_data.h"
#include "services/data_manager.h"
#include "shell/base_ui.h"
#include "tables/row_kinds.h"
#include "widgets/mm_list_view.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

class LevelItemSweep : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override { onCloseHandler(); }

 private:
  void addHeroes();
  void choose(const Row& hero, Node& cell);
  void showHero();
  void showStones();
  void showStages();
  void showTickets();
  void onItemChange(const ItemChange&);
  void onTold();

  void sweep(const Row& stage);
  void offerFight(int stage);
  void askTimes(int stage);
  void request(int stage, int times);

  Ref<MMListView> heroes_, stages_;
  std::vector<DataManager::ItemPath> paths_;  // to the stages listed
  Ref<Node> chosen_;                          // the frame around the hero shown
  Ref<Node> panel_;                           // what is shown of it
  Ref<Node> hero_, empty_, ticket_;
  Ref<MMProgressBar> stones_;
  Ref<MMLabel> tickets_;
  Row info_;           // its hero_info row
  int64_t price_ = 1;  // tickets a sweep
};

}  // namespace zaro
