/*
 * Tests the gold and hero trials, the days on which they open and pay double, and the widgets that
 * their screens use. The trials are played through taps, with fights in between, and checked by
 * what the player's balance gains. Stages and bonuses depend on the trial day, so a test either
 * works out the expected entry from the current day or sets the clock itself. The ring and the
 * pages are made by the test and put on the drag layer, where real touches reach them, and are
 * removed at the end.
 */
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/touch.h"
#include "features/trials/fade_pages.h"
#include "features/trials/gold_try.h"
#include "features/trials/hero_try.h"
#include "model/role_data.h"
#include "proto/angeltrial.pb.h"
#include "server/game_server.h"
#include "server/guilds.h"
#include "services/layer_manager.h"
#include "services/server_time.h"
#include "shell/base_ui.h"
#include "shell/function_type.h"
#include "shell/open/trial_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "support/fight_test.h"
#include "widgets/mode_carousel.h"

namespace zaro {
namespace {

using TrialsTest = FightTest;

TEST_F(TrialsTest, AMercenaryWhomHisOwnerCallsBackLeavesTheLineUp) {
  login("mid");
  g_functionType->openUIById(FunctionType::HERO_TRY);
  for (auto* tap :
       {"今日开放", "初试", "btn_challenge", "btn_one", "Rect_Coin_1", "Line_Add_Soldier", "rent_hero_0", "btn_hire"}) {
    play(2);
    step("tap " + std::string(tap));
  }
  play(1);
  step("gone Line_Add_Soldier");
  // The client isn't told of this. It still has the mercenary in its line-up and learns the truth
  // from the refusal of the next fight. Calling back for all players saves finding out who the
  // owner is.
  server_->perform([&] {
    for (int64_t id : server_->players().all()) server::recallMercenaries(*server_, *server_->players().find(id));
  });
  step("tap btn_fight");
  step("wait 佣兵已不在营地");
  step("wait Line_Add_Soldier");
  play(2);
  step("tap btn_fight");
  step("tap 确定");  // four are enough
  play(3);
  EXPECT_TRUE(g_RPGGame->isInFight());
}

TEST_F(TrialsTest, TheGoldTrialPaysForDamageAndThenRests) {
  login("mid");
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::COIN_TRAIN_TYPE_1));
  step("wait 5/5");
  // The balance is taken twice, since the fight pays by damage at once while the award for
  // reaching a damage is claimed separately.
  int64_t gold = g_roleData->player.gold;
  fight("btn_challenge");
  EXPECT_GT(g_roleData->player.gold, gold);
  // Without this much damage btn_claim_0 wouldn't pay, and the failure would seem to come from the
  // claim.
  ASSERT_GT(g_roleData->goldTryAward.damage, 20000);
  step("tap btn_challenge");  // refused for five minutes
  step("wait 冷却中，请稍后再来");
  step("tap btn_award");
  step("wait btn_claim_0");
  gold = g_roleData->player.gold;
  step("tap btn_claim_0");
  step("wait 确定");
  EXPECT_EQ(g_roleData->player.gold, gold + 5000);
  EXPECT_FALSE(isShown("btn_claim_0"));
  play(1);
  step("tap 确定");
  step("tap baseUICloseBtn");
  // The five minutes of rest pass here. One try of five is used, and the lost time doesn't bring
  // it back.
  play(300);
  step("wait 4/5");
}

TEST_F(TrialsTest, StarsAndTitlesRaiseTheGoldOfATrial) {
  login("max");
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::COIN_TRAIN_TYPE_1));
  step("wait 5/5");
  double gold = double(g_roleData->player.gold), title = g_roleData->getNiubilityCoinAddRate();
  // A title that adds nothing would let the sum below hold even if titles were ignored.
  ASSERT_GT(title, 0);
  fight("btn_challenge");
  constexpr double kMost = 70700, kStars = 0.45;  // of a trial at level 80, and by thirty stars
  // The bonuses are added up, not multiplied. With a title of 0.1 the player gets 70700 * 1.55 =
  // 109585, where 1.45 * 1.1 would make 1.595. The fight must do enough damage for the full
  // amount.
  EXPECT_NEAR((double(g_roleData->player.gold) - gold) / kMost, 1 + kStars + title, 1e-4);
}

