// The player's letters, as the server told them last.
#pragma once
#include "model/role_data.h"
#include "model/told.h"
#include "proto/mail.pb.h"

namespace zaro {

inline constexpr Event<> MAILS_TOLD{"MAILS_TOLD"};

struct Mails : Told<proto::MailsReq, proto::MailsRes> {
  Mails() : Told(MAILS_TOLD) {
    changedBy<proto::ReadMailRes>();
    qx_eventManager->addEventListener(INFO_CHANGE_NEWEMAIL, this, &Mails::onNews);
  }

 private:
  void onNews() { renew(true); }
};
extern Mails* g_mailbox;  // from login to logout

}  // namespace zaro
