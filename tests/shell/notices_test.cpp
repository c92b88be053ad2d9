// What the game tells the player wherever he is: alerts, announcements, new levels, merchants.
#include <atomic>

#include "engine/director.h"
#include "engine/find.h"
#include "model/fight_data.h"
#include "model/fight_end.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/bag.pb.h"
#include "proto/city.pb.h"
#include "proto/player.pb.h"
#include "proto/shell.pb.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "services/server_time.h"
#include "shell/feature_registry.h"
#include "shell/merchants.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "widgets/alert_manager.h"
#include "widgets/dialog.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/reward_panel.h"

namespace zaro {
namespace {

class NoticesTest : public GameTest, public EventTarget {
 protected:
  NoticesTest() { login("mid"); }
  // As if the server had sent it.
  template <class Message>
  void push(const Message& message) {
    // The message goes straight to the dispatcher under its own id, without the network, and is
    // handled before push returns, so a test can check the effect on the next line.
    g_socketListener->onNetMessage(messageId<Message>(), message, 0);
  }
  void levelUp(int from, int to) {
    proto::LevelUpNtf message;
    message.set_oldlevel(from);
    message.set_newlevel(to);
    push(message);
  }
  static bool tellsLevel() { return g_LayerManager->msgLayer->childByName("MMPlayerUpgradePanel"); }
};

TEST_F(NoticesTest, AnAnswerMayOpenTheNextAlert) {
  // `open` is a balance, one up for each box shown and one down for each closed. It must be 1
  // while one box follows another and 0 at the end, or whatever stands back for boxes would wait
  // forever.
  int open = 0, confirmed = 0;
  qx_eventManager->addEventListener<NoData>(Alert_Box_Show, this, [&](const NoData&) { ++open; });
  qx_eventManager->addEventListener<NoData>(Alert_Box_Close, this, [&](const NoData&) { --open; });
  MMAlert::show("第一");
  // This box replaces the first, and its answer opens the next one while it is itself closing.
  MMAlert::show(
      "代替", {.ok = [&] { MMAlert::show("第二", {.ok = [&] { ++confirmed; }, .isCancel = true, .target = nullptr}); },
               .target = nullptr});
  EXPECT_EQ(open, 1);
  EXPECT_FALSE(isShown("第一"));
  play(0.1f);
  step("tap btn_ok");
  EXPECT_TRUE(isShown("第二"));
  EXPECT_EQ(open, 1);
  EXPECT_FALSE(g_LayerManager->msgLayer->isVisible()) << "the guide stands back while a box is open";
  // A box that follows an answer doesn't take a tap at once, so it has to stand for a moment
  // before the next one.
  play(1);
  step("tap btn_ok");
  EXPECT_EQ(confirmed, 1);
  EXPECT_EQ(open, 0);
  EXPECT_TRUE(g_LayerManager->msgLayer->isVisible());
}

TEST_F(NoticesTest, AQuestionThatALateAnswerBringsIsReadFirst) {
  int answers = 0;
  // Stands for the wait for the server: the first answer shows it, and the dearer offer comes when
  // it has gone. That offer still counts as following a tap, though more than a second has passed.
  auto waiting = MMAloneLayer::create();
  MMAlert::show("买吗", {.ok = [&] { waiting->show(); }, .target = nullptr});
  play(1);
  step("tap btn_ok");
  play(1);
  waiting->dispose();
  MMAlert::show("贵一倍，还买吗", {.ok = [&] { ++answers; }, .target = nullptr});
  play(0.1f);
  step("tap btn_ok");  // too soon to have read it
  EXPECT_EQ(answers, 0);
  // The early tap is dropped, not kept for later: after this second and one more tap there is 1
  // answer, not 2.
  play(1);
  step("tap btn_ok");
  EXPECT_EQ(answers, 1);
}

TEST_F(NoticesTest, WhatWasSaidBeforeCoversNoQuestion) {
  g_alertManager->floatMsg("买好了");
  g_alertManager->popupMsg("还有");
  MMAlert* question = MMAlert::show("再买一次吗");
  frame();
  // The last child of the layer is the one in front. Older messages must lie behind the question,
  // while one that comes after it may lie above.
  EXPECT_EQ(g_LayerManager->alertLayer->children().back().get(), question);
  g_alertManager->floatMsg("买不起");  // of this question
  frame();
  EXPECT_NE(g_LayerManager->alertLayer->children().back().get(), question);
}

TEST_F(NoticesTest, ACoveredQuestionComesBack) {
  int answers = 0;
  auto screen = make<MMNode>(), gone = make<MMNode>();
  // Both nodes must be on the display, since a question belongs to its target and is dropped when
  // that goes.
  for (auto& node : {screen, gone}) engine_->director().topNode().addChild(node);
  MMAlert::show("还等着", {.ok = [&] { ++answers; }, .target = nullptr});
  MMAlert::show("没人等了", {.ok = [&] { answers += 100; }, .target = gone.get()});
  MMAlert::show("同一个", {.ok = [&] { answers += 100; }, .target = screen.get()});
  // The sums tell who has answered: 10 for this question, 1 for the first, 100 for the two that
  // must never be asked. It replaces the one before it because both have the same target, so the
  // result is 10 and then 11.
  MMAlert::show("再问一次", {.ok = [&] { answers += 10; }, .target = screen.get()});
  gone->removeFromParent();
  EXPECT_FALSE(isShown("还等着"));
  play(0.1f);
  step("tap btn_ok");
  EXPECT_EQ(answers, 10);
  play(0.5f);
  EXPECT_TRUE(isShown("还等着")) << "over one whose screen has gone, and one that was asked anew";
  step("tap btn_ok");
  EXPECT_EQ(answers, 11);
  EXPECT_TRUE(g_LayerManager->msgLayer->isVisible());
}

TEST_F(NoticesTest, WhatLiesOnALayerGoesWithItsOwner) {
  auto screen = make<MMNode>();
  Node& display = engine_->director().topNode();
  display.addChild(screen);
  make<MMDialog>(Size{400, 300}, "帮助")->show(*g_LayerManager->dragLayer, screen.get());
  MMAlert::show("买吗", {.ok = [] { ADD_FAILURE() << "nobody waits for it"; }, .target = screen.get()});
  screen->removeFromParent(false);
  display.addChild(screen);  // the owner only moves
  frame();
  EXPECT_TRUE(isShown("帮助") && isShown("买吗"));
  MMAlert* question = MMAlert::current();
  // The button is fetched while its owner is still there. The click then falls between the owner's
  // removal and the next frame, and the question must already have stopped answering, or
  // ADD_FAILURE reports it.
  auto* ok = question->childByName<MMSButton>("btn_ok");
  screen->removeFromParent();
  ok->click();  // in the same frame
  frame();
  EXPECT_FALSE(isShown("帮助") || isShown("买吗"));
  EXPECT_TRUE(g_LayerManager->msgLayer->isVisible());
}

TEST_F(NoticesTest, AnnouncementsRunFromTheirStartToTheirEndInTurns) {
  int64_t now = g_timeManager->getTime();
  proto::AnnouncementsNtf news;
  auto add = [&](int id, int64_t start, int64_t end, const char* text) {
    auto& one = *news.add_announcement();
    one.set_id(id);
    one.set_starttime(start);
    one.set_endtime(end);
    one.set_content(text);
  };
  // The times are relative to the server's clock: this one ended a second ago, the next runs
  // already, and the third begins in 20 s. So after 2 s only the second may be seen.
  add(11, now - 10, now - 1, "过去");
  add(12, now, now + 500, "现在");  // without a period: it must not starve the next one
  add(13, now + 20, now + 500, "稍后");
  push(news);
  play(2);
  EXPECT_TRUE(isShown("现在"));
  EXPECT_FALSE(isShown("过去"));
  EXPECT_FALSE(isShown("稍后"));
  step("wait 稍后 60");
  // A reward interrupts the announcement that is running; it isn't lost but comes back once the
  // reward has been taken.
  showRewards({{COST_COIN_TYPE, 0, 500}});
  play(1);
  EXPECT_FALSE(isShown("稍后")) << "what the player has won is read first";
  step("tap reward_btn_ok");
  play(1);
  EXPECT_TRUE(isShown("稍后"));
  proto::AnnouncementsEndNtf end;
  for (int id : {12, 13}) end.add_announcementids(id);
  push(end);
  // By their end times both would go on for minutes. In 40 s at least one of them would have come
  // round again, had the message not ended them.
  play(40);
  EXPECT_FALSE(isShown("现在"));
  EXPECT_FALSE(isShown("稍后"));

  g_gameManager->isBattleScene = true;
  now = g_timeManager->getTime();
  news.Clear();
  // This one has 500 s left and can wait for the end of the fight; the next ends in 60 s and is
  // shown during it.
  add(14, now, now + 500, "不急");
  add(15, now, now + 60, "即将维护");
  push(news);
  play(2);
  EXPECT_TRUE(isShown("即将维护")) << "after the fight it would be too late";
  EXPECT_FALSE(isShown("不急"));
  g_gameManager->isBattleScene = false;
}

TEST_F(NoticesTest, LevelsWonInAFightAreToldTogetherAfterIt) {
  g_features->scene<BasicScene>(SCENE_BATTLE, FeatureRegistry::StandIn);
  g_systemEventManager->openFight(std::make_shared<FightData>());
  qx_eventManager->dispatchEvent(FIGHT_ENTER);
  // The two messages are joined into one notice from 21 to 24: the lowest old level and the
  // highest new one.
  levelUp(21, 22);
  levelUp(22, 24);
  play(1);
  EXPECT_FALSE(tellsLevel());
  g_systemEventManager->playerUpgrade();  // the result screen asks
  play(1);
  EXPECT_TRUE(isShown("21"));
  EXPECT_TRUE(isShown("24"));
  step("tap btn_ok");
  play(1);
  g_systemEventManager->playerUpgrade();
  play(1);
  EXPECT_FALSE(tellsLevel()) << "told once";

  // No FIGHT_END has come, so this level is held back as well, and the login below finds it
  // untold.
  levelUp(24, 25);
  play(1);
  EXPECT_FALSE(tellsLevel());
  // The first login shows the panel, which is enough to mark the level as told though nobody taps
  // it; the second must show nothing.
  for (bool isUnseen : {true, false}) {
    login("mid");  // the program has been ended on the result screen
    play(1);
    EXPECT_EQ(tellsLevel(), isUnseen);
  }
}

TEST_F(NoticesTest, WhatALostAnswerHasBroughtIsShownOnce) {
  auto openChest = [](RequestOptions options = {}, int item = 50004) {
    proto::UseItemReq request;
    // The handler for the answer is empty, so a reward that appears was shown by the common
    // handling of lost answers and not by this request.
    request.set_item(item);
    request.set_amount(1);
    g_socketManager->request<proto::UseItemRes>(
        request, g_RPGGame, [](auto&) {}, {}, options);
  };
  // With countsOnce the reward isn't shown here, as the caller can repeat the request and get its
  // result; without it, nobody else would tell the player.
  loseAnswer([&] { openChest({.countsOnce = true}); });
  EXPECT_FALSE(isShown("恭喜获得")) << "who asks again will see it";
  loseAnswer([&] { openChest(); });
  for (const char* text : {"恭喜获得", "训练卷轴", "20,000"}) EXPECT_TRUE(isShown(text)) << text;
  play(1);
  step("tap mainBtnYouJian");  // it stands in nobody's way
  step("wait 玩家交流社区");
  EXPECT_FALSE(isShown("恭喜获得"));
  constexpr int kProvisions = 50003;
  loseAnswer([&] { openChest({}, kProvisions); });
  EXPECT_TRUE(isShown("60")) << "energy";
  step("tap 确定");

  qx_eventManager->dispatchEvent(FIGHT_ENTER);
  step("server delay 40");  // a battle waits long before it gives up
  g_gameManager->isBattleScene = true;
  openChest();
  play(41);
  step("server delay 0");
  play(2);
  EXPECT_FALSE(isShown("恭喜获得"));
  // The reward that came during the battle was kept. It appears when the flag is off and FIGHT_END
  // has been sent.
  g_gameManager->isBattleScene = false;
  qx_eventManager->dispatchEvent(FIGHT_END, {.fight = std::make_shared<FightData>()});
  play(1);
  EXPECT_TRUE(isShown("恭喜获得"));
}

TEST_F(NoticesTest, ALevelThatComesMeanwhileIsToldAfterTheLast) {
  levelUp(45, 46);
  play(1);
  // Outside a fight the levels aren't joined once a panel is open: this one waits until the first
  // is closed.
  levelUp(46, 60);
  play(1);
  EXPECT_TRUE(isShown("46"));
  EXPECT_FALSE(isShown("60"));
  step("back");
  play(1);
  EXPECT_TRUE(isShown("60"));
  step("back");
  play(1);
  EXPECT_FALSE(tellsLevel());
}

TEST_F(NoticesTest, ANewLevelTellsAllThatItOpens) {
  levelUp(14, 15);
  play(1);
  for (const char* text : {"公会大厅", "英雄雇佣开放", "爵位"}) EXPECT_TRUE(isShown(text)) << text;
}

TEST_F(NoticesTest, EnergyIsAskedForSeldomThoughNobodyTells) {
  // Atomic because the server calls the handler, not the test's own code.
  std::atomic<int> asked = 0;
  // The answer is left empty, so the energy never rises and the client stays due for a point. It
  // must neither give up nor ask again at every frame: one to three requests in 480 s.
  server_->on<proto::EnergyRecoveryReq, proto::EnergyRecoveryRes>(
      [&](server::Session&, const proto::EnergyRecoveryReq&, proto::EnergyRecoveryRes&) {
        ++asked;
        return 5;
      });
  play(480);  // a point is due after 360 s at the latest, but none comes
  EXPECT_GE(asked, 1);
  EXPECT_LE(asked, 3);
}

TEST_F(NoticesTest, AMerchantStaysForHisTimeAndIsRemembered) {
  proto::MerchantComeNtf come;
  come.mutable_store()->set_store(Merchant::Mystery);
  come.mutable_store()->set_stay_time(600);
  come.mutable_store()->set_lastappear(g_timeManager->getTime());
  come.set_onenergycost(true);
  push(come);
  EXPECT_EQ(g_merchants->mystery.visit, Merchant::Visit::Waits) << "one who comes unasked waits to be met";
  EXPECT_GT(g_merchants->mystery.remaining(), 0);
  login("mid");
  // Bound after the login, so that it refers to the merchants of the new session and not to those
  // of the old one.
  Merchant& merchant = g_merchants->mystery;
  EXPECT_NE(merchant.visit, Merchant::Visit::Away);
  push(come);
  // One second more than the stay time: the client doesn't send him away by its own clock but
  // waits for MerchantGoNtf.
  play(601);
  EXPECT_GT(merchant.remaining(), 600) << "the server knows how long he stays";
  proto::MerchantGoNtf go;
  go.set_store(Merchant::Mystery);
  push(go);
  EXPECT_EQ(merchant.visit, Merchant::Visit::Away) << "nobody met him, so he leaves at once";

  // Without a stay time his visit begins only when the server has been told that the player is
  // back. As the server is down, a minute passes without an answer, and he must not be taken for
  // one whose time is over.
  come.mutable_store()->set_stay_time(0);  // he came at night
  come.set_onenergycost(false);
  push(come);
  step("server stop");
  g_merchants->playerIsBack();
  play(60);
  EXPECT_EQ(merchant.visit, Merchant::Visit::Here) << "his time begins when the link is back";
}

}  // namespace
}  // namespace zaro