TEST_F(TrialsTest, AHeroTrialIsOpenOnItsDaysAndPaysByStars) {
  login("mid");
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::HERO_TRY));
  step("wait btn_vocation_3");
  // Days 1 and 4 belong to vocation 1, days 2 and 5 to vocation 2, days 3 and 6 to vocation 3.
  // Sunday is day 0 and would give 0, so 3 is taken.
  int vocation = trialDay() % 3 ? trialDay() % 3 : 3;  // on Sundays all of them
  step("tap btn_vocation_" + std::to_string(vocation));
  play(1);
  // The entry holds day, vocation and stage: day 4 with vocation 1 gives 5001, day 6 with vocation
  // 3 gives 7201.
  int trial = (trialDay() + 1) * 1000 + (vocation - 1) * 100 + 1;  // an easy one: all three stars on every day
  step("tap btn_trial_" + std::to_string(trial));
  int64_t diamonds = g_roleData->player.diamond;
  fight("btn_challenge");
  EXPECT_EQ(g_roleData->player.diamond, diamonds + (inPeriod(g_roleData->record().hero_double_switch()) ? 20 : 10));
  EXPECT_EQ(heroTries(vocation).left, heroTries(vocation).total - 1);
  step("tap btn_challenge");
  step("wait 冷却中，请稍后再来");
  play(1);
  g_timeManager->setTime(g_timeManager->getTime() + 86400);  // the next day has other stages
  step("tap btn_challenge");
  step("wait 新的一天到了，试炼已更新");
  step("wait btn_vocation_1");
}

TEST_F(TrialsTest, WhoReadsRewardsWhenTheDayEndsGoesOnReading) {
  login("mid");
  int vocation = trialDay() % 3 ? trialDay() % 3 : 3;
  // The screens are stacked as a player would open them: the choice of trials, one trial, and then
  // its rewards.
  g_systemEventManager->openUI(UI_HERO_TRAIN);
  g_systemEventManager->openUI(UI_HERO_TRAIN_DETAIL,
                               HeroTryOpen{.trial = (trialDay() + 1) * 1000 + (vocation - 1) * 100 + 1});
  play(1);
  step("tap btn_all_rewards");
  play(1);
  step("clock 05:01");
  EXPECT_EQ(g_systemEventManager->getFirstUI()->modelName, UI_HERO_TRAIN_AWARD);
  // The trial between the two belongs to yesterday and is gone, so back leads straight to the
  // choice of trials.
  step("back");
  play(1);
  EXPECT_EQ(g_systemEventManager->getFirstUI()->modelName, UI_HERO_TRAIN);
}

TEST_F(TrialsTest, ATrialDayBeginsAtFive) {
  login("mid");
  constexpr int64_t monday = 1704067200;  // midnight in the server's zone
  // One second before five it is still Sunday, day 0, with Sunday's stage; at five Monday begins
  // as day 1.
  g_timeManager->setTime(monday + 5 * 3600 - 1, 0);
  EXPECT_EQ(trialDay(), 0);
  EXPECT_EQ(goldTryStage(), 1000090);
  g_timeManager->setTime(monday + 5 * 3600, 0);
  EXPECT_EQ(trialDay(), 1);
  EXPECT_EQ(goldTryStage(), 1000000);
}

TEST_F(TrialsTest, RewardsAreDoubledOnTheirDays) {
  // Gives one digit for each of common, elite, angel and hero, in this order: 2 when its period is
  // running, else 1.
  auto doubled = [] {
    auto& record = g_roleData->record();
    std::string all;
    for (auto* period : {&record.common_double_switch(), &record.elite_double_switch(), &record.angel_double_switch(),
                         &record.hero_double_switch()})
      all += inPeriod(*period) ? '2' : '1';
    return all;
  };
  constexpr const char* week[] = {"1121", "1111", "1111", "1111", "1111", "2112", "1211"};  // from Sunday on
  for (int i = 0; i < 7; ++i) {
    login("mid");
    // The table is read by the current day, so the test may start on any weekday; seven steps of a
    // day cover them all.
    EXPECT_EQ(doubled(), week[trialDay()]);
    engine_->clock().advance(86400);
  }
}

