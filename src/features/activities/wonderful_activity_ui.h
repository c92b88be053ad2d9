// What the server has running: a tab for each activity, and its goals with their prizes. Opens with the server's answer
// (ActivitiesRes).
#pragma once
#include "proto/activities.pb.h"
#include "shell/base_ui.h"

namespace zaro {

enum class EventStatus { Running = 0, Claimable = 1, Claimed = 2 };

class WonderfulActivityUI2 : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 private:
  void buildTabs();
  Ref<Node> makeTab(int index);
  void setSelected(int index);
  void showEvents();
  void updateRedPoints();
  void claim(MMSButton& button, int event);
  void goTo(int function);

  std::vector<proto::Activity> activities_;
  int selected_ = -1;
  Ref<MMListView> tabs_, rows_;
  Ref<MMLabel> time_, description_;
};

}  // namespace zaro
