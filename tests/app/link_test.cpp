// What a player lives through when the other end fails.
#include "base/log.h"
#include "engine/action.h"
#include "engine/button.h"
#include "engine/director.h"
#include "engine/files.h"
#include "engine/find.h"
#include "engine/key_value_store.h"
#include "engine/platform.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/login.pb.h"
#include "proto/purchases.pb.h"
#include "server/rules/status.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/sdk_manager.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

// Heartbeats with a number of their own stand for any request.
class LinkTest : public GameTest, public EventTarget {
 protected:
  // Lifts a test's numbers into a range of their own: ask(2) sends 1002, and the handler in
  // enter() counts it under 2. Times from 2000 up are answered but not counted, so numbers given
  // to ask() have to stay below 1000.
  static constexpr int64_t kMark = 1000;

  // What the player is told, by its key in data/language/.
  static constexpr char kLinkLost[] = "c00152";  // and asked whether to log in again
  static constexpr char kConnecting[] = "c00233";
  static constexpr char kWaiting[] = "c00159";
  static constexpr char kNoAnswer[] = "c00160";
  static constexpr char kOtherVersion[] = "c00143";
  static constexpr char kLoggedInElsewhere[] = "c00234";

  // The counting handler is installed after the login, so whatever the login itself sends is not
  // in received_.
  void enter() {
    login("mid");
    server_->on<proto::HeartbeatReq, proto::HeartbeatRes>(
        [this](server::Session&, const proto::HeartbeatReq& request, proto::HeartbeatRes& reply) {
          if (request.time() < 2 * kMark) ++received_[request.time() - kMark];
          reply.set_time(server_->now());
          return 0;
        });
  }
  // The outcome is added to log_ as a sign and the number: + for an answer, - for a request that
  // was lost, ! for any other failure. The order in log_ is that of the outcomes, not of the
  // asking.
  void ask(int number, RequestOptions options = {}) {
    proto::HeartbeatReq request;
    request.set_time(kMark + number);
    g_socketManager->request<proto::HeartbeatRes>(
        request, this, [this, number](const proto::HeartbeatRes&) { log_ += format("+%d", number); },
        [this, number](const RequestFailure& failure) { log_ += format(failure.lost ? "-%d" : "!%d", number); },
        options);
  }
  // Looks for the text that the key stands for, so the tests don't depend on the wording.
  bool isTold(const char* key) const { return isShown(getTxt(key)); }

  // How often a number reached the server. It belongs to the test and not to the server, so the
  // counts outlast "server stop".
  std::map<int64_t, int> received_;
  // "-2+1" reads: request 2 was reported lost first, then request 1 was answered.
  std::string log_;
};

// With the server down, a repeatable request is kept until the link is back, while one that must
// not be repeated fails at once and is left to its asker.
TEST_F(LinkTest, ARestartedServerBringsThePlayerBackWithoutATouch) {
  enter();
  RPGGame* game = g_RPGGame;
  step("server stop");
  frame();
  ask(1, {.safeToRepeat = true});  // waits
  ask(2);                          // might buy something: its asker must know
  // No frame has run since ask(2), so the failure has to be reported from within the request
  // itself.
  EXPECT_EQ(log_, "-2");
  step("server start");
  play(5);
  EXPECT_TRUE(g_socketManager->isConnected());
  EXPECT_EQ(log_, "-2+1");
  // The whole map is compared: request 1 arrived exactly once, and request 2 did not arrive at
  // all.
  EXPECT_EQ(received_, (std::map<int64_t, int>{{1, 1}}));
  // The same object as before the outage: the link was renewed beneath the running game, which was
  // not built again.
  EXPECT_EQ(g_RPGGame, game);
  EXPECT_EQ(g_roleData->player.username, "mid");
  EXPECT_EQ(g_socketManager->openRequests(), 0);
}

TEST_F(LinkTest, WhatWasUnderWayIsNeitherLostNorDoneTwice) {
  enter();
  // Far longer than the test plays, so both requests are still open when the server stops.
  server_->setDelay(1000);  // the questions arrive, the answers never do
  ask(1, {.safeToRepeat = true});
  ask(2);
  // Gives the requests time to reach the server before it stops; line order matters, since a stop
  // without it would test the case of unsent requests instead.
  frame();
  step("server stop");
  server_->setDelay(0);
  step("server start");
  play(5);
  EXPECT_EQ(log_, "-2+1");
  // One means that request 2 arrived before the stop and was not sent again. Request 1 may well
  // arrive twice, so its count is not checked.
  EXPECT_EQ(received_[2], 1);
}

