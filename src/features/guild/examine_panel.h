// Who has asked to join the guild.
#pragma once
#include "proto/guild.pb.h"
#include "widgets/gui_creator.h"

namespace zaro {

class SociatyMainExaminePanel : public MMEventNode {
 public:
  // Told which applicant was accepted or refused, and with which button.
  using Decide = std::function<void(MMSButton& button, int64_t player, bool accepted)>;
  void ctor(Decide decide);
  void updateData(const std::vector<proto::GuildApplicant>& applications);
  void removeMember(int64_t player);  // 0: all of them

 private:
  Decide decide_;
  std::vector<int64_t> players_;  // in the order of the rows
  Ref<MMListView> list_;
  Ref<Node> none_;
};

}  // namespace zaro
