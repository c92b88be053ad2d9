// Diamonds for money, and what each VIP level brings. Opens with a RechargeOpen or nothing.
#pragma once
#include "proto/change.h"
#include "proto/player.pb.h"
#include "shell/base_ui.h"

namespace zaro {

class PageView;

class RechargeUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void showVip();
  void showProducts();
  void showPages();
  void showArrows();
  void switchUI();
  void updateList();
  void onPlayerChange(const FieldChanges& changes);
  void onRecharge(const proto::RechargeNtf&) { updateList(); }

  bool isView_ = false;  // the privileges are shown, not the products
  Ref<MMNode> vip_;
  Ref<MMListView> products_;
  std::vector<Ref<Node>> shades_;  // over its ends
  Ref<MMNode> pagesPanel_;
  Ref<PageView> pages_;
  Ref<MMSButton> left_, right_;
  Ref<MMLabel> nextLevel_;
};

}  // namespace zaro
