// The player's own page: who it is, what was collected, and the ways to head, name, nobility and settings.
#pragma once
#include "proto/change.h"
#include "shell/base_ui.h"

namespace zaro {

class MyGroupInfoUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void buildPlayer();
  void buildNobility();
  void buildCounts();
  void buildSettings();
  void onPlayerChange(const FieldChanges&) { refresh(); }
  void refresh();  // whatever may change
  void onCellBtnClick(int entry);
  void openHeadImgSelectPanel();

  Ref<Node> headImg_, facts_;
  Ref<MMLabel> groupNameTfd_;
  Ref<MMSButton> headBtn_;
};

}  // namespace zaro
