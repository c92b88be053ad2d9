/*
 * Writes letters into a player's mailbox, with words from a table row or given directly. Both ways
 * end in the same function, which numbers the letter, fills it and refreshes the player's unread
 * mark. Gifts that come repeatedly during a day can gather in one unread letter instead of filling
 * the box.
 */
#include "server/letters.h"

#include <algorithm>

#include "server/game_server.h"

namespace zaro::server {

static void attach(proto::Mail& mail, const Drops& gifts) {
  for (auto& gift : gifts) {
    auto& all = *mail.mutable_attachments();
    // Gifts of the same category and refer are summed, so 100 and then 50 of one thing show as
    // 150.
    auto same = std::ranges::find_if(
        all, [&](auto& one) { return one.category() == gift.category() && one.refer() == gift.refer(); });
    if (same != all.end()) same->set_amount(same->amount() + gift.amount());
    else *all.Add() = gift;
  }
}

proto::Mail& sendLetter(GameServer& server, Player& player, Letter letter, const Drops& gifts) {
  Row words = server.row("mail_info", "entry", int64_t(letter));
  return sendLetter(server, player, {words.text("title"), words.text("content"), words.text("sender")}, gifts);
}

proto::Mail& sendLetter(GameServer& server, Player& player, const LetterText& text, const Drops& gifts) {
  auto& box = player.state<proto::MailsRes>();
  int64_t last = 0;
  // Checked letters count too, so that a new id can't equal one that was moved there. An empty box
  // starts at 1.
  for (auto* mails : {&box.mails(), &box.checked_mails()})
    for (auto& mail : *mails) last = std::max(last, int64_t(mail.id()));
  proto::Mail& mail = *box.add_mails();
  mail.set_id(last + 1);
  mail.set_subject(text.title);
  mail.set_body(text.content);
  mail.set_sender_nickname(text.sender);
  mail.set_created(server.now());
  attach(mail, gifts);
  markUnread(player);
  return mail;
}

void addToLetter(GameServer& server, Player& player, Letter letter, const Drops& gifts) {
  std::string subject = server.row("mail_info", "entry", int64_t(letter)).text("title");
  for (auto& mail : *player.state<proto::MailsRes>().mutable_mails()) {
    // The kind is recognised by its subject, so two kinds with the same title would share a
    // letter.
    if (!mail.checked() && mail.subject() == subject && mail.created() >= server.today().begins())
      return attach(mail, gifts);
  }
  sendLetter(server, player, letter, gifts);
}

void markUnread(Player& player) {
  auto& mails = player.state<proto::MailsRes>().mails();
  player.record().set_mail_new(std::any_of(mails.begin(), mails.end(), [](auto& mail) { return !mail.checked(); }));
}

}  // namespace zaro::server
