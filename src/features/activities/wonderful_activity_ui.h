// What the server has running: a tab for each activity, and its goals with their prizes.
#pragma once
#include "model/told.h"
#include "proto/activities.pb.h"
#include "proto/player.pb.h"
#include "proto/purchases.pb.h"
#include "shell/base_ui.h"

namespace zaro {

inline constexpr Event<> ACTIVITIES_TOLD{"ACTIVITIES_TOLD"};

struct Activities : Told<proto::ActivitiesReq, proto::ActivitiesRes> {
  Activities() : Told(ACTIVITIES_TOLD) {
    changedBy<proto::ClaimActivityRes, proto::BuyEnergyRes, proto::BuyGoldRes>();
    changedByOthers<proto::RechargeNtf>();
  }
};
extern Activities* g_activities;  // from login to logout

class WonderfulActivityUI2 : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 private:
  void onTold();
  void showNothing();
  void buildTabs();
  Ref<Node> makeTab(int index);
  void setSelected(int index);
  void showSelected();
  void showEvents();
  void updateRedPoints();
  void claim(MMSButton& button, int event);
  void goTo(int function);

  std::vector<proto::Activity> activities_;  // as they are shown
  int selected_ = -1;
  Ref<MMListView> tabs_, rows_;
  Ref<MMLabel> time_, description_;
};

}  // namespace zaro
