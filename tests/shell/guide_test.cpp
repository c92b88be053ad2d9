/*
 * Drives the guide through the display as a player would: a step gets a target node, the target or
 * the hand is tapped, and isAt, the texts shown and the recorded clicks tell where the guide
 * stands. Many tests put up targets of their own at chosen steps; others follow whole lessons on
 * the test server while the link breaks, the login is repeated or screens close. The guide resumes
 * from guide_id in the player's record, so that must be set before resume is called. The last
 * tests play dialogues, which end by time, by a tap or by the next dialogue.
 */
#include "shell/guide/guide.h"

#include <set>

#include "base/text.h"
#include "engine/find.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/login.pb.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/layer_manager.h"
#include "shell/guide/story_manager.h"
#include "shell/main_screen_events.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

class GuideTest : public GameTest, public EventTarget {
 protected:
  // A button somewhere on the display that a step points at.
  Ref<MMNode> addTarget(int step, Vec2 at) {
    auto node = make<MMNode>();
    node->setPosition(at);
    // The rect is centred on the node, so a tap at the position given to addTarget hits it, with
    // 50 to spare on each side.
    node->setTouchRect({-50, -50, 100, 100});
    node->setTouchHandler([](TouchPhase, Vec2) { return true; });
    g_LayerManager->uiLayer->addChild(node, nullptr);
    g_guide->setCheckPoint(step, node.get(), "test", [this, step] {
      clicked_.push_back(step);
      // The exchange clears opens_ before addTarget runs, so the next target is made once and its
      // own click opens nothing more.
      if (opens_) addTarget(std::exchange(opens_, 0), {800, 300});
    });
    return node;
  }
  void resumeAfter(int step) {
    g_roleData->player.guide_id = step;
    // The number of heroes is fixed because a step can be judged done by the record; the test of
    // step 10061 later adds a third one to show that something has come.
    g_roleData->heroes.resize(2);
    g_guide->resume();
    play(1);
  }
  // Taps the first name that is shown and stops there, so the order of the list is the priority,
  // and one call makes at most one tap.
  bool tapAnyOf(std::initializer_list<const char*> names) {
    for (const char* name : names) {
      if (isShown(name)) {
        step(format("tap %s", name));
        return true;
      }
    }
    return false;
  }

  std::vector<int> clicked_;
  int opens_ = 0;
};

// The login is kept out of GuideTest because the tests with mishaps derive from that class
// directly and use accounts of their own.
class GuidedTest : public GuideTest {
 protected:
  GuidedTest() { login("mid"); }
};

TEST_F(GuidedTest, OnlyATapOnTheTargetGoesOnToTheNextStep) {
  addTarget(10050, {500, 400});
  resumeAfter(10041);
  EXPECT_TRUE(isShown("酒馆里藏着不少英雄"));
  step("tap 100 100");
  EXPECT_TRUE(clicked_.empty());
  opens_ = 10060;  // the tap opens a screen with the next target
  step("tap 500 400");
  EXPECT_EQ(clicked_, std::vector{10050});
  play(1);
  EXPECT_TRUE(isShown("欢迎光临"));
  MMAlert::show("等一下");
  play(0.5f);
  step("tap btn_ok");  // a box over the guide is answered first
  EXPECT_TRUE(isShown("欢迎光临"));
  g_guide->reset();
  play(1);
  EXPECT_FALSE(isShown("欢迎光临"));
}

TEST_F(GuidedTest, AStepWaitsForTheScreenThatHasItsTarget) {
  resumeAfter(10041);
  g_guide->start(10060);
  play(1);
  EXPECT_FALSE(isShown("欢迎光临"));
  auto target = addTarget(10060, {500, 400});
  g_guide->check(10060);
  play(1);
  EXPECT_TRUE(isShown("欢迎光临"));
  // The guide ignores a check for a step that doesn't belong to its present way, so the text of
  // 10060 must stay.
  g_guide->check(10072);  // another way than the player is on
  play(1);
  EXPECT_TRUE(isShown("欢迎光临"));
  // Its screen goes: the hand returns to the last step in view.
  target->removeFromParent();
  play(5);
  EXPECT_TRUE(g_guide->isAt(10050));
}

