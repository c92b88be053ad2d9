// The rankings: of players by power, stars, arena and tower, and of guilds. Opens with RankingOpen or nothing.
#pragma once
#include <map>
#include <vector>

#include "proto/ranking.pb.h"
#include "shell/base_ui.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class TopView : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  struct Answer {
    int rank = 0, score = 0;
    std::vector<proto::LadderRow> rows;
  };
  void addTabs();
  void requestTopData(int type);
  void onRecord() {
    if (!serverDataList_.contains(type_)) requestTopData(type_);  // its answer was lost
  }
  template <class Reply>
  void receive(int type, const Reply& reply);
  void updateView();
  void showOwn(const Answer& answer);
  void openCard(const proto::LadderRow& row);

  std::map<int, Answer> serverDataList_;  // as long as the screen is open
  int type_ = -1;                         // the one that is shown, or asked for
  Ref<MMSTabGroup> tabs_;
  std::vector<int> tabTypes_;
  std::vector<Ref<MMLabel>> titles_;
  Ref<MMListView> list_;
  Ref<MMLabel> empty_, score_, rank_;
};

}  // namespace zaro