TEST_F(LinkTest, WhoHearsThatAnAnswerIsLostMayAskAtOnce) {
  enter();
  // The first request leaves no trace in log_; its failure callback asks again while the manager
  // is still reporting the loss. A "+1" therefore proves that a request made from inside that
  // callback is kept and answered.
  auto askTwice = [&](int number) {
    proto::HeartbeatReq request;
    request.set_time(kMark);
    g_socketManager->request<proto::HeartbeatRes>(
        request, this, {}, [this, number](const RequestFailure&) { ask(number, {.safeToRepeat = true}); });
  };
  server_->setDelay(1000);
  askTwice(1);
  step("server stop");
  server_->setDelay(0);
  step("server start");
  play(5);
  EXPECT_EQ(log_, "+1");
  server_->setDelay(1000);
  askTwice(2);
  // In the second round the client drops the link itself while the server keeps running; the loss
  // has to be reported and the link renewed just the same.
  g_socketManager->removeConnect(MMNetManager::SERVER_GAME);
  server_->setDelay(0);
  play(5);
  EXPECT_EQ(log_, "+1+2");
}

TEST_F(LinkTest, ALongOutageAsksThePlayer) {
  enter();
  step("server stop");
  frame();
  play(15);
  EXPECT_TRUE(isTold(kLinkLost));
  MMAlert* question = MMAlert::current();
  for (int i = 0; i < 50; ++i) {  // while the game tries again behind it
    play(2);
    // Comparing the pointer shows that the tries behind the box neither close it nor put another
    // in its place.
    ASSERT_EQ(MMAlert::current(), question);
    ASSERT_FALSE(isTold(kConnecting));
  }
  // Once the player has agreed, the tries are no longer silent: the connecting notice appears,
  // which the loop above ruled out until now.
  step("tap btn_ok");
  play(1);
  EXPECT_TRUE(isTold(kConnecting));
  step("server start");
  play(3);
  EXPECT_TRUE(g_socketManager->isConnected());
  EXPECT_FALSE(isTold(kLinkLost));

  step("server stop");
  play(15);
  EXPECT_TRUE(isTold(kLinkLost));
  step("server start");
  // Nobody taps this time. The tries behind the box have to find the server again, and their
  // success has to take the question away.
  play(60);
  EXPECT_TRUE(g_socketManager->isConnected());
  EXPECT_FALSE(isTold(kLinkLost)) << "there is nothing to answer any more";
}

TEST_F(LinkTest, ABattleGoesOnUntilItNeedsTheServer) {
  enter();
  g_gameManager->isBattleScene = true;
  step("server stop");
  frame();
  step("server start");
  play(5);
  // The server has been back for a while, yet the client stays offline: during a battle it doesn't
  // reconnect of its own accord.
  EXPECT_FALSE(g_socketManager->isConnected());
  // This request is what brings the link back. It has to be repeatable to wait for that; the first
  // test shows the other kind failing at once when the link is down.
  ask(1, {.safeToRepeat = true});
  play(1);
  EXPECT_EQ(log_, "+1");
}

TEST_F(LinkTest, LateAnswers) {
  enter();
  server_->setDelay(1000);
  ask(1);
  // The notice comes in two stages: by 3 the player is told to wait, by 8 that no answer came.
  play(3);
  EXPECT_TRUE(isTold(kWaiting));
  play(5);
  EXPECT_TRUE(isTold(kNoAnswer));
  dynamic_cast<Button*>(findShown("btn_ok").front())->click();  // gives the request up
  // A request that the player gives up counts as lost, so its asker gets "-1" and not "!1". It is
  // reported within the click, before another frame runs.
  EXPECT_EQ(log_, "-1");
  EXPECT_FALSE(isTold(kWaiting));

  // Falls between the two checks below: at 8 the box is up, at 8.5 the answer comes, and by 10 the
  // box has to be gone.
  server_->setDelay(8.5);
  ask(2);
  play(8);
  EXPECT_TRUE(isTold(kNoAnswer));
  play(2);  // the answer comes after all
  EXPECT_FALSE(isTold(kNoAnswer));
  EXPECT_EQ(log_, "-1+2");
}