// A step that asks the server is done when the record shows it, and only then does the next one come.
TEST_F(GuidedTest, ATapThatCameToNothingIsAskedForAgain) {
  addTarget(10061, {500, 400});
  resumeAfter(10060);
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(g_guide->isAt(10061));
    step("tap 500 400");
    play(1);
  }
  addTarget(10070, {800, 300});
  EXPECT_TRUE(g_guide->isAt(10061));
  // The third hero stands for what the server's answer would bring. Without it, neither two taps
  // nor the waiting target of 10070 move the guide on from 10061.
  g_roleData->heroes.push_back(g_roleData->heroes.front());
  step("tap 500 400");
  play(1);
  EXPECT_TRUE(g_guide->isAt(10070));
}

// Each step raises the same skill once more, and says nothing new.
TEST_F(GuidedTest, QuickTapsOnOneTargetGoFromStepToStep) {
  auto plus = addTarget(12530, {500, 400});
  // One node is the target of three steps, each with its own callback, so clicked_ shows under
  // which step each tap was taken.
  for (int next : {12540, 12550})
    g_guide->setCheckPoint(next, plus.get(), "test", [this, next] { clicked_.push_back(next); });
  g_guide->start(12530);
  play(1);
  for (int i = 0; i < 3; ++i) {
    step("tap 500 400");
    // The guide has only 0.27 s to reach the next step. If it took longer, a tap would be lost or
    // counted for the wrong step.
    play(0.27f);
  }
  EXPECT_EQ(clicked_, (std::vector{12530, 12540, 12550}));
}

TEST_F(GuidedTest, TheHandReturnsToAQuestionThatANoticeCovered) {
  auto asker = addTarget(10440, {500, 400});
  resumeAfter(10420);
  bool answered = false;
  // Step 10451 points into this box: it is the tap on the hand that sets answered at the end. The
  // second box covers the first, so the hand must go, and come back only when that box is closed.
  MMAlert::show("召唤？", {.ok = [&] { answered = true; }, .isGuide = false, .target = asker.get()});
  g_guide->start(10451);
  play(1);
  EXPECT_TRUE(isShown("GuideHand"));
  MMAlert::show("等一下");
  play(1);
  EXPECT_FALSE(isShown("GuideHand"));
  step("tap btn_ok");
  step("wait GuideHand");
  step("tap GuideHand");
  EXPECT_TRUE(answered);
}

// A list builds its rows anew, and the old one still lives.
TEST_F(GuidedTest, TheHandGoesOverToATargetThatWasMadeAnew) {
  auto before = addTarget(10061, {500, 400});
  resumeAfter(10060);
  // The Ref in `before` keeps the old node alive off the display, so the guide can't go by whether
  // its target still exists; it has to notice that it is no longer shown.
  before->removeFromParent();
  addTarget(10061, {800, 300});
  play(4);
  step("tap 800 300");
  EXPECT_EQ(clicked_, std::vector{10061});
}

TEST_F(GuidedTest, FeaturesThatOpenTogetherAreShownOneAfterTheOther) {
  // The order of the calls decides: 12400 has its whole turn first, and 11700 waits until the
  // player is back from the screens it led to.
  g_guide->setNewFunGuideId(12400);
  g_guide->setNewFunGuideId(11700);
  play(2);
  EXPECT_TRUE(g_guide->isAt(12400));
  step("tap GuideHand");
  step("wait level_tab_elite");
  for (int tap = 0; tap < 2; ++tap) {
    play(3);
    step("tap GuideHand");
  }
  play(5);
  EXPECT_FALSE(isShown("GuideHand"));  // the player looks around
  // The lesson has left two screens open, so it takes two taps on the arrow to get back, and only
  // then is 11700 due.
  for (int tap = 0; tap < 2; ++tap) {
    play(1);
    step("tap baseUIBackBtn");
  }
  play(4);
  EXPECT_TRUE(g_guide->isAt(11700));
  EXPECT_EQ(g_roleData->player.guide_id, 999999);
}

