// The player's nobility: the rank, the way to the next one, and what ranks bring.
#pragma once
#include "features/guild/banneret_panels.h"
#include "features/guild/guild_ui.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

class SociatyBanneretUI : public GuildUI {
 public:
  void ctor(const OpenArgs& data);
  void show() override;  // also when another screen over this one has closed

 private:
  void updateUIData();
  void updateUpUI();
  void nextTip();

  Ref<Node> header_;
  Ref<MMLabel> tip_;
  Ref<BanneretDetailPanel> panel_;
  int tipIndex_ = 0;
};

}  // namespace zaro