TEST_F(LinkTest, DamagedMessagesBreakNothing) {
  // Needed because send() insists that each damaged message is logged as an error.
  errorsExpected_ = true;
  enter();
  auto send = [&](std::string bytes) {
    int before = loggedErrors();
    // The session is looked up for each message, because damaged bytes may have ended the previous
    // one and led to a new link.
    server_->perform([&] { server_->sessionOf(g_roleData->player.id)->sendBytes(bytes); });
    play(3);
    EXPECT_GT(loggedErrors(), before);
    EXPECT_TRUE(g_socketManager->isConnected());
  };
  // The frame is whole and just its content is nonsense, so the client can skip it and go on
  // reading behind it.
  send(encodeFrame({5, 2006, 0, 0, 0, "\xff\xff nonsense"}));
  send(std::string(64, '\xff'));  // no frame at all: a new link
  ask(1);
  play(1);
  EXPECT_EQ(log_, "+1");
}

TEST_F(LinkTest, AKickedPlayerHearsWhyAndLeaves) {
  enter();
  server_->perform([&] { server_->sessionOf(g_roleData->player.id)->kick(proto::KickNtf::LOGGED_IN_ELSEWHERE); });
  play(1);
  ask(1);
  // After the kick there is no link to send on, so the request is lost at once.
  EXPECT_EQ(log_, "-1");
  step("tap btn_ok");
  play(1);
  EXPECT_EQ(g_RPGGame, nullptr);
  step("tap btn_denglu");
  step("wait GameLoginBtn");
  step("tap GameLoginBtn");
  play(5);
  EXPECT_TRUE(g_RPGGame);
}

TEST_F(LinkTest, WhoIsSentAwayFromTheFirstBattleBeginsAnew) {
  login("new");
  step("wait 七座灯塔");
  for (int scene = 0; scene < 4; ++scene) {
    play(1);
    step("tap 640 360");
  }
  step("wait 贝尔汀");
  server_->perform([&] { server_->sessionOf(g_roleData->player.id)->kick(proto::KickNtf::LOGGED_IN_ELSEWHERE); });
  play(1);
  step("tap btn_ok");
  step("wait btn_denglu");
  step("tap btn_denglu");
  step("wait GameLoginBtn");
  step("tap GameLoginBtn");
  // The opening text again: the new login starts the first battle from its beginning and not from
  // the point where the kick came.
  step("wait 七座灯塔");
}

TEST_F(LinkTest, NothingOfAGameRunsAfterItsEnd) {
  enter();
  bool outlives = false;
  // Runs again and again on the game's scene and notes whether it was ever called after g_RPGGame
  // had been cleared. The flag stays set once it is true, so a single late call is enough to fail
  // the test.
  engine().director().runningScene()->schedule([&] { outlives = outlives || !g_RPGGame; }, 0);
  server_->perform([&] { server_->sessionOf(g_roleData->player.id)->kick(proto::KickNtf::LOGGED_IN_ELSEWHERE); });
  play(1);
  EXPECT_FALSE(outlives);
}

TEST_F(LinkTest, ARefusedSilentLoginLeadsToTheLogin) {
  enter();
  bool refuses = true;
  server_->on<proto::VersionReq, proto::VersionRes>(
      [&](server::Session&, const proto::VersionReq& request, proto::VersionRes& reply) {
        // Echoes the client's own version with the right table digests, so the status returned
        // below is the sole reason for the refusal.
        reply.set_issue_required(request.issue() + ":" + server_->tableDigests());
        return refuses ? server::status::kNotOpen : 0;
      });
  step("server stop");
  frame();
  step("server start");
  step("wait " + g_dataManager->getErrorMessage(server::status::kNotOpen).content);
  EXPECT_EQ(g_RPGGame, nullptr);
  // The handler holds a reference to this flag, so the same handler lets the next login through.
  refuses = false;
  step("tap btn_ok");
  step("wait btn_denglu");
  step("tap btn_denglu");
  step("wait GameLoginBtn");
  step("tap GameLoginBtn");
  play(5);
  EXPECT_TRUE(g_RPGGame);
}

