// The mailbox: a few mails wait for every new player.
#include <algorithm>

#include "proto/mail.pb.h"
#include "server/game_server.h"
#include "server/letters.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

// Fills an empty mailbox at login and answers the requests to list and to read mails. Reading a
// mail pays out its attachments and marks it checked; a mail without priority then moves from
// mails to checked_mails, while one with a priority stays where it is. Both lists live in the
// player's MailsRes state, which is also the type of the reply to the list request.
void answerMail(GameServer& server) {
  server.onLogin([&](Player& player) {
    MailsRes& box = player.state<MailsRes>();
    // Read mails count too, so a player who has read them all doesn't get the first ones again.
    if (box.mails_size() + box.checked_mails_size() == 0) {
      auto write = [&](const char* subject, const char* body, const Drops& attachments = {}) -> Mail& {
        Mail& mail = sendLetter(server, player, {subject, body}, attachments);
        // Dated an hour further back for each mail in the box: with two in it, two hours ago.
        mail.set_created(server.now() - box.mails_size() * 3600);
        return mail;
      };
      sendLetter(server, player, Letter::Welcome, {makeDrop(COST_COIN_TYPE, 50000), makeDrop(COST_CASH_TYPE, 200)});
      write("体力补给", "远征辛苦了，这些体力请拿去继续战斗。", {makeDrop(COST_SPRITE_TYPE, 60)});
      Mail& community = write("玩家交流社区", "想了解更多攻略？欢迎访问社区，与其他冒险者一起交流心得。");
      community.set_link("https://example.com/");
      community.set_priority(1);
    }
    markUnread(player);
  });
  server.on<MailsReq, MailsRes>([](Session& session, const MailsReq&, MailsRes& reply) {
    reply = session.player->state<MailsRes>();
    for (auto* mails : {reply.mutable_mails(), reply.mutable_checked_mails()}) {
      std::stable_sort(mails->begin(), mails->end(), [](auto& a, auto& b) {
        // A checked mail can still be in mails because of its priority; it sinks below the unread
        // ones. Only the reply's copy is sorted, not the stored box.
        return std::pair(a.checked(), -a.created()) < std::pair(b.checked(), -b.created());  // news first
      });
    }
    return 0;
  });
  server.on<ReadMailReq, ReadMailRes>([](Session& session, const ReadMailReq& request, ReadMailRes& reply) {
    MailsRes& box = session.player->state<MailsRes>();
    auto& mails = *box.mutable_mails();
    for (int i = 0; i < mails.size(); ++i) {
      // Without the test for checked, a mail that stays here for its priority would pay its
      // attachments again.
      if (mails[i].id() != request.id() || mails[i].checked()) continue;
      session.player->give({mails[i].attachments().begin(), mails[i].attachments().end()});
      mails[i].set_checked(1);
      if (mails[i].priority() == 0) {
        *box.add_checked_mails() = mails[i];
        // The copy has to be made first, as this destroys the mail that mails[i] refers to.
        mails.DeleteSubrange(i, 1);
      }
      markUnread(*session.player);
      reply.set_id(request.id());
      return 0;
    }
    return status::kNotFound;
  });
}

}  // namespace zaro::server
