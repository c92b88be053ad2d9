// The mailbox: a list of unread and one of read mails; a tap opens a mail.
#pragma once
#include <vector>

#include "features/mail/email_info_panel.h"
#include "shell/base_ui.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class EmailUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 protected:
  void onBackHandler() override;  // from an open mail back to the list

 private:
  void buildTabs();
  void showList();
  void openMail(const proto::Mail& mail);

  Ref<Node> overview_;  // tabs and list, while no mail is open
  Ref<MMSTabGroup> tabs_;
  Ref<MMSBtnWithNum> unreadTab_;
  Ref<MMListView> list_;
  Ref<Node> empty_;
  Ref<EmailInfoPanel> open_;
};

}  // namespace zaro