TEST_F(GuidedTest, TheLessonAboutDressingWaitsForAHeroWhoCan) {
  ClientHero& hero = *g_roleData->heroes.front();
  g_roleData->inventory.clear();
  g_guide->onStageWon(10030);
  play(3);
  EXPECT_FALSE(isShown("GuideHand"));
  // The slot is emptied and one piece of the item that the hero's quality row names for it is put
  // into the inventory. Together they make a hero who can dress, and the waiting lesson begins
  // without another call of onStageWon.
  hero.items[0] = 0;
  g_roleData->updateItemNum(int(hero.getQualityRow().integer("item0")), 1);
  play(2);
  EXPECT_TRUE(g_guide->isAt(10430));
}

TEST_F(GuidedTest, WhatThePlayerOpensOnTheWayToTheCityIsReadFirst) {
  step("tap mainBtnRenWu");
  play(1);
  g_guide->start(11700);
  play(0.2f);
  // Only 0.2 s after start the guide is still on its way, and this tap opens the box for buying
  // energy. The hand must keep away from it until the back key has closed it.
  step("tap 830 679");
  play(2);
  EXPECT_TRUE(isShown("购买体力"));
  EXPECT_FALSE(isShown("GuideHand"));
  step("back");
  step("wait GuideHand");
}

TEST_F(GuidedTest, FoldedButtonsComeBackForTheHand) {
  step("tap show_bars");
  play(1);
  // Nothing in the test unfolds the buttons again, so arriving at 11200 means that the guide has
  // brought them back itself.
  g_guide->start(11200);
  play(4);
  EXPECT_TRUE(g_guide->isAt(11200));
}

// At each step something goes wrong once.
class FirstHourTest : public GuideTest, public testing::WithParamInterface<int> {
 protected:
  void tapHand(int mishap) {
    switch (mishap) {
      case LinkIsDown: step("server stop"); break;
      // The login takes the place of the tap. It returns at once because the display is new, and
      // the caller's loop has to find the hand again.
      case GameStartsAnew: return login("new");
    }
    step("tap GuideHand");
    // The hand is looked for once more because the first tap may already have taken it away.
    if (mishap == TapsTwice && isShown("GuideHand")) step("tap GuideHand");
    // Here the server stops after the tap, when its request may be under way; with LinkIsDown it
    // was stopped before the tap. Both get the link back half a second later.
    if (mishap == AnswerIsLost) step("server stop");
    play(0.5f);
    if (mishap == LinkIsDown || mishap == AnswerIsLost) step("server start");
  }

 public:
  // Count closes the range of test parameters and also serves as "no mishap", since no branch of
  // tapHand matches it.
  enum { LinkIsDown, AnswerIsLost, TapsTwice, GameStartsAnew, Count };
};

TEST_P(FirstHourTest, IsFinishedThoughEachStepGoesWrongOnce) {
  login("new");
  std::set<int> steps;
  // The server's record is asked, not the client's, because it outlives the new logins and holds
  // only what has really arrived there.
  auto progress = [&] { return server_->players().findByName("new")->info().guide_id(); };
  for (int second = 0; second < 3000 && progress() != 10331; ++second) {
    play(1);
    // Boxes, films and dialogues come before the hand, one tap a second, as they may cover what it
    // points at.
    if (tapAnyOf({"btn_ok", "btn_hero_ok", "StartMoviePanel", "StoryPanel", "nextArrow", "点击继续"})) continue;
    if (!isShown("GuideHand")) continue;
    int at = 10010;
    while (at < 10340 && !g_guide->isAt(at)) ++at;
    // insert tells whether the step is met for the first time. Only then does the mishap happen;
    // on a second visit Count gives a plain tap, so each step can be passed in the end.
    tapHand(steps.insert(at).second ? GetParam() : Count);
  }
  EXPECT_EQ(progress(), 10331);
  EXPECT_GE(g_roleData->getHeroNum(), 4);
  EXPECT_EQ(g_roleData->angelManager.getCalledAngelNum(), 1);
  EXPECT_GT(steps.size(), 35u);
}

INSTANTIATE_TEST_SUITE_P(Mishaps, FirstHourTest, testing::Range(0, int(FirstHourTest::Count)));

// Follows each lesson by the guide's hand alone, while the link breaks once in its middle, the program ends at each
// step, or the screen with the step closes.
class LessonTest : public GuideTest, public testing::WithParamInterface<int> {
 public:
  enum { LinkBreaks, ProgramEnds, ScreensClose, Count };