TEST_F(LinkTest, TheLogOfRequestsKeepsNoToken) {
  enter();
  // Set after enter(), so what is logged comes from the login that follows the restart.
  g_socketManager->requestLog = home_ + "/requests.log";
  step("server stop");
  step("server start");
  play(5);
  auto log = engine_->files().read(g_socketManager->requestLog);
  // Without this check an empty log would pass the search for the token below. It also has to be
  // an ASSERT, since the next line reads through the optional.
  ASSERT_TRUE(log && log->find("\"username\":") != std::string::npos) << "a new login is among them";
  EXPECT_EQ(log->find(engine_->platform().ownId("ACCOUNT_TOKEN")), std::string::npos);
}

TEST_F(LinkTest, ANewVersionIsOfferedOnce) {
  enter();
  int logins = 0;
  server_->on<proto::VersionReq, proto::VersionRes>(
      [&](server::Session&, const proto::VersionReq&, proto::VersionRes& reply) {
        ++logins;
        reply.set_issue_required("9.9.9.9:" + server_->tableDigests());
        return 0;
      });
  step("server stop");
  step("server start");
  // Leaves time for many more tries. The count of one shows that a version mismatch ends the
  // reconnecting instead of being asked about again.
  play(100);
  EXPECT_EQ(logins, 1);
  EXPECT_TRUE(isTold(kOtherVersion));
}

// Messages right behind the player's record come before the city is made.
TEST_F(LinkTest, WhatIsToldRightBehindTheRecordIsHeard) {
  bool kicks = false;
  server_->on<proto::PlayerReq, proto::PlayerRes>(
      [&](server::Session& session, const proto::PlayerReq&, proto::PlayerRes& reply) {
        // The reply is filled before the coins are given, so the 777 are not in it. The client can
        // learn of them solely from the message that follows the record.
        reply = session.tellAll();
        session.player->give(COST_COIN_TYPE, 777);
        proto::KickNtf kick;
        kick.set_reason(proto::KickNtf::LOGGED_IN_ELSEWHERE);
        if (kicks) session.push(kick);
        return 0;
      });
  login("mid");
  // Holds if that message was applied; a client that dropped it would be 777 short.
  EXPECT_EQ(g_roleData->player.gold, server_->players().findByName("mid")->amount(COST_COIN_TYPE));
  kicks = true;
  start("mid");
  play(5);
  EXPECT_TRUE(isTold(kLoggedInElsewhere));
  EXPECT_EQ(g_RPGGame, nullptr);
}

TEST_F(LinkTest, WhoIsNoLongerLoggedInComesBackByHimself) {
  enter();
  // The link stays open, but its session belongs to nobody now. The client has to notice this from
  // the answer, log in again and repeat the question.
  server_->perform([&] { server_->sessionOf(g_roleData->player.id)->player = nullptr; });
  g_socketManager->request<proto::QueryBuyGoldRes>(proto::QueryBuyGoldReq(), this,
                                                   [this](const proto::QueryBuyGoldRes&) { log_ += "told"; }, {},
                                                   {.safeToRepeat = true});
  play(5);
  EXPECT_EQ(log_, "told");
}

TEST_F(LinkTest, ALineThatBreaksAtEachLoginIsTriedWithPauses) {
  errorsExpected_ = true;
  enter();
  int logins = 0;
  bool breaks = true;
  server_->on<proto::VersionReq, proto::VersionRes>(
      [&](server::Session& session, const proto::VersionReq& request, proto::VersionRes& reply) {
        ++logins;
        // Goes out ahead of the reply, so the line opens properly and then breaks in the middle of
        // the login.
        if (breaks) session.sendBytes(std::string(64, '\xff'));
        reply.set_issue_required(request.issue() + ":" + server_->tableDigests());
        return 0;
      });
  step("server stop");
  frame();
  step("server start");
  play(12);
  // A line that opens but fails at the login has to count as a failed try. If opening alone reset
  // the count, the logins would go on and the question below would not come.
  EXPECT_LE(logins, MMNetManager::MAX_TIMES_RECONNECT);
  EXPECT_TRUE(isTold(kLinkLost));
  breaks = false;
  step("tap btn_ok");
  play(3);
  EXPECT_TRUE(g_socketManager->isConnected());
}

