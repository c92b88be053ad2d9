#include "features/mail/email_ui.h"
#include "proto/mail.pb.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/screen_names.h"

namespace zaro {

void registerMail(FeatureRegistry& it) {
  it.screen<EmailUI>(UI_EMail);
  it.route<proto::MailsReq, proto::MailsRes>(FunctionType::MAIL_TYPE, UI_EMail);
}

}  // namespace zaro
