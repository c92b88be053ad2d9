// The guild's window: what it is, who belongs to it, who wants to; and what its officers decide. Also shows another
// guild, without anything to decide (SociatyMainOpen).
#pragma once
#include <optional>

#include "features/guild/examine_panel.h"
#include "features/guild/guild_ui.h"
#include "features/guild/member_list.h"
#include "features/guild/own_guild.h"
#include "widgets/dialog.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

// From which player level on applications are accepted without an officer.
class SociatyMainAutoExamineBox : public MMDialog {
 public:
  void ctor(int level, std::function<void(int level)> onOk);
};

class SociatyMain : public GuildUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void buildFacts();
  void buildButtons();
  const proto::Guild& sociatyData() const { return other_ ? *other_ : g_guild->guild(); }
  void showOther(const proto::Guild& guild);
  void onTold();
  void updatePanel();
  void openSelectedPanel();
  void openExaminePanel();
  void updateAuthority();
  bool isOwn() const;

  void review(MMSButton& button, int64_t player, int op);
  void changeReviewLevel(bool reviews, int level);
  void act(MemberAction action, int64_t player);
  template <class Reply>
  void decide(const Message& request, const char* done);
  void recruit();
  bool onChatError();
  void onRecruitNtf(const proto::RecruitNtf& push);

  std::optional<proto::Guild> other_;  // to look at; without it, his own
  int64_t curDistrict_ = 0, chatUseTime_ = 0;
  int playerRole_ = 0;
  Ref<MMLabel> name_, level_, members_, rank_;
  Ref<MMProgressBar> exp_;
  Ref<MMSButton> applications_, recruit_, leave_, help_, award_, back_, levelRule_, refuseAll_;
  Ref<MMCheckBox> auto_;
  Ref<Node> autoLabel_;
  Ref<SociatyMainSelectedPanel> memberList_;
  Ref<SociatyMainExaminePanel> applicantList_;
};

}  // namespace zaro
