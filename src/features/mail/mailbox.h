// The player's letters, as the server told them last.
#pragma once
#include "model/role_data.h"
#include "model/told.h"
#include "proto/mail.pb.h"

namespace zaro {

inline constexpr Event<> MAILS_TOLD{"MAILS_TOLD"};

struct Mailbox : Told<proto::MailsReq, proto::MailsRes> {
  Mailbox() : Told(MAILS_TOLD) {
    changedBy<proto::ReadMailRes>();
    qx_eventManager->addEventListener(INFO_CHANGE_NEWEMAIL, this, &Mailbox::onNews);
  }

 private:
  void onNews() { renew(true); }
};
extern Mailbox* g_mailbox;  // from login to logout

}  // namespace zaro
