/*
 * Takes the awards for signing in, for the days reached in a month and for the first logins, and
 * compares gold, diamonds and red marks with what was noted before. Time passes through
 * engine_->clock(), which some tests move by days while the window stays open or before they log
 * in. AMissedDayCostsNoAward needs no login: it fills a proto::SignInfoRes by hand and questions
 * the SignData made from it.
 */
#include <ctime>

#include "engine/clock.h"
#include "engine/find.h"
#include "features/signin/sign_data.h"
#include "model/role_data.h"
#include "proto/mail.pb.h"
#include "proto/signin_state.pb.h"
#include "server/game_server.h"
#include "shell/function_type.h"
#include "support/game_test.h"
#include "support/tell.h"

namespace zaro {
namespace {

using SigninTest = GameTest;

TEST_F(SigninTest, TodayIsSignedOnceAndAgainForVipPlayers) {
  login("mid");
  g_functionType->openUIById(FunctionType::SIGN_TYPE);
  step("wait 今日未签到");
  play(2);
  int64_t gold = g_roleData->player.gold;
  // Each amount is measured from the gold noted before the first tap: 10000, then 20000 in all.
  // The third tap must add nothing, and as it may bring no reward window either, the button is
  // tapped only when shown.
  for (int64_t more : {10000, 20000, 20000}) {
    step("tap signAwardItem1");
    play(2);
    EXPECT_EQ(g_roleData->player.gold, gold + more);
    if (isShown("确定")) step("tap 确定");
    play(1);
  }
  step("wait 今日已签到");
}

TEST_F(SigninTest, ANewStartMarksWhatTheScreenHasMarked) {
  login("mid");
  auto isMarked = [] { return g_roleData->btnDataManager.get(RedPointOf::SignIn) > 0; };
  // The first round takes the normal award, and the mark stays because the VIP one still waits.
  // The second takes that too, and the mark goes. A new login builds the state afresh and has to
  // arrive at the same mark each time.
  for (bool vipWaits : {true, false}) {
    g_functionType->openUIById(FunctionType::SIGN_TYPE);
    play(3);
    step("tap signAwardItem1");
    step("tap reward_btn_ok");
    step("back");
    play(2);
    EXPECT_EQ(isMarked(), vipWaits);
    login("mid");
    play(1);
    EXPECT_EQ(isMarked(), vipWaits);
  }
}

TEST_F(SigninTest, ASlowServerLeavesNoOldStateBehindTheReward) {
  login("mid");
  g_functionType->openUIById(FunctionType::SIGN_TYPE);
  step("wait 今日未签到");
  play(2);
  step("server delay 2");
  step("tap signAwardItem1");
  step("wait reward_btn_ok");
  // Checked as soon as the reward is up, with nothing played in between, so the screen behind it
  // must have changed already.
  EXPECT_TRUE(isShown("今日已签到"));
}

TEST_F(SigninTest, AMissedDayCostsNoAward) {
  proto::SignInfoRes month;
  for (int vip : {0, 0, 3, 0}) month.add_awards()->set_vip(vip);
  month.set_total_days(30);
  struct Case {
    int day, flags, vipFlags, position;
    bool isSigned, vipOpen;
  };
  // Bit 0 of the flags is day 1, and the position counts signed days, not calendar days. On day 5,
  // 0b10011 means days 1, 2 and 5: three awards, so position 3, whose VIP award is open until bit
  // 2 of vipFlags is set. With 0b111 today isn't signed yet, so position 4 comes next.
  for (auto& c : {Case{3, 0b101, 0, 2, true, false},
                  {5, 0b111, 0, 4, false, false},
                  {5, 0b10011, 0, 3, true, true},
                  {5, 0b10011, 0b100, 3, true, false},
                  {0, 0, 0, 1, false, false},
                  {31, 1 << 30, 0, 1, true, false}}) {  // damaged: a day that the month doesn't have
    month.set_day(c.day);
    month.set_normal_flags(c.flags);
    month.set_vip_flags(c.vipFlags);
    SignData data(month);
    EXPECT_EQ(data.getTodayCheckPos(), c.position);
    EXPECT_EQ(data.isTodayNormalChecked(), c.isSigned);
    EXPECT_EQ(data.canTakeVip(), c.vipOpen);
    EXPECT_FALSE(data.canTakeTotal()) << "nothing is to be had";
  }
}

// The number of days doesn't tell a new month: January and March are equally long.
TEST_F(SigninTest, ANewMonthBringsItsOwnAwards) {
  login("mid");
  g_functionType->openUIById(FunctionType::SIGN_TYPE);
  step("wait 今日未签到");
  play(2);
  proto::SignInfoRes month = **g_signMonth;
  // The copy differs from the month on the screen in this one amount, so 4,321 can only come from
  // the list just told.
  month.mutable_awards(0)->mutable_award()->set_amount(4321);
  tell(*g_signMonth, month);
  step("wait 4,321");
}

TEST_F(SigninTest, FiveDaysBringAnAwardOfTheirOwn) {
  // With the time zone added, gmtime gives the day of the month as the server's players see it.
  // From the 24th five days reach the 28th, which every month has. From the 25th on, eight days
  // lead into the next month: 25 + 8 is the 2nd after a month of 31 days.
  std::time_t now = std::time_t(server_->now() + server::kTimeZone);
  if (std::gmtime(&now)->tm_mday > 24) engine_->clock().advance(8 * 86400);  // five days of one month
  login("mid");
  g_functionType->openUIById(FunctionType::SIGN_TYPE);
  for (int day = 1; day <= 5; ++day) {
    step("wait 今日未签到");
    play(1);
    step("tap signAwardItem" + std::to_string(day));
    step("tap reward_btn_ok");
    step("wait " + std::to_string(day) + "/5");
    if (day < 5) engine_->clock().advance(86400);  // the screen stays open
    play(40);
  }
  int64_t diamonds = g_roleData->player.diamond;
  step("tap addupAwardItem1");
  step("tap reward_btn_ok");
  step("wait 5/10");
  step("tap addupAwardItem1");  // which shows the next one by now
  play(1);
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 50);
}

TEST_F(SigninTest, WhatWasReachedInAMonthAndNotTakenComesByLetter) {
  login("mid");
  play(1);
  server::Player& player = *server_->players().findByName("mid");
  server_->perform([&] {
    // Ten bits for ten signed days. With the first award marked as taken, the second is the only
    // one left for the letter.
    player.state<proto::SignState>().set_normal_flags(0x3ff);  // ten days
    player.state<proto::SignState>().set_taken(1);
  });
  // No month is longer than 31 days, so this leaves the current one on whatever day the test runs.
  engine_->clock().advance(31 * 86400);
  play(60);
  EXPECT_EQ(player.state<proto::SignState>().normal_flags(), 0);
  auto& mails = player.state<proto::MailsRes>().mails();
  auto letter = std::ranges::find(mails, "累计签到奖励", &proto::Mail::subject);
  ASSERT_NE(letter, mails.end());
  EXPECT_EQ(letter->attachments(0).amount(), 80) << "diamonds, for the second award alone";
}

TEST_F(SigninTest, AnAwardOfTheFirstDaysIsTakenOnce) {
  login("mid");
  g_functionType->openUIById(FunctionType::SEVEN_LOGIN_TYPE);
  play(2);
  int64_t diamonds = g_roleData->player.diamond;
  step("tap btn_green1");
  play(1);
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 100);
  EXPECT_TRUE(g_roleData->isSevenTaken(1));
  EXPECT_FALSE(isShown("btn_green1"));
}

}  // namespace
}  // namespace zaro