TEST_F(LinkTest, NoOtherBoxKeepsAKickedPlayerInTheGame) {
  enter();
  MMAlert::show("买吗", {.ok = [] {}, .target = nullptr});
  server_->perform([&] { server_->sessionOf(g_roleData->player.id)->kick(proto::KickNtf::LOGGED_IN_ELSEWHERE); });
  // One box was open before the kick and another is asked for just after it; neither may displace
  // the notice.
  frame();
  MMAlert::show("战斗结果发送失败", {.ok = [] {}, .target = nullptr});
  play(2);
  // Nothing has been tapped: the game ends by itself while the notice stays on the screen.
  EXPECT_EQ(g_RPGGame, nullptr);
  EXPECT_TRUE(isTold(kLoggedInElsewhere));
}

// A late answer to another question, or a faulty server.
TEST_F(LinkTest, AnAnswerOfAnotherKindIsNobodys) {
  errorsExpected_ = true;
  enter();
  server_->setDelay(1000);
  ask(1);
  server_->setDelay(0);
  proto::VersionRes other;
  std::string frame;
  // The test doesn't know which number ask(1) was given, so it sends the wrong kind of message
  // under all from 1 to 99.
  for (uint32_t number = 1; number < 100; ++number)
    frame += encodeFrame({3, 2006, 0, 0, number, other.SerializeAsString()});
  server_->perform([&] { server_->sessionOf(g_roleData->player.id)->sendBytes(frame); });
  play(1);
  // The request stayed open although its number came with a foreign type, and the real answer was
  // still delivered to it.
  EXPECT_EQ(log_, "+1");
  EXPECT_TRUE(g_socketManager->isConnected());
}

// Paying happens in another app, whatever the link does meanwhile.
TEST_F(LinkTest, WhatIsPaidIsCreditedOnce) {
  enter();
  constexpr int kBag = 60, kMostRebate = 60;
  auto had = g_roleData->player.diamond;
  // Checks one purchase and then moves the mark: from 1000 diamonds it accepts 1060 to 1120, and
  // the next call counts from whatever was reached.
  auto expectOneBag = [&] {
    play(12);  // longer than between two tries to report a purchase
    EXPECT_GE(g_roleData->player.diamond, had + kBag);
    EXPECT_LE(g_roleData->player.diamond, had + kBag + kMostRebate);
    had = g_roleData->player.diamond;
  };
  StorePurchase bag{.productId = "zaro_gem_60"};
  g_sdkManager->pay(bag);
  expectOneBag();

  step("server stop");
  // Paid while the server is down, so the report has to be kept and tried again after the restart.
  g_sdkManager->pay(bag);
  play(3);
  step("server start");
  expectOneBag();

  // A network's login page answers in the server's place.
  std::string url = std::exchange(g_config.GAME_URL, g_config.GAME_URL + "login-page/");
  // GAME_URL leads elsewhere for now. The page that answers must not pass for a confirmation, or
  // the order would be dropped without being credited.
  g_sdkManager->pay(bag);
  play(3);
  g_config.GAME_URL = url;
  expectOneBag();

  // The last run ended before its report was answered, so the order is still stored.
  std::string order = "order=7&account=mid&product=zaro_gem_60\n";
  // The same order is stored twice, and expectOneBag() below still allows for one bag: orders are
  // told apart by their number.
  engine_->store().setString("STORE_ORDERS", order + order);
  g_sdkManager->logout();
  play(1);
  start("mid");
  expectOneBag();
  // A credited order has to leave the store, or the next start would report it again.
  EXPECT_EQ(engine_->store().getString("STORE_ORDERS"), "");
}

TEST_F(LinkTest, LongInTheBackground) {
  enter();
  engine_->platform().os = Os::Android;
  step("background 400");
  play(3);
  EXPECT_TRUE(g_socketManager->isConnected());
  // Nothing asked before or during the pause may be left hanging once the link is back.
  EXPECT_EQ(g_socketManager->openRequests(), 0);
}

}  // namespace
}  // namespace zaro
