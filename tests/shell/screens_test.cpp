// How screens lie on each other: the stack, pop-ups, scenes and fights, with screens and scenes of the test's own.
#include "base/log.h"
#include "engine/find.h"
#include "engine/touch.h"
#include "model/fight_data.h"
#include "model/fight_end.h"
#include "services/kinds.h"
#include "services/layer_manager.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/fingers.h"
#include "support/game_test.h"
#include "widgets/dialog.h"
#include "widgets/mm_alert.h"
#include "widgets/reward_panel.h"
#include "widgets/tips.h"

namespace zaro {
namespace {

// Keeps the number it was opened with, so a test can tell a raised screen from one that was made
// anew.
class Plain : public BaseUI {
 public:
  void ctor(const OpenArgs& data) {
    BaseUI::ctor(data);
    shown = data.getOr<int>();
  }
  int shown = 0;
};

class Ground : public BaseUI {  // stays in view below others
 public:
  void ctor(const OpenArgs& data) {
    BaseUI::ctor(data, {.alwaysOpen = true});
    // One tap may be counted more than once, as the handler runs for each touch phase. Tests
    // therefore compare two readings and don't expect an exact number.
    setTouchHandler([this](TouchPhase, Vec2) {
      ++touches;
      return true;
    });
  }
  int touches = 0;
};

// A window of 400 by 300 that leaves the display around it free, so a tap can be aimed beside it.
class Framed : public BaseUI {
 public:
  void ctor(const OpenArgs& data) { BaseUI::ctor(data, {.background = "", .backgroundSize = {400, 300}}); }
};

class Inner : public BaseUI {  // shows something in itself, from which the arrow leads back first
 public:
  void ctor(const OpenArgs& data) { BaseUI::ctor(data, {.backButton = true}); }

 private:
  void onBackHandler() override {
    // The first call only sets the flag, which stands for leaving the inner view; the second finds
    // it set and closes the screen.
    if (std::exchange(isOuter_, true)) BaseUI::onBackHandler();
  }
  bool isOuter_ = false;
};

class City : public BasicScene {};
class Battle : public BasicScene {
 public:
  bool showsMainScreen() const override { return false; }