 protected:
  LessonTest() {
    login("early");
    // The next stage asks for a higher level.
    for (int stage : {11000, 11010, 11011}) {
      player().makeStage(stage).set_star(3);
      player().info().set_last_level(stage);
    }
    // The stages were changed in the server's record alone, so the client has to log in again to
    // see them.
    login("early");
    for (auto& row : g_dataManager->getWholeTable("new_player_guide_info")) left_.insert(int(row.integer("id")));
    // The newcomer's own way has its own test.
    for (int step = 10010; step; step = nextOf(step)) left_.erase(step);
    for (int besideIt : {10071, 10072}) left_.erase(besideIt);
  }
  static int nextOf(int step) {
    return int(g_dataManager->getRow("new_player_guide_info", step, "id").integer("nextid"));
  }
  server::Player& player() { return *server_->players().findByName("early"); }

  // The player's heroes have kept up with him until now.
  void riseTo(int level) {
    server_->perform([&] {
      auto rise = [&](int to) {
        // `info` is a reference, so the loop sees the level that give has just raised. Going from
        // level 5 to 7, rise(6) gives the experience of row 5, heroes and angels grow, and rise(7)
        // gives that of row 6.
        for (auto& info = player().info(); info.level() < to;) {
          player().give(EXP_TYPE,
                        server_->row("xp_for_level", "lvl", info.level()).integer("player_xp_for_next_level"));
        }
      };
      rise(level - 1);
      // They grow while the player is one level short, so what the last level allows them is still
      // left for the lessons to use.
      for (auto& hero : *player().record().mutable_heroes()) player().growHero(hero, 1000000);
      for (auto& angel : *player().record().mutable_angels()) player().growAngel(angel, 1000000);
      rise(level);
    });
    g_socketManager->sendMsg(proto::HeartbeatReq(), {.noWait = true});  // its answer brings the news
  }
  void follow() {
    int taps = 0;
    // `quiet` counts seconds without anything to tap. After a find it is set to 0 and at once
    // raised to 1 by the loop, so following ends four quiet seconds after the last find, or five
    // if nothing comes at all.
    for (int quiet = 0; quiet < 5; ++quiet) {
      play(1);
      bool led = isShown("GuideHand");
      if (!led && !tapAnyOf({"btn_ok", "btn_hero_ok", "reward_btn_ok"})) continue;
      quiet = 0;
      if (!led) continue;
      // erase_if returns how many steps it removed, so isNew is true only on the first sight of a
      // step. The mishap then replaces the tap, and when the hand comes back to the same step it
      // is tapped as usual.
      bool isNew = std::erase_if(left_, [](int step) { return g_guide->isAt(step); });
      if (isNew && GetParam() == ProgramEnds) {
        login("early");
        continue;
      }
      if (isNew && GetParam() == ScreensClose && !isCityOpen()) {
        g_systemEventManager->closeAllUI();
        continue;
      }
      step("tap GuideHand");
      // Counted anew in each call of follow, so the link breaks once in each lesson that has at
      // least three taps.
      if (++taps == 3 && GetParam() == LinkBreaks) {
        step("server stop");
        play(0.3f);
        step("server start");
      }
    }
    g_systemEventManager->closeAllUI();
  }
  std::set<int> left_;  // steps that nobody has seen yet
};

TEST_P(LessonTest, EachLeadsToItsEndAndTogetherTheyAreTheWholeTable) {
  for (int begin : {10310, 10400, 10430, 10460, 10600, 11300}) {
    g_guide->start(begin);
    follow();
  }
  std::set<int> levels;
  for (auto& row : g_dataManager->getWholeTable("functions"))
    if (row.integer("new_player_guide_id")) levels.insert(int(row.integer("unlock_level")));
  levels.erase(4);  // "early" has passed it
  for (int level : levels) {
    int64_t gold = player().info().gold(), diamonds = player().info().diamond();
    riseTo(level);
    // One level may open more than one feature. follow closes all screens at its end, which gives
    // a second lesson its turn.
    for (int lesson = 0; lesson < 2; ++lesson) follow();
    // A lesson may make the player spend, but he must not end up poorer than he was before the
    // level.
    EXPECT_GE(player().info().gold(), gold) << level;
    EXPECT_GE(player().info().diamond(), diamonds) << level;
  }
  EXPECT_EQ(left_, std::set<int>());
}

