// Red packets to earn and send to the guild, and those of others to grab. Opens with a PacketTab.
#pragma once
#include "features/redpacket/packets.h"
#include "shell/base_ui.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class SendRedPackUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void showTab(PacketTab tab);
  void showGoals();
  void showPackets();

  PacketTab tab_ = PacketTab::Send;
  Ref<MMSTabGroup> tabs_;
  Ref<MMNode> panel_;         // of the open tab
  Ref<MMListView> packets_;   // in it
  std::vector<int64_t> ids_;  // of the packets, by their place there
  Ref<MMLabel> title_, slogan_, line_, bubble_;
  Ref<Node> figures_[2];
  Ref<MMSButton> records_;
};

}  // namespace zaro