TEST_F(TrialsTest, TheHelpTellsWhatTheOwnRankEarns) {
  // Set before the login, and high enough to make the player first.
  server_->perform([&] { server_->players().findByName("mid")->state<proto::AngelTrialState>().set_points(1000000); });
  login("mid");
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::TRY_PROTISE_TYPE));
  play(1);
  step("tap HELP_BTN_CLICK");
  step("wait 你当前第1名，可获得：");
  play(1);
  EXPECT_TRUE(isShown("第3名"));
  EXPECT_FALSE(isShown("第10名"));  // ranks that share a reward aren't listed
  step("wait ……");
}

TEST_F(TrialsTest, TheRingTurnsByArrowsDragsAndFlicks) {
  login("mid");
  auto modes = [](std::initializer_list<int> entries) {
    std::vector<GameMode> list;
    for (int entry : entries) list.push_back({.function = entry, .entry = entry, .name = std::to_string(entry)});
    return list;
  };
  auto ring = make<TryTypeSelectBasePanel>(modes({0, 1, 2, 3}), CarouselStyle{});
  g_LayerManager->dragLayer->addChild(ring, nullptr);
  auto front = [&] { return ring->current()->function; };
  struct Case {
    const char* steps;
    int front;
  };
  // Each move starts from the card the last one left. The third goes from 0 back to 3 and the
  // fourth from 3 on to 0, so the ring has no end on either side.
  for (auto& [move, expected] : {Case{"tap LEFT_BTN_CLICK", 1},
                                 {"tap RIGHT_BTN_CLICK", 0},
                                 {"tap RIGHT_BTN_CLICK", 3},
                                 {"tap LEFT_BTN_CLICK", 0}}) {
    step(move);
    play(1);
    EXPECT_EQ(front(), expected) << move;
  }
  // A slow drag brings the next card once it is past the middle between two; a fast one always just one card.
  auto drag = [&](float distance, float seconds) {
    auto& touches = engine_->touches();
    touches.handle(1, TouchPhase::Began, {640, 200});
    // The finger gets halfway and waits there, so the time given here decides whether the move is
    // slow or a flick.
    touches.handle(1, TouchPhase::Moved, {640 + distance / 2, 200});
    play(seconds);
    touches.handle(1, TouchPhase::Moved, {640 + distance, 200});
    touches.handle(1, TouchPhase::Ended, {640 + distance, 200});
    play(1);
    return front();
  };
  // The middle lies between 300 and 320. The flick of 100 turns although it is far from there, and
  // the one of 600 turns no further than one card.
  EXPECT_EQ(drag(-300, 1), 0);
  EXPECT_EQ(drag(-320, 1), 1);
  EXPECT_EQ(drag(100, 0.05f), 0);
  EXPECT_EQ(drag(-600, 0.1f), 1);
  EXPECT_EQ(drag(0, 0), 1);
  step("drag 640 380 -600 0");  // over the buttons that have faded from the card behind
  play(1);
  EXPECT_EQ(front(), 2);
  ring->removeFromParent();
}

TEST_F(TrialsTest, AFingerThatRestsOnAPageReadsItAndTurnsNothing) {
  login("mid");
  auto pages = make<FadePages>(Size{400, 400});
  std::vector<Ref<Node>> texts;
  for (int i = 0; i < 3; ++i) pages->addPage(texts.emplace_back(make<Node>()));
  pages->setPosition(400, 200);
  g_LayerManager->dragLayer->addChild(pages, nullptr);
  pages->showByIndex(0, false);
  // Held for a second, the touch is reading and page 0 stays. The short tap at the same point then
  // turns to page 1.
  step("press 600 400 1");
  play(1);
  EXPECT_TRUE(texts[0]->isVisible());
  step("tap 600 400");
  play(1);
  EXPECT_TRUE(texts[1]->isVisible());
  pages->removeFromParent();
}

}  // namespace
}  // namespace zaro