TEST_P(LessonTest, SweepingLeadsToTheLastStageWithThreeStarsHoweverFarBackItLies) {
  // No stage after 10010 keeps three stars, so the one to sweep lies far behind the player's last
  // stage. Step 12120 missing from left_ proves that the hand has been there.
  for (auto& stage : *player().record().mutable_levels())
    if (stage.level() > 10010) stage.set_star(2);
  login("early");
  riseTo(7);
  follow();
  EXPECT_FALSE(left_.contains(12120));
}

TEST_P(LessonTest, WhoNeedsAHigherLevelIsLedToExperienceWhileThereIsSome) {
  // xp alone could fall when a level is gained, so the level weighs a million: level 9 with 50 xp
  // gives 9000050, more than level 8 with 900 xp at 8000900.
  auto experience = [this] { return player().info().level() * 1000000 + player().info().xp(); };
  auto before = experience();
  g_guide->onStageWon(11011);
  follow();
  EXPECT_GT(experience(), before);
  g_guide->onStageWon(11012);
  play(3);
  EXPECT_FALSE(isShown("GuideHand"));
}

INSTANTIATE_TEST_SUITE_P(Mishaps, LessonTest, testing::Range(0, int(LessonTest::Count)));

TEST_F(GuidedTest, DialoguesPlayRowByRowAndATapHurriesThem) {
  float saved = 0;
  int done = 0;
  qx_eventManager->addEventListener<float>(talk_jump, this, [&](const float& seconds) { saved += seconds; });
  g_storyManager->show({{.talk = "第一句话", .time = 1, .last = 1}, {.talk = "第二句话", .time = 1, .last = 1}},
                       [&] { ++done; });
  play(0.6f);
  EXPECT_TRUE(isShown("第"));
  EXPECT_FALSE(isShown("第一句话"));
  step("tap 600 400");
  EXPECT_TRUE(isShown("第一句话"));
  // The tap comes about 0.6 s into a row that takes 1 s to write, so about 0.4 s are skipped; the
  // tolerance covers the frames around it.
  EXPECT_NEAR(saved, 0.4f, 0.15f);
  // After the tap the first row stays for 1 s and the second is written for 1 s. At 2.2 s it is
  // complete but has 0.8 s left to stay, so done is still 0.
  play(2.2f);
  EXPECT_TRUE(isShown("第二句话"));
  EXPECT_EQ(done, 0);
  play(1.5f);
  EXPECT_EQ(done, 1);
  EXPECT_FALSE(isShown("第二句话"));
}

TEST_F(GuidedTest, ADialogueWaitsForTheBoxThatCoversIt) {
  bool done = false;
  g_storyManager->show({{.talk = "一", .time = 0.1f, .last = 0.1f}}, [&] { done = true; });
  // The dialogue needs only 0.2 s, so after 2 s nothing but the open box can hold it back. The
  // optional lets the test close the box halfway.
  std::optional<OpenBox> box(std::in_place);
  play(2);
  EXPECT_FALSE(done);
  box.reset();
  play(2);
  EXPECT_TRUE(done);
}

TEST_F(GuidedTest, ADialogueThatBeginsWithTheEndOfAnotherIsEndedAsWell) {
  std::string ended;
  g_storyManager->show({{.talk = "一"}}, [&] {
    ended += "a";
    g_storyManager->show({{.talk = "二"}}, [&] { ended += "b"; });
  });
  // Showing this one ends the first at once, whose callback shows the second; that must be ended
  // too before the third begins. So "ab" stands there as soon as show returns, and "c" follows
  // only by time.
  g_storyManager->show({{.talk = "三", .time = 0.1f, .last = 0.1f}}, [&] { ended += "c"; });
  EXPECT_EQ(ended, "ab");
  play(2);
  EXPECT_EQ(ended, "abc");
  EXPECT_FALSE(isShown("StoryPanel"));
}

}  // namespace
}  // namespace zaro
