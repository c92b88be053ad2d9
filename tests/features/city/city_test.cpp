/*
 * Checks the city and what stands in it: festival gifts, activity buttons, merchants, figures, the
 * energy button and the task button. A test logs in and then changes the world around the city,
 * through the server, through a message handed straight to the listener or by setting client data,
 * and looks at what the screen shows. Where something is decided while the city is built, the test
 * switches to another scene and back to have it built anew.
 */
#include "base/chat_markup.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/touch.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "proto/chat.pb.h"
#include "proto/player.pb.h"
#include "services/config.h"
#include "services/kinds.h"
#include "services/layer_manager.h"
#include "shell/merchants.h"
#include "shell/open/main_scene_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "tables/row_kinds.h"
#include "widgets/main_scene_role_box.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

using CityTest = GameTest;

TEST_F(CityTest, AScreenTakesTheWindowAndTheCityComesBack) {
  login("mid");
  EXPECT_TRUE(isShown("player_head"));
  step("tap mainBtnYouJian");
  step("wait 欢迎来到英雄大陆");
  EXPECT_FALSE(isShown("player_head"));
  // The city is only hidden behind the screen, and has to be visible again once that is closed.
  EXPECT_FALSE(g_RPGGame->scene()->isVisible());
  step("tap baseUIBackBtn");
  play(0.5f);
  EXPECT_TRUE(isShown("player_head"));
  EXPECT_TRUE(g_RPGGame->scene()->isVisible());
}

TEST_F(CityTest, GiftsGoWithTheirFestival) {
  server_->web().announceFestival("3");
  login("mid");
  // The festival ends while the city still shows its gifts. The tap on one of them finds out, and
  // both have to go.
  server_->web().announceFestival("0");
  step("tap daily_gift");
  step("gone daily_gift");
  step("gone greeting_gift");
}

TEST_F(CityTest, AGiftIsGivenOnceHoweverOftenItIsTapped) {
  server_->web().announceFestival("1");  // it is Christmas
  login("mid");
  int64_t gold = g_roleData->player.gold;
  step("tap daily_gift");
  step("tap daily_gift");
  play(2);
  // Two quick taps, but the gift of 20000 is added once.
  EXPECT_EQ(g_roleData->player.gold, gold + 20000);
  step("tap 确定");
  play(1);
  step("tap daily_gift");
  step("wait 今日礼物已领取");
  EXPECT_EQ(g_roleData->player.gold, gold + 20000);
  // The other gift is given, but the answer gets lost: it isn't offered again.
  step("server delay 12");
  step("tap greeting_gift");
  play(1);
  // The link breaks while the answer is still held back; the delay is lifted before the restart so
  // that the client can connect again quickly.
  step("server stop");
  step("server delay 0");
  step("server start");
  play(20);
  EXPECT_FALSE(isShown("greeting_gift"));
}

TEST_F(CityTest, EachFestivalGreetsOnce) {
  server_->web().announceFestival("1");
  login("mid");
  int64_t diamonds = g_roleData->player.diamond;
  step("tap greeting_gift");
  step("tap 确定");
  server_->web().announceFestival("3");
  step("clock 05:02");
  play(40);
  // Leaving and coming back builds the city anew, now with the second festival's greeting.
  g_systemEventManager->openScene(SCENE_TEST);
  g_systemEventManager->openScene(SCENE_MAIN);
  play(2);
  step("tap greeting_gift");
  step("tap 确定");
  // The sum of both greetings: the first one taken must not use up the second.
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 200);
}

TEST_F(CityTest, AnActivityIsOverWhenTheServerSaysSo) {
  login("mid");
  play(1);
  std::string button = "activityBtn/actBtn_10360";
  EXPECT_TRUE(isShown(button));
  qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);  // the record comes anew
  play(2);
  // Only the entry is filled in. All other fields keep their defaults, which here says that the
  // activity is over.
  proto::ActivityButtonsNtf news;
  news.add_activitys()->set_entry(10360);
  g_socketListener->onNetMessage("5_2046", news, 0);
  play(1);
  EXPECT_FALSE(isShown(button));
}

TEST_F(CityTest, AMerchantWhoseComingNobodyHeardOfIsFound) {
  login("mid");
  // As if the news of his coming had been lost. The doubt about the record makes the client fetch
  // it again and find him.
  g_merchants->legends.visit = Merchant::Visit::Away;
  qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
  play(2);
  EXPECT_EQ(g_merchants->legends.visit, Merchant::Visit::Here);
}

TEST_F(CityTest, AMerchantWhomNobodyMetLeavesWithoutAWord) {
  login("mid");
  // He is sent away while the city is closed, so nobody has seen him; back in the city he must not
  // say his words.
  g_systemEventManager->openScene(SCENE_TEST);
  g_merchants->legends.visit = Merchant::Visit::Waits;
  g_merchants->sendAway(g_merchants->legends);
  g_systemEventManager->openScene(SCENE_MAIN);
  play(5);
  EXPECT_FALSE(isShown("这次我只收传奇之魂"));
  EXPECT_EQ(g_merchants->legends.visit, Merchant::Visit::Away);
}