 protected:
  void init(const OpenArgs& data) override {
    // Entry 13 stands for a battle that can't be built. It throws before FIGHT_ENTER is sent, so
    // such a fight never counts as begun.
    if ((*data.get<FightInput>())->levelEntry == 13) throw std::runtime_error("no such battle");
    qx_eventManager->dispatchEvent(FIGHT_ENTER);
  }
};

class ScreensTest : public GameTest, public EventTarget {
 protected:
  ScreensTest() {
    login("mid");
    for (auto* name : {"A", "B", "C"}) g_features->screen<Plain>(name);
    g_features->screen<Ground>("Ground");
    g_features->screen<Framed>("Framed");
    g_features->screen<Inner>("Inner");
    g_features->popup<Plain>("Pop");
    // StandIn is needed because these scene names are already taken by the game; a second plain
    // registration would log an error.
    g_features->scene<City>(SCENE_MAIN, FeatureRegistry::StandIn);
    g_features->scene<Battle>(SCENE_BATTLE, FeatureRegistry::StandIn);
    g_systemEventManager->openScene(SCENE_MAIN);
    // Added after the scene has been opened, so told_ holds only what the test itself causes.
    qx_eventManager->addEventListener<bool>(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, this,
                                            [this](const bool& empty) { told_ += empty ? "closed " : "opened "; });
  }
  void open(const char* name, int data = 0) { g_systemEventManager->openUI(name, data); }
  // The names from the bottom up; what is visible, in capitals.
  std::string stack() const {
    std::string text;
    for (auto& screen : g_RPGGame->uiAry())
      text += screen->isVisible() ? screen->modelName[0] : char(std::tolower(screen->modelName[0]));
    return text;
  }
  std::string told_;
};

TEST_F(ScreensTest, TheBackKeyClosesWhatIsInFront) {
  int cancelled = 0;
  open("A");
  open("B");
  make<MMDialog>(Size{400, 300}, "", DialogStyle{false, false})->show(*g_RPGGame->getFirstUI());
  MMAlert::show("要走吗", {.isCancel = true, .cancel = [&] { ++cancelled; }, .target = nullptr});
  step("back");
  EXPECT_EQ(cancelled, 1);
  EXPECT_EQ(MMAlert::current(), nullptr);
  // Without the cross, the back key gave the "cancel" answer. With showClose it closes the box
  // without any answer, so cancelled stays 1.
  MMAlert::show("一次还是十次",
                {.isCancel = true, .cancel = [&] { ++cancelled; }, .showClose = true, .target = nullptr});
  step("back");  // as the cross
  EXPECT_EQ(cancelled, 1);
  EXPECT_EQ(MMAlert::current(), nullptr);
  step("back");  // the dialog
  EXPECT_EQ(stack(), "aB");
  open("Pop");
  step("back");
  EXPECT_EQ(g_RPGGame->popui(), nullptr);
  step("back");
  EXPECT_EQ(stack(), "A");
  step("back");
  step("back");  // nothing is left to close
  EXPECT_EQ(stack(), "");
}

TEST_F(ScreensTest, TheBackKeyClosesRewardsAndTipsBeforeTheScreenThatCameLater) {
  showRewards({{COST_COIN_TYPE, 0, 5}});
  open("A");
  g_tipsManager->showTextTip("金币", 100, 100);
  step("back");
  EXPECT_EQ(g_tipsManager->tip(), nullptr);
  EXPECT_TRUE(isShown("reward_btn_ok"));
  step("back");
  EXPECT_FALSE(isShown("reward_btn_ok"));
  EXPECT_EQ(stack(), "A");
  step("back");
  EXPECT_EQ(stack(), "");
}

TEST_F(ScreensTest, QuickTapsOnTheArrowTakeEachStepBack) {
  open("Inner");
  play(1);
  // play stands in the loop's step, so 0.2 s pass after each tap. The first tap leaves the inner
  // view and the second closes the screen; an arrow that ignored quick repeats would leave it
  // open.
  for (int i = 0; i < 2; ++i, play(0.2f)) step("tap baseUIBackBtn");
  EXPECT_EQ(stack(), "");
}

TEST_F(ScreensTest, BesideAWindowNothingBelowIsTouched) {
  open("Ground");
  auto& ground = static_cast<Ground&>(*g_RPGGame->getFirstUI());
  // Proves that Ground gets touches at this very point, which the window opened next doesn't
  // cover. Otherwise an unchanged count at the end would say nothing.
  step("tap 300 100");
  int before = ground.touches;
  EXPECT_GT(before, 0);
  open("Framed");
  EXPECT_EQ(stack(), "GF");
  step("tap 300 100");
  EXPECT_EQ(ground.touches, before);
}

TEST_F(ScreensTest, AWindowShrinksInFrontOfTheCitysButtons) {
  open("Framed");
  // The Ref keeps the window alive after it has been closed, so its place and state can still be
  // checked while it shrinks.
  Ref<BaseUI> window = g_RPGGame->getFirstUI();
  window->showScale = true;
  g_systemEventManager->closeUI();
  EXPECT_TRUE(isInFront(*window, *g_LayerManager->mainUILayer));
  play(0.1f);
  // After 0.1 s the window is still shrinking and must catch the touch at its centre, or a tap
  // would press a button hidden behind it. Half a second later it is off the display.
  EXPECT_EQ(engine_->touches().nodeAt(window->worldRect().center()), window.get()) << "what lies below can't be seen";
  play(0.5f);
  EXPECT_FALSE(window->isRunning());
}

TEST_F(ScreensTest, WhileTheServerAnswersAFingerThatWasDownBeforeOpensNothing) {
  play(2);
  // Both fingers are down before the first screen has come. Letting go of the second must not open
  // another, so exactly one lies on the stack.
  tapTogether(*engine_, "mainBtnYouJian", "mainBtnShangDian");
  play(2);
  EXPECT_EQ(g_RPGGame->uiAry().size(), 1u);
}

TEST_F(ScreensTest, OnlyTheTopScreenShowsAndAnOpenOneIsRaised) {
  open("A", 1);
  open("B");
  open("C");
  EXPECT_EQ(stack(), "abC");
  Ref<BaseUI> a = g_RPGGame->uiAry().front();
  open("A", 2);
  EXPECT_EQ(stack(), "bcA");
  EXPECT_EQ(g_RPGGame->getFirstUI(), a.get()) << "the same screen, with the data it was made with";
  EXPECT_EQ(static_cast<Plain&>(*a).shown, 1);
  // The stack is now B, C, A, so index 1 is C, the screen just below the raised one.
  EXPECT_GT(a->zOrder(), g_RPGGame->uiAry()[1]->zOrder());
  g_systemEventManager->closeUI(g_RPGGame->uiAry().front().get());  // a covered one goes unseen
  EXPECT_EQ(stack(), "cA");
  g_systemEventManager->closeUI();
  EXPECT_EQ(stack(), "C");
  g_systemEventManager->closeUI();
  g_systemEventManager->closeUI();
  // Only the change between an empty and a filled stack says "closed": raising A, closing the
  // covered B and closing A above C tell nothing, nor does the last call, which finds no screen.
  EXPECT_EQ(told_, "opened opened opened closed ");
}

TEST_F(ScreensTest, APopupLiesBesideTheStackAndClosesFirst) {
  open("A");
  open("Pop");
  EXPECT_EQ(stack(), "A");
  ASSERT_TRUE(g_RPGGame->popui());
  // Although A is named, the pop-up in front of it goes first, and A needs another call.
  g_systemEventManager->closeUI(g_RPGGame->getFirstUI());
  EXPECT_FALSE(g_RPGGame->popui());
  EXPECT_EQ(stack(), "A");
}

TEST_F(ScreensTest, AFightClosesTheScreensAndLeadsBackToItsFeature) {
  int back = 0;
  auto comeBack = [&](const FightEnd& end) {
    back = end.star;
    open("B");
  };
  g_features->afterFight(FightType::ARENA, comeBack, FeatureRegistry::StandIn);
  open("A");
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::ARENA;  // needs no word of the server
  g_functionType->openFight(fight);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_BATTLE);
  EXPECT_EQ(stack(), "");
  EXPECT_TRUE(g_RPGGame->isInFight());
  // The scene changes back to the city and comeBack gets the result. The B that it opens must
  // still be there afterwards, so the change of scene must not close it.
  qx_eventManager->dispatchEvent(FIGHT_END, {.fight = fight, .win = true, .star = 3});
  EXPECT_FALSE(g_RPGGame->isInFight());
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
  EXPECT_EQ(back, 3);
  EXPECT_EQ(stack(), "B");
}

TEST_F(ScreensTest, ABattleThatCannotBeShownLeavesThePlayerInTheCity) {
  // Announces that an error will be logged, which is part of the behaviour tested here.
  errorsExpected_ = true;
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::ARENA;
  fight->levelEntry = 13;
  g_functionType->openFight(fight);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
}

TEST_F(ScreensTest, ANameBelongsToOneRoomUnlessAnotherStandsIn) {
  errorsExpected_ = true;
  // The fixture has registered "A" already. With StandIn the new one replaces it silently; without
  // it the same call logs one error.
  g_features->screen<Plain>("A", FeatureRegistry::StandIn);
  EXPECT_EQ(loggedErrors(), 0);
  g_features->screen<Plain>("A");
  EXPECT_EQ(loggedErrors(), 1);
}

TEST_F(ScreensTest, NothingOpensAfterTheLogout) {
  open("A");
  g_systemEventManager->endGame();
  // The game object is gone by now, but g_systemEventManager can still be called, for instance by
  // a late answer; the call must pass without effect.
  open("B");
  EXPECT_EQ(g_RPGGame, nullptr);
  EXPECT_EQ(g_systemEventManager->getFirstUI(), nullptr);
}

}  // namespace
}  // namespace zaro
