/*
 * Sends fingers into the touch dispatcher by hand and counts what is clicked, scrolled or told. A
 * finger goes through Began, Moved and Ended at chosen points, and play() lets time pass, so a
 * test decides how soon a second tap follows the first. Many rules rest on that time: what has
 * just appeared or changed under a finger takes no click until the player can have read it. The
 * later tests add lists and pages, where a drag wins over the button inside and a glide goes on
 * after the finger has left.
 */
#include "engine/touch.h"

#include "engine/button.h"
#include "engine/platform.h"
#include "engine/scroll_view.h"
#include "fixture.h"

namespace zaro {

class TouchTest : public EngineTest {
 protected:
  // Finger 0 throughout; tests that need two fingers call handle() themselves.
  void touch(TouchPhase phase, float x, float y) { engine_.touches().handle(0, phase, {x, y}); }
  void tap(float x, float y) {
    touch(TouchPhase::Began, x, y);
    touch(TouchPhase::Ended, x, y);
  }
  // A button's position is its middle: at x = 200 it covers 150 to 250, and many taps below are
  // aimed by that edge. A plain Node begins at its position instead.
  Ref<Button> button(Node& parent, float x, float y, int* clicks) {
    auto button = make<Button>();
    button->setContentSize({100, 40});
    button->setPosition(x, y);
    button->onClick([clicks] { ++*clicks; });
    parent.addChild(button);
    return button;
  }
  // One button fills it.
  Ref<ScrollView> longList(int* clicks) {
    // The inner node is 5000 high in a window of 300, so with its top shown it stands at y = 300 -
    // 5000 = -4700.
    auto list = make<ScrollView>(Size{300, 300});
    list->setInnerSize({300, 5000});
    top().addChild(list);
    button(list->inner(), 150, 2500, clicks)->setContentSize({300, 5000});
    return list;
  }
  void fling() {
    touch(TouchPhase::Began, 150, 50);
    // Goes 200 units in 0.18 s. Time passes after each move, so the list has a speed when the
    // finger leaves.
    for (int y = 50; y <= 250; y += 40, play(0.03f)) touch(TouchPhase::Moved, 150, float(y));
    touch(TouchPhase::Ended, 150, 250);
  }
};

TEST_F(TouchTest, TheFrontMostVisibleNodeGetsTheTouch) {
  int below = 0, above = 0;
  button(top(), 200, 200, &below);
  auto front = button(top(), 200, 200, &above);
  tap(200, 200);
  front->setVisible(false);
  // The lower button has only just been uncovered under the tapping finger; half a second later it
  // may be clicked.
  play(0.5f);
  tap(200, 200);
  EXPECT_EQ(above, 1);
  EXPECT_EQ(below, 1);
}

TEST_F(TouchTest, HastyAndSlippedTapsDontClick) {
  int clicks = 0;
  auto node = button(top(), 200, 200, &clicks);
  tap(200, 200);
  tap(200, 200);  // within the cool-down
  EXPECT_EQ(clicks, 1);
  // Longer than the cool-down, so the next refusal comes from the slip alone.
  play(0.6f);
  touch(TouchPhase::Began, 200, 200);
  // Out of the button, which ends at 250. Coming back before the release doesn't mend it.
  touch(TouchPhase::Moved, 400, 200);
  touch(TouchPhase::Ended, 200, 200);
  EXPECT_EQ(clicks, 1);
  node->setEnabled(false);
  tap(200, 200);
  EXPECT_EQ(clicks, 1);
}

TEST_F(TouchTest, WhatAnotherFingerHasHiddenIsNotClicked) {
  int clicks = 0;
  auto screen = make<Node>();
  top().addChild(screen);
  button(*screen, 200, 200, &clicks);
  touch(TouchPhase::Began, 200, 200);
  // The button itself stays visible. It is the parent that goes, so the release must look further
  // than its target.
  screen->setVisible(false);
  touch(TouchPhase::Ended, 200, 200);
  EXPECT_EQ(clicks, 0);
}

TEST_F(TouchTest, WhoLosesItsFingerIsToldSo) {
  for (bool isNodeGone : {true, false}) {  // or the app is in the background
    std::vector<TouchPhase> phases;
    auto node = make<Node>();
    node->setContentSize({100, 100});
    node->setTouchHandler([&](TouchPhase phase, Vec2) {
      phases.push_back(phase);
      return true;
    });
    top().addChild(node);
    touch(TouchPhase::Began, 50, 50);
    if (isNodeGone) {
      // Moves the reference out and drops it at the end of the statement, so the test doesn't keep
      // the node alive.
      std::exchange(node, nullptr)->removeFromParent();
      play(0.1f);
    } else {
      engine_.platform().tell(AppEvent::Background);
    }
    // The finger does go up, but who was told Lost hears no Ended.
    touch(TouchPhase::Ended, 50, 50);
    EXPECT_EQ(phases, (std::vector{TouchPhase::Began, TouchPhase::Lost}));
    // In the second round the node is still on display, and its handler refers to this round's
    // phases.
    top().removeAllChildren();
  }
}

TEST_F(TouchTest, ASecondTapClicksOnlyWhatTheFirstHasClicked) {
  // `wait` is the time between the two taps, `aside` how far to the right the second one falls.
  // `first` and `second` are the clicks expected of the old and the new button.
  struct Case {
    const char* what;
    bool quick, comes;  // is made for quick taps; brings another button to its place
    float wait, aside;
    int first, second;
    bool goesOn = false;
  };
  // The old button covers 150 to 250, the new one 50 to 350. A second tap at 230 is refused, since
  // the finger may still mean the old one. At 290 there was no old button, so the tap counts for
  // the new one.
  constexpr Case cases[] = {
      {"a plus", true, false, 0.1f, 0, 2, 0},
      {"what the first tap has brought", true, true, 0.1f, 0, 1, 0},
      {"and not only in its middle", true, true, 0.1f, 30, 1, 0},
      {"\"tap to go on\"", true, true, 0.1f, 0, 1, 1, true},
      {"somewhere else", true, true, 0.1f, 90, 1, 1},
      {"once it can have been read", true, true, 0.5f, 0, 1, 1},
      {"a button that pauses", false, false, 0.1f, 0, 1, 0},
  };
  for (const Case& it : cases) {
    SCOPED_TRACE(it.what);
    // Time enough for the last case's taps to be forgotten; otherwise the first tap here could
    // pass for one that goes on.
    play(1);
    top().removeAllChildren();
    int first = 0, second = 0;
    auto node = button(top(), 200, 200, &first);
    // With no pause of its own the button can't be what refuses the second tap. The last case
    // keeps the pause and is refused by it.
    if (it.quick) node->setCoolTime(0);
    // Replaces the handler that button() has set, so a click is counted once.
    node->onClick([&] {
      ++first;
      if (!it.comes) return;
      auto next = button(top(), 200, 200, &second);
      next->setContentSize({300, 40});
      if (it.goesOn) TouchDispatcher::setQuick(*next);
    });
    tap(200, 200);
    play(it.wait);
    tap(200 + it.aside, 200);
    EXPECT_EQ(first, it.first);
    EXPECT_EQ(second, it.second);
  }
}

TEST_F(TouchTest, QuickTapsGoOnBackAndNoFurther) {
  int back = 0, after = 0;
  button(top(), 200, 200, &after);  // lies below the ways back
  for (int i = 0; i < 3; ++i) {
    auto arrow = button(top(), 200, 200, &back);
    // A plain pointer: with a Ref in its own handler the button would keep itself alive.
    arrow->onClick([&back, arrow = arrow.get()] {
      ++back;
      arrow->removeFromParent();
    });
    TouchDispatcher::setWayBack(*arrow);
  }
  // Three taps take the three arrows away. The other two fall on the button below, which is new to
  // the player and no way back.
  for (int i = 0; i < 5; ++i, play(0.2f)) tap(200, 200);
  EXPECT_EQ(back, 3);
  EXPECT_EQ(after, 0);
}

TEST_F(TouchTest, WhoHasMissedAButtonHitsItAtOnce) {
  struct Case {
    const char* what;
    float first, moves;  // the first tap, and what it does to the button
    int clicks;
  };
  // The button ends at 250, so a tap at 255 misses it and one at 240 then hits. Moved by 20 it
  // reaches 270 and has come under the first tap's point, so it must wait. In the last case it lay
  // at 240 all along, but covered.
  constexpr Case cases[] = {
      {"the button stays", 255, 0, 1},
      {"it comes under the finger", 255, 20, 0},
      {"it was covered there", 240, 0, 0},
  };
  for (const Case& it : cases) {
    SCOPED_TRACE(it.what);
    play(1);
    top().removeAllChildren();
    int clicks = 0;
    auto node = button(top(), 200, 200, &clicks);
    auto beside = make<Node>();
    beside->setContentSize({100, 100});
    beside->setPosition(230, 150);
    beside->setTouchHandler([&](TouchPhase phase, Vec2) {
      // Runs within the first tap, so the button has its new place and lies uncovered before the
      // second one.
      if (phase == TouchPhase::Ended) {
        node->setX(200 + it.moves);
        beside->setVisible(false);
      }
      return true;
    });
    top().addChild(beside);
    tap(it.first, 200);
    play(0.2f);
    tap(240, 200);
    EXPECT_EQ(clicks, it.clicks);
  }
}

TEST_F(TouchTest, WhatHidesNothingLeavesKnownWhatLiesBelow) {
  int below = 0, after = 0;
  button(top(), 200, 200, &below);
  auto waiting = make<Node>();
  waiting->setContentSize({400, 400});
  waiting->setTouchHandler([](TouchPhase, Vec2) { return true; });
  // It takes the finger but is declared not to cover, so the button below counts as seen all the
  // while.
  TouchDispatcher::setCovering(*waiting, false);
  top().addChild(waiting);
  tap(200, 200);
  waiting->setVisible(false);
  play(0.2f);
  tap(200, 200);
  EXPECT_EQ(below, 1);
  button(top(), 200, 200, &after);  // an answer has brought it
  play(0.2f);
  tap(200, 200);
  EXPECT_EQ(after, 0);
}

TEST_F(TouchTest, WhoTapsTooEarlyHitsWhatArrives) {
  auto ground = make<Node>(), answers = make<Node>();
  // A touch that keepTouch takes is one of a mere ground and means nothing. The handler of
  // `answers` takes it too, but there the player meant something.
  ground->setTouchHandler(keepTouch);
  answers->setTouchHandler([](TouchPhase, Vec2) { return true; });
  int clicks = 0;
  // button() puts it on display at once. The loop clears the display, and this Ref keeps it until
  // its case comes.
  auto off = button(top(), 0, 0, &clicks);
  off->setEnabled(false);
  struct Case {
    const char* what;
    Ref<Node> below;  // there the first tap falls
    int clicks;
    bool slidesUnder = false;  // the finger, while it is down
  };
  // After a tap on a ground, or on a button that is off, the new button can be hit 0.2 s later,
  // even if it came while the finger was down. After a tap on something that answers it can't.
  for (const Case& it : {Case{"a ground", ground, 1}, Case{"a window grows", ground, 1, true},
                         Case{"a button that is off", off, 1}, Case{"a tip that goes", answers, 0}}) {
    SCOPED_TRACE(it.what);
    play(1);
    top().removeAllChildren();
    clicks = 0;
    it.below->setContentSize({400, 400});
    top().addChild(it.below);
    touch(TouchPhase::Began, 200, 200);
    if (it.slidesUnder) button(top(), 200, 200, &clicks);
    touch(TouchPhase::Ended, 200, 200);
    if (!it.slidesUnder) button(top(), 200, 200, &clicks);
    play(0.2f);
    tap(200, 200);
    EXPECT_EQ(clicks, it.clicks);
  }
}

TEST_F(TouchTest, WhoMissesAButtonOnItsWayHitsItWhereItStops) {
  int clicks = 0;
  auto node = button(top(), 200, 200, &clicks);
  touch(TouchPhase::Began, 240, 200);
  // It covers 50 to 150 now, so the release at 240 misses it.
  node->setX(100);
  touch(TouchPhase::Ended, 240, 200);
  EXPECT_EQ(clicks, 0);
  node->setX(240);
  play(0.2f);
  tap(240, 200);
  EXPECT_EQ(clicks, 1);
}

TEST_F(TouchTest, AButtonThatSlidesUnderAFingerStaysKnown) {
  int clicks = 0;
  auto node = button(top(), 200, 200, &clicks);
  // The taps come 0.2 s apart, and the button's own pause must not be what decides.
  node->setCoolTime(0);
  for (int i = 0; i < 3; ++i, play(0.2f)) {
    tap(200, 200);
    // From 200 by way of 180 to 160: at the third tap it covers 110 to 210 and is still under the
    // finger.
    node->setX(node->x() - 20);  // its window makes room for something
  }
  EXPECT_EQ(clicks, 3);
}

TEST_F(TouchTest, WhatComesAgainMustBeReadAgain) {
  int before = 0, after = 0;
  auto later = button(top(), 200, 200, &after);
  button(top(), 200, 200, &before)->onClick([&] {
    ++before;
    later->setVisible(true);
  });
  // It was added first and would lie behind; it has to be in front to meet the second tap of a
  // round.
  later->setZOrder(1);
  for (int i = 0; i < 2; ++i) {
    // Once hidden it is no longer known: in the second round it must wait just as in the first.
    later->setVisible(false);
    tap(200, 200);
    play(0.2f);
    tap(200, 200);
    play(2);
  }
  EXPECT_EQ(before, 2);
  EXPECT_EQ(after, 0);
}

TEST_F(TouchTest, TapsThatGoOnClickNothingNewForASecond) {
  for (bool swallows : {true, false}) {  // off: what lies below follows the finger as well
    play(1);
    top().removeAllChildren();
    int before = 0, after = 0;
    auto node = button(top(), 200, 200, &before);
    node->onClick([&] {
      // `node` still refers to the button, so it outlives its own handler.
      node->removeFromParent();
      button(top(), 200, 200, &after);
      if (!swallows) button(top(), 200, 200, &after)->setTouchSwallow(false);
    });
    // Taps at 0, 0.3, 0.6, 0.9 and 1.2 s: the first brings the new button, the others are refused,
    // although a single tap would have to wait only 0.5 s. The one at 1.5 s counts.
    for (int i = 0; i < 5; ++i, play(0.3f)) tap(200, 200);
    EXPECT_EQ(after, 0);
    tap(200, 200);
    // The button in front lets the touch through, so one tap clicks both.
    EXPECT_EQ(after, swallows ? 1 : 2);
  }
}

TEST_F(TouchTest, AChangedButtonWantsToBeReadFirst) {
  int before = 0, after = 0;
  auto node = button(top(), 200, 200, &before);
  tap(200, 200);
  play(0.4f);
  node->onClick([&] { ++after; });  // an answer has come
  // The second tap comes 0.6 s after the first, when the cool-down is over, but only 0.2 s after
  // the change. So it is the change that refuses it.
  play(0.2f);
  tap(200, 200);
  EXPECT_EQ(after, 0);
  play(0.6f);
  tap(200, 200);
  EXPECT_EQ(after, 1);
}

TEST_F(TouchTest, TapsThatGoOnDontClickWhatAButtonSaysSince) {
  int before = 0, after = 0;
  auto node = button(top(), 200, 200, &before);
  node->setTitle("more");
  node->onClick([&] {
    ++before;
    node->setTitle("pay");
    node->onClick([&] { ++after; });
  });
  for (int i = 0; i < 5; ++i, play(0.2f)) tap(200, 200);
  EXPECT_EQ(before, 1);
  EXPECT_EQ(after, 0);
  // The last tap of the run was at 0.8 s, the next one comes at 1.5 s.
  play(0.5f);
  tap(200, 200);
  EXPECT_EQ(after, 1);
}

TEST_F(TouchTest, AButtonThatAWindowHasCoveredMeanwhileIsNotClicked) {
  for (bool covers : {true, false}) {
    play(1);
    int clicks = 0;
    button(top(), 200, 200, &clicks);
    touch(TouchPhase::Began, 200, 200);
    auto window = make<Node>();
    window->setContentSize({400, 400});
    window->setTouchHandler([](TouchPhase, Vec2) { return true; });
    // Both windows come while the finger is down. The covering one costs the button its click, the
    // other leaves it.
    TouchDispatcher::setCovering(*window, covers);
    top().addChild(window);
    touch(TouchPhase::Ended, 200, 200);
    EXPECT_EQ(clicks, covers ? 0 : 1);
    top().removeAllChildren();
  }
}

TEST_F(TouchTest, WhoMeantTheButtonBelowAnswersNoWindowThatCameOverIt) {
  int below = 0, answers = 0;
  button(top(), 200, 200, &below);
  touch(TouchPhase::Began, 200, 200);
  // Now in front, so the release clicks neither. The tap 0.2 s later is refused too, since the
  // finger had meant the button below.
  button(top(), 200, 200, &answers);
  touch(TouchPhase::Ended, 200, 200);
  play(0.2f);
  tap(200, 200);
  EXPECT_EQ(below, 0);
  EXPECT_EQ(answers, 0);
}

TEST_F(TouchTest, WhoMeantWhatHasGoneUnderHisFingerAnswersNothingThatCame) {
  for (bool isGround : {false, true}) {  // a touch of a mere ground means nothing
    play(1);
    top().removeAllChildren();
    int below = 0, answers = 0;
    auto node = button(top(), 200, 200, &below);
    // Takes the place of the button's own handling and makes it a ground, so what comes next can
    // be hit soon.
    if (isGround) node->setTouchHandler(keepTouch);
    touch(TouchPhase::Began, 200, 200);
    std::exchange(node, nullptr)->removeFromParent();
    button(top(), 200, 200, &answers);
    play(0.1f);
    touch(TouchPhase::Ended, 200, 200);
    play(0.2f);
    tap(200, 200);
    EXPECT_EQ(answers, isGround ? 1 : 0);
  }
}

TEST_F(TouchTest, AFingerThatSlipsOntoASmallerButtonStillClicksItsRow) {
  int row = 0, small = 0;
  // The row covers 50 to 350, the small button 280 to 320. The finger comes down at 275 and goes
  // up at 285, on the small one, but the click belongs to where it began.
  button(top(), 200, 200, &row)->setContentSize({300, 100});
  button(top(), 300, 200, &small)->setContentSize({40, 40});
  touch(TouchPhase::Began, 275, 200);
  touch(TouchPhase::Moved, 285, 200);
  touch(TouchPhase::Ended, 285, 200);
  EXPECT_EQ(row, 1);
  EXPECT_EQ(small, 0);
}

TEST_F(TouchTest, WhatHasBegunToCloseUnderAFingerIsNotClicked) {
  struct Window : Node {
    // While this is false, the children get no touch either. It was still true at the press, so it
    // has to be asked again at the release.
    bool passesTouch(Vec2) const override { return !closes; }
    bool closes = false;
  };
  int clicks = 0;
  auto window = make<Window>();
  top().addChild(window);
  button(*window, 200, 200, &clicks);
  touch(TouchPhase::Began, 200, 200);
  window->closes = true;
  touch(TouchPhase::Ended, 200, 200);
  EXPECT_EQ(clicks, 0);
}

TEST_F(TouchTest, WhatIsScaledToNothingTakesNoTouch) {
  int clicks = 0;
  // A scale of 0 has no inverse, so no point can be turned into the button's own coordinates. It
  // must be hit neither at its place nor elsewhere.
  button(top(), 200, 200, &clicks)->setScale(0);
  tap(200, 200);
  tap(500, 300);
  EXPECT_EQ(clicks, 0);
}

TEST_F(TouchTest, AScrollViewTakesADragFromTheButtonInIt) {
  auto scroll = make<ScrollView>(Size{300, 300});
  scroll->setInnerSize({300, 1000});
  top().addChild(scroll);
  EXPECT_FLOAT_EQ(scroll->inner().y(), -700);  // shows the top
  int clicks = 0;
  // 850 - 700 = 150: it shows in the middle of the window.
  button(scroll->inner(), 150, 850, &clicks);
  touch(TouchPhase::Began, 150, 150);
  for (int y = 150; y <= 250; y += 20) touch(TouchPhase::Moved, 150, float(y));
  touch(TouchPhase::Ended, 150, 250);
  EXPECT_EQ(clicks, 0);
  EXPECT_GT(scroll->inner().y(), -700);
  // Ends the glide, so the place worked out next still holds when the tap comes.
  scroll->stop();
  float y = scroll->inner().y() + 850;
  tap(150, y);
  EXPECT_EQ(clicks, 1);
  tap(150, 400);  // outside the window, whatever lies there
  EXPECT_EQ(clicks, 1);
}

TEST_F(TouchTest, WhoWatchesFollowsAFingerThroughADragAndMayKeepIt) {
  auto scroll = make<ScrollView>(Size{300, 300});
  scroll->setInnerSize({300, 1000});
  top().addChild(scroll);
  auto watcher = make<Node>();
  watcher->setContentSize({300, 1000});
  std::vector<TouchPhase> phases;
  watcher->setTouchHandler([&](TouchPhase phase, Vec2) {
    phases.push_back(phase);
    return true;
  });
  // A watcher goes on hearing of the finger after the list has taken the drag.
  TouchDispatcher::setWatching(*watcher, true);
  scroll->inner().addChild(watcher);
  int clicks = 0;
  // Lets the touch go on to the watcher that lies under it.
  button(*watcher, 150, 850, &clicks)->setTouchSwallow(false);
  touch(TouchPhase::Began, 150, 150);
  for (float y : {170.f, 180.f, 190.f}) touch(TouchPhase::Moved, 150, y);
  EXPECT_FLOAT_EQ(scroll->inner().y(), -660);
  // From here the finger is the watcher's: the move to 290 leaves the list at -700 + 40 = -660.
  engine_.touches().hold(*watcher);
  touch(TouchPhase::Moved, 150, 290);
  touch(TouchPhase::Ended, 150, 190);
  EXPECT_FLOAT_EQ(scroll->inner().y(), -660);
  EXPECT_EQ(clicks, 0);
  using enum TouchPhase;
  EXPECT_EQ(phases, (std::vector{Began, Moved, Moved, Moved, Moved, Ended}));
}

TEST_F(TouchTest, ATargetThatLeavesTheDisplayIsForgotten) {
  int clicks = 0;
  auto node = button(top(), 200, 200, &clicks);
  touch(TouchPhase::Began, 200, 200);
  // The test's Ref keeps the button alive; being off the display is enough to lose the click.
  node->removeFromParent();
  touch(TouchPhase::Ended, 200, 200);
  EXPECT_EQ(clicks, 0);
}

TEST_F(TouchTest, EachOfTwoThumbsThatTakeTurnsClicks) {
  int clicks = 0;
  button(top(), 200, 200, &clicks)->setCoolTime(0);
  // 0 down, 1 down, 0 up, 0 down, 1 up and so on: a press finds the button still held by the other
  // finger and must click all the same.
  for (int i = 0; i < 4; ++i) {  // each comes down before the last one leaves
    engine_.touches().handle(i % 2, TouchPhase::Began, {200, 200});
    if (i) engine_.touches().handle((i + 1) % 2, TouchPhase::Ended, {200, 200});
  }
  engine_.touches().handle(1, TouchPhase::Ended, {200, 200});
  EXPECT_EQ(clicks, 4);
}

TEST_F(TouchTest, AFingerStopsAListThatItHasFlungAndTakesNothing) {
  // A touch stops a list that was flung and clicks nothing. A list that the game scrolls goes on
  // under the finger, and the touch clicks as usual.
  for (bool flung : {true, false}) {
    int clicks = 0;
    auto scroll = longList(&clicks);
    if (flung) fling();
    else scroll->scrollToPercent(50, 2);  // the game's own doing
    play(0.1f);
    float before = scroll->inner().y();
    touch(TouchPhase::Began, 150, 150);
    play(0.2f);
    EXPECT_EQ(scroll->inner().y() == before, flung);
    touch(TouchPhase::Ended, 150, 150);
    EXPECT_EQ(clicks, flung ? 0 : 1);
    play(0.1f);
    tap(150, 150);  // it stands still now
    // After a fling this tap is the one that clicked. Otherwise it was the touch before, and this
    // tap falls within the button's cool-down.
    EXPECT_EQ(clicks, 1);
    play(1);
    top().removeAllChildren();
  }
}

TEST_F(TouchTest, TwoQuickTapsOnAGlidingListTakeNothingEither) {
  int clicks = 0;
  longList(&clicks);
  fling();
  // Taps at 0 and 0.2 s: the first stops the list and the second still belongs to that. The third,
  // at 0.7 s, clicks.
  for (float pause : {0.2f, 0.5f}) {
    tap(150, 150);
    play(pause);
  }
  EXPECT_EQ(clicks, 0);
  tap(150, 150);
  EXPECT_EQ(clicks, 1);
}

TEST_F(TouchTest, ARowThatComesBackFromAnEndCanBeTappedAtOnce) {
  int clicks = 0;
  auto list = make<ScrollView>(Size{300, 300});
  list->setInnerSize({300, 600});
  top().addChild(list);
  button(list->inner(), 150, 450, &clicks);
  touch(TouchPhase::Began, 150, 280);
  // The list starts with its top shown, at -300. Pulled down by 200 it is past its end and comes
  // back by itself.
  for (int y = 280; y >= 80; y -= 40, play(0.03f)) touch(TouchPhase::Moved, 150, float(y));
  touch(TouchPhase::Ended, 150, 80);
  // The first tap meets the list on its way back and clicks nothing; the second, 0.3 s later,
  // does.
  for (int i = 0; i < 2; ++i, play(0.3f)) {
    EXPECT_EQ(clicks, 0);
    tap(150, 150);
  }
  EXPECT_EQ(clicks, 1);
}

TEST_F(TouchTest, AListThatIsLoadedAnewUnderAFingerStillComesBackFromItsEnd) {
  int clicks = 0;
  auto list = longList(&clicks);
  touch(TouchPhase::Began, 150, 250);
  touch(TouchPhase::Moved, 150, 200);
  // Puts the list back in the middle of a drag. The finger then pulls it past its end, and the
  // release must still bring it home.
  list->jumpToTop();
  touch(TouchPhase::Moved, 150, 100);
  touch(TouchPhase::Ended, 150, 100);
  play(2);
  EXPECT_FLOAT_EQ(list->inner().y(), -4700);
}

TEST_F(TouchTest, AThumbThatSlipsFlingsNoList) {
  int clicks = 0;
  auto list = longList(&clicks);
  touch(TouchPhase::Began, 150, 150);
  // The list follows these 12 units and stays there, without a glide.
  touch(TouchPhase::Moved, 150, 162);
  touch(TouchPhase::Ended, 150, 162);
  play(1);
  EXPECT_FLOAT_EQ(list->inner().y(), -4700 + 12);
}

TEST_F(TouchTest, AFingerThatRestsWhileAWindowGrowsScrollsNothing) {
  auto list = make<ScrollView>(Size{300, 300});
  list->setInnerSize({300, 1000});
  top().addChild(list);
  auto pages = make<PageView>(Size{300, 300});
  pages->setPosition(400, 0);
  pages->setPages(2, [](int) { return make<Node>(); });
  top().addChild(pages);
  // 100 falls on the list, 340 on the pages, which lie at 200 to 350 while the scale is a half.
  for (float x : {100.f, 340.f}) {
    top().setScale(0.5f);
    touch(TouchPhase::Began, x, 100);
    // In the list's own coordinates the resting finger goes from 200 to 100. Measured there, the
    // one unit it really moves would look like a jump of 99.
    top().setScale(1);
    touch(TouchPhase::Moved, x, 101);
    touch(TouchPhase::Ended, x, 101);
  }
  EXPECT_FLOAT_EQ(list->inner().y(), -700 + 1);
  EXPECT_EQ(pages->currentPage(), 0);
}

// At 30 frames a second a quick finger is there for one or two of them.
TEST_F(TouchTest, AShortFlickFlingsAList) {
  for (bool inOneFrame : {false, true}) {
    SCOPED_TRACE(inOneFrame);
    int clicks = 0;
    auto list = longList(&clicks);
    touch(TouchPhase::Began, 150, 50);
    touch(TouchPhase::Moved, 150, 90);
    // Splits the finger's way into 40 and 40. Without this frame all 80 fall into one, and a speed
    // must be found there too.
    if (!inOneFrame) engine_.frame(1 / 30.f, false);
    touch(TouchPhase::Moved, 150, 130);
    touch(TouchPhase::Ended, 150, 130);
    engine_.frame(1 / 30.f, false);
    play(3);
    EXPECT_GT(list->inner().y(), -4700 + 80 + 200);
    top().removeAllChildren();
  }
}

TEST_F(TouchTest, AFlungListGlidesAsFarOnEveryDevice) {
  struct Case {
    int frames, moves;  // a second; in a frame
  };
  for (const Case& it : {Case{30, 1}, Case{30, 4}, Case{60, 1}, Case{120, 1}, Case{60, 16}}) {
    SCOPED_TRACE(std::to_string(it.frames) + " " + std::to_string(it.moves));
    int clicks = 0;
    auto list = longList(&clicks);
    touch(TouchPhase::Began, 150, 50);
    // A fifth of a second: 6 moves at 30 frames with one each, 192 at 60 frames with 16. The
    // finger goes 1000 units a second in every case.
    int steps = it.frames * it.moves / 5;
    for (int i = 1; i <= steps; ++i) {
      touch(TouchPhase::Moved, 150, 50 + 200 * float(i) / float(steps));
      if (i % it.moves == 0) engine_.frame(1 / float(it.frames), false);
    }
    touch(TouchPhase::Ended, 150, 250);
    play(3);
    // 200 by the finger and about 330 of glide.
    EXPECT_NEAR(list->inner().y(), -4700 + 200 + 330, 30);
    top().removeAllChildren();
  }
}

TEST_F(TouchTest, ASwipeThatMovesNothingTakesNoTap) {
  int clicks = 0;
  auto scroll = make<ScrollView>(Size{300, 300});
  // With nothing to scroll and no bounce the swipe moves nothing, so there is no glide for the
  // next tap to stop.
  scroll->setBounceEnabled(false);
  top().addChild(scroll);
  button(scroll->inner(), 150, 150, &clicks)->setContentSize({300, 300});
  fling();
  play(0.1f);
  tap(150, 150);
  EXPECT_EQ(clicks, 1);
}

TEST_F(TouchTest, APageIsTappedAsSoonAsItLies) {
  struct Case {
    const char* what;
    float way;  // of the finger before
    int clicks;
  };
  // A way of -200 turns the page, and the tap 0.1 s later meets it moving. With 0 the finger has
  // only touched the ground at y = 200, away from the button at 10 to 90.
  for (const Case& it : {Case{"it turns", -200, 0}, Case{"its ground was tapped", 0, 1}}) {
    SCOPED_TRACE(it.what);
    int clicks = 0;
    auto pages = make<PageView>(Size{300, 300});
    pages->setPages(2, [&](int) {
      auto page = make<Node>();
      button(*page, 150, 50, &clicks)->setContentSize({300, 80});
      return page;
    });
    top().addChild(pages);
    touch(TouchPhase::Began, 250, 200);
    touch(TouchPhase::Moved, 250 + it.way, 200);
    touch(TouchPhase::Ended, 250 + it.way, 200);
    play(0.1f);
    tap(150, 50);
    EXPECT_EQ(clicks, it.clicks);
    play(1);
    top().removeAllChildren();
  }
}

TEST_F(TouchTest, AListFollowsOneFinger) {
  auto scroll = make<ScrollView>(Size{300, 300});
  scroll->setInnerSize({300, 1000});
  top().addChild(scroll);
  auto move = [&](int finger, TouchPhase phase, float y) { engine_.touches().handle(finger, phase, {150, y}); };
  move(1, TouchPhase::Began, 50);
  move(1, TouchPhase::Moved, 80);
  // The finger that came last leads: of the two moves that follow, the 2 units of finger 1 are
  // ignored and the 5 of finger 2 count.
  move(2, TouchPhase::Began, 250);
  float before = scroll->inner().y();
  move(1, TouchPhase::Moved, 82);
  move(2, TouchPhase::Moved, 255);
  EXPECT_FLOAT_EQ(scroll->inner().y(), before + 5);
}

}  // namespace zaro