TEST_F(CityTest, AnnouncementsRunBesideWhatTheMerchantSays) {
  login("mid");
  step("wait 这次我只收传奇之魂");
  // The text's parent is the whole bubble, and its area is what the strip of announcements must
  // not cover.
  Node* bubble = findShown("这次我只收传奇之魂").at(0)->parent();
  play(1);
  Node* strip = findShown("HappyLandingLayer").at(0)->children().at(0).get();
  EXPECT_FALSE(strip->worldRect().overlaps(bubble->worldRect()));
}

TEST_F(CityTest, ALongTouchOfTheEnergyExplainsAndAShortOneSells) {
  login("mid");
  play(1);
  const char* full = "体力已满";
  Vec2 energy = findShown("ADD_BTN_CLICK").front()->worldRect().center();
  // The finger goes down and up by hand, because time has to pass between the two for a long
  // touch.
  engine_->touches().handle(1, TouchPhase::Began, energy);
  play(1);
  EXPECT_TRUE(isShown(full)) << "full, as the record says, from the first moment on";
  engine_->touches().handle(1, TouchPhase::Ended, energy);
  play(1);
  // Letting go takes the explanation away and must not count as a tap, which would open the
  // purchase.
  EXPECT_FALSE(isShown(full));
  EXPECT_FALSE(isShown("购买体力"));
  step("tap ADD_BTN_CLICK");
  step("wait 购买体力");
}

TEST_F(CityTest, APackageUnderReviewSellsNothing) {
  login("mid");
  g_config.IS_APP_PACK = true;
  // The flag is set before the city is built again, so that it already holds when the merchant
  // would appear.
  g_systemEventManager->openScene(SCENE_TEST);
  g_systemEventManager->openScene(SCENE_MAIN);
  play(1);
  EXPECT_FALSE(isShown("这次我只收传奇之魂"));
  step("tap ADD_BTN_CLICK#3");
  play(1);
  EXPECT_FALSE(isShown("点金"));
  // Switched back without building the city again: the same button sells at once, so it reads the
  // flag when tapped. This also keeps the global from reaching other tests.
  g_config.IS_APP_PACK = false;
  step("tap ADD_BTN_CLICK#3");
  step("wait 点金");
}

TEST_F(CityTest, WhatOthersSayIsReadInTheCity) {
  login("mid");
  proto::ChatLine line;
  line.set_speaker("<image/>");  // a name that looks like markup is shown as it is
  line.set_words(chatMarkup("有人组队吗"));
  g_socketListener->onNetMessage("11_2458", line, 0);
  step("wait 有人组队吗");
  step("wait <image/>");
}

TEST_F(CityTest, TheFiguresComeThoughNoScreenFollowsTheFight) {
  login("mid");
  // Splitting gives one piece more than there are figures. That doesn't matter, as the numbers are
  // only compared with each other.
  auto figures = [] { return split(describeTree(), "MainSceneRoleBox").size(); };
  size_t usual = figures();
  g_RPGGame->switchScene(SCENE_MAIN, MainSceneOpen{.noRole = true}, true);
  // The open question holds the figures back, however long it stands; they come after it has been
  // answered.
  MMAlert::show("还要再试吗", {.isCancel = true, .target = nullptr});
  play(5);
  EXPECT_LT(figures(), usual);
  step("tap btn_cancel");
  play(3);
  EXPECT_EQ(figures(), usual);
}

TEST_F(CityTest, AFigureStandsStillAgainAfterWhatATapMadeItDo) {
  login("mid");
  auto figure = make<MainSceneRoleBox>(FigureKind::Hero, "100000");
  g_LayerManager->uiLayer->addChild(figure, nullptr);
  play(1);
  for (const char* action : {ActionType::MOVE, ActionType::ATTACK, ActionType::FIDLE}) {
    figure->playUserAction(action);
    EXPECT_EQ(figure->body().movement(), action);
    play(6);
    EXPECT_EQ(figure->body().movement(), ActionType::IDLE) << action;
  }
  // Unlike the single actions above, this walk is meant to last and must still run after the same
  // six seconds.
  figure->playMove(true);
  play(6);
  EXPECT_EQ(figure->body().movement(), ActionType::MOVE);
}

TEST_F(CityTest, TheTaskButtonFollowsTheLevelAndTheHour) {
  login("mid");
  constexpr int kFights = 10030;
  auto task = [](int entry, bool done) {
    proto::TaskRecord record;
    record.set_entry(entry);
    record.set_done(done);
    return ClientEvent(record);
  };
  ClientEvent meal = task(kNoonMeal, false);
  // Replaces the whole event list and the level at each call, so no case depends on the one
  // before.
  auto waits = [](const ClientEvent& event, int level) {
    g_roleData->events = {event};
    g_roleData->player.level = level;
    return g_roleData->isHasTaskOK();
  };
  EXPECT_FALSE(waits(task(kFights, true), 5));  // daily tasks aren't open yet
  EXPECT_TRUE(waits(task(kFights, true), 6));
  EXPECT_FALSE(waits(task(kFights, false), 6));
  step("clock 11:00");
  // The meal isn't done in either check; only the clock changes, from 11:00 to 12:05, and that
  // alone makes the button call.
  EXPECT_FALSE(waits(meal, 45));
  step("clock 12:05");
  EXPECT_TRUE(waits(meal, 45));
}

}  // namespace
}  // namespace zaro
