/*
 * Follows letters from the mailbox screen to the server and back: taking attachments, reading, and
 * the mail_new mark. The tests either tap the mailbox or send read requests themselves, and put
 * new letters in through the server's own thread of work with perform. What the client shows is
 * then compared with the player data or with a mailbox opened afresh.
 */
#include "engine/find.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/login.pb.h"
#include "server/letters.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"

namespace zaro {
namespace {

using MailTest = GameTest;

TEST_F(MailTest, AttachmentsAreTakenOnceAndTheMailMovesToTheReadOnes) {
  login("mid");
  int64_t gold = g_roleData->player.gold, diamonds = g_roleData->player.diamond;
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::MAIL_TYPE));
  step("wait 欢迎来到英雄大陆");
  step("tap EMAIL_BOX_CLICK_0");
  step("tap btn_take");
  step("wait 50,000");
  // Exactly one attachment is credited: 50000 gold and 200 diamonds on top of what was noted
  // before the mailbox opened.
  EXPECT_EQ(g_roleData->player.gold, gold + 50000);
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 200);
  play(2);
  step("tap 确定");
  // The letter has to leave the first list before the tab of read ones is tried, otherwise finding
  // its title there would prove nothing.
  step("gone 欢迎来到英雄大陆");
  step("tap 已读");
  step("wait 欢迎来到英雄大陆");
}

TEST_F(MailTest, OpeningAPlainMailReadsItAndAnImportantOneStays) {
  login("mid");
  server_->perform([&] { sendLetter(*server_, *server_->players().findByName("mid"), {"海风来信", "你好"}); });
  g_functionType->openUIById(FunctionType::MAIL_TYPE);
  step("wait EMAIL_BOX_CLICK_3");
  step("drag EMAIL_BOX_CLICK_1 0 200");
  play(1);
  step("tap EMAIL_BOX_CLICK_3");
  play(1);
  step("tap baseUIBackBtn");  // back to the list
  step("wait 玩家交流社区");
  step("tap EMAIL_BOX_CLICK_0");
  play(1);
  step("tap baseUIBackBtn");
  step("gone 海风来信");
  play(1);
  step("tap baseUIBackBtn");  // out of the mailbox
  EXPECT_EQ(g_RPGGame->getFirstUI(), nullptr);
  g_functionType->openUIById(FunctionType::MAIL_TYPE);  // the server knows it as well
  step("wait 玩家交流社区");
  EXPECT_FALSE(isShown("海风来信"));
}

TEST_F(MailTest, TheMarkTellsWhetherALetterWaits) {
  login("new");
  EXPECT_TRUE(g_roleData->mail_new);
  g_functionType->openUIById(FunctionType::MAIL_TYPE);
  step("wait EMAIL_BOX_CLICK_0");
  auto& mails = server_->players().findByName("new")->state<proto::MailsRes>().mails();
  // The loop runs over a copy, since mails refers to the server's live state and the requests
  // inside the loop act on that state.
  for (auto& mail : std::vector(mails.begin(), mails.end())) {
    proto::ReadMailReq request;
    request.set_id(mail.id());
    // The mark must still be on before each request, so one unread letter is enough to keep it; it
    // goes out only after the last.
    EXPECT_TRUE(g_roleData->mail_new);
    g_socketManager->request<proto::ReadMailRes>(request, nullptr, {});
    play(0.5f);
  }
  EXPECT_FALSE(g_roleData->mail_new);
  server_->perform([&] { sendLetter(*server_, *server_->players().findByName("new"), {"海风来信", "你好"}); });
  // A heartbeat sent by hand gives the server a message to answer now, instead of waiting for the
  // next regular one.
  g_socketManager->sendMsg(proto::HeartbeatReq(), {.noWait = true});
  step("wait 海风来信");  // in the open mailbox
  EXPECT_TRUE(g_roleData->mail_new);
}

}  // namespace
}  // namespace zaro
