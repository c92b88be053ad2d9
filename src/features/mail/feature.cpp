/*
 * Joins the mailbox to the shell as session object, screen and route; the route hands the mailbox
 * a callback that opens the screen.
 */
#include "features/mail/email_ui.h"
#include "features/mail/mailbox.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/mail_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

Mails* g_mailbox = nullptr;

void registerMail(FeatureRegistry& it) {
  it.session(g_mailbox);
  it.screen<EmailUI>(UI_EMail);
  it.route(FunctionType::MAIL_TYPE,
           [](const OpenArgs&) { g_mailbox->ask([] { g_systemEventManager->openUI(UI_EMail); }); });
}

}  // namespace zaro
