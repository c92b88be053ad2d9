// Who has asked to join the guild.
#pragma once
#include "widgets/gui_creator.h"

namespace zaro {

class SociatyMainExaminePanel : public MMEventNode {
 public:
  // Told which applicant was accepted or refused, and with which button.
  using Decide = std::function<void(MMSButton& button, int64_t player, bool accepted)>;
  void ctor(Decide decide);
  void updateData();

 private:
  Decide decide_;
  Ref<MMListView> list_;
  Ref<Node> none_;
};

}  // namespace zaro
