/*
 * Puts a letter with given words into a player's mailbox and marks that he has new mail.
 */
#include "server/mails.h"

#include <algorithm>

#include "server/game_server.h"

namespace zaro::server {

using namespace proto;

Mail& sendMail(GameServer& server, Player& player, const std::string& subject, const std::string& body,
               const Drops& attachments) {
  MailsRes& box = player.state<MailsRes>();
  // The new id is one above the highest in both lists, so it is unique within this box.
  int64_t last = 0;
  for (auto* mails : {&box.mails(), &box.checked_mails()})
    for (auto& mail : *mails) last = std::max(last, mail.id());
  Mail& mail = *box.add_mails();
  mail.set_id(last + 1);
  mail.set_subject(subject);
  mail.set_body(body);
  mail.set_sender_nickname("系统");
  mail.set_created(server.now());
  // Attachments are copied one by one, and equal ones stay separate entries.
  for (auto& drop : attachments) *mail.add_attachments() = drop;
  player.record().set_mail_new(true);
  return mail;
}

}  // namespace zaro::server
