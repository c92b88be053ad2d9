/*
 * Plays the activities window against a server in the same program and follows a goal from RUNNING
 * by way of CLAIMABLE to CLAIMED. What a player has paid is kept at the server; the client reads
 * its copy in g_activities, which lags behind until it asks or is told. Some tests go through the
 * buttons, others change the payments at the server and ask directly.
 */
#include "engine/clock.h"
#include "engine/find.h"
#include "features/activities/wonderful_activity_ui.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/mail.pb.h"
#include "server/game_server.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"
#include "support/tell.h"

namespace zaro {
namespace {

using ActivitiesTest = GameTest;

TEST_F(ActivitiesTest, AReachedGoalIsClaimedAndAnOpenOneLeadsToItsFeature) {
  login("mid");
  g_functionType->openUIById(FunctionType::WONDERFUL_ACTIVITY);
  step("wait btn_event_1");
  play(1);
  int64_t diamonds = g_roleData->player.diamond;
  step("tap btn_event_1");
  play(2);
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 50);
  step("tap 确定");
  play(1);
  EXPECT_FALSE(isShown("btn_event_1"));
  // Another tab shows a button of the same name. Its goal is still open, so the tap leads to where
  // one can pay.
  step("tap tabRenderBtnName_4");
  step("tap btn_event_1");
  play(1);
  EXPECT_EQ(g_RPGGame->getFirstUI()->modelName, "RechargeUI");
}

TEST_F(ActivitiesTest, WhoPaysOverTheWindowFindsItsGoalReached) {
  login("mid");
  g_functionType->openUIById(FunctionType::WONDERFUL_ACTIVITY);
  step("wait btn_event_1");
  g_functionType->openUIById(FunctionType::CHARGE_TYPE);
  step("wait vip_card_2");
  play(1);
  // Ids begin at 1 and the list at 0, so this is the activity with id 4.
  EXPECT_EQ((*g_activities)->activitys(3).events(0).event_status(), proto::ActivityEvent::RUNNING);
  step("tap vip_card_2");
  play(1);
  EXPECT_EQ((*g_activities)->activitys(3).events(0).event_status(), proto::ActivityEvent::CLAIMABLE);
}

TEST_F(ActivitiesTest, TheCityTellsOfAGoalThatWasReachedElsewhere) {
  login("early");
  play(5);
  EXPECT_FALSE(g_roleData->btnDataManager.get(RedPointOf::Activities));
  server_->perform([&] { server_->players().findByName("early")->info().set_paycount(6); });
  // The change was made at the server alone, without a request from the client; within a minute
  // the red point must follow.
  play(61);
  EXPECT_TRUE(g_roleData->btnDataManager.get(RedPointOf::Activities));
}

// What was paid before counts no more, and levels are rewarded once. A reached goal that nobody claimed isn't lost.
TEST_F(ActivitiesTest, PaymentsCountAnewInEachPeriod) {
  login("mid");
  server::Player& player = *server_->players().findByName("mid");
  auto status = [&](int activity) {
    g_activities->ask();
    play(1);
    return (*g_activities)->activitys(activity - 1).events(0).event_status();
  };
  // Sends the request without the window, so the server's own rules are what is checked.
  auto claim = [&](int activity) {
    proto::ClaimActivityReq request;
    request.set_activity_id(activity);
    request.set_event_id(1);
    g_socketManager->request<proto::ClaimActivityRes>(request, g_RPGGame->scene(), {});
    play(1);
  };
  server_->perform([&] { player.info().set_paycount(30); });
  for (int activity : {1, 4}) {
    EXPECT_EQ(status(activity), proto::ActivityEvent::CLAIMABLE);
    claim(activity);
    EXPECT_EQ(status(activity), proto::ActivityEvent::CLAIMED);
  }
  engine_->clock().advance(30 * 86400);
  play(60);
  // The levels stay claimed, while the payments begin again.
  EXPECT_EQ(status(1), proto::ActivityEvent::CLAIMED);
  EXPECT_EQ(status(4), proto::ActivityEvent::RUNNING);
  auto& mails = player.state<proto::MailsRes>().mails();
  auto letter = std::ranges::find(mails, "充值回馈", &proto::Mail::subject);
  ASSERT_NE(letter, mails.end());
  EXPECT_EQ(letter->attachments(0).amount(), 5) << "of the second goal, and nothing of the first";
  // Paid since the new period began: 36 - 30 = 6. If the 30 from before counted, the goal would
  // have been reached already.
  server_->perform([&] { player.info().set_paycount(36); });
  EXPECT_EQ(status(4), proto::ActivityEvent::CLAIMABLE);
}

TEST_F(ActivitiesTest, NothingCanBeClaimedFromAnActivityThatIsOver) {
  login("mid");
  g_functionType->openUIById(FunctionType::WONDERFUL_ACTIVITY);
  step("wait btn_event_1");
  // An empty answer takes the activities away while their window is open, and the button must go
  // with them.
  tell(*g_activities, proto::ActivitiesRes());
  play(1);
  EXPECT_FALSE(isShown("btn_event_1"));
}

}  // namespace
}  // namespace zaro
