/*
 * Checks the life of nodes in the tree and what runs on them over time: entering and leaving,
 * timers, actions, updates and coordinates. Time passes only when a test calls frame() or play(),
 * so the number of steps is known. Several tests change the tree or the list of updates from
 * within a callback, while the engine is still going through it.
 */
#include "engine/node.h"

#include "engine/action.h"
#include "engine/scheduler.h"
#include "fixture.h"

namespace zaro {

class NodeTest : public EngineTest {};

// Writes down what happens to it.
class Witness : public Node {
 public:
  void ctor(std::string* log, std::string id) {
    log_ = log;
    id_ = std::move(id);
  }

 protected:
  void onEnter() override { *log_ += "+" + id_; }
  void onExit() override { *log_ += "-" + id_; }
  void onCleanup() override { *log_ += "x" + id_; }
  ~Witness() override { *log_ += "~" + id_; }

 private:
  // Belongs to the test and must outlive the node, since even the destructor writes to it.
  std::string* log_;
  std::string id_;
};

TEST_F(NodeTest, ChildrenEnterAndLeaveFirstAndLiveToTheEndOfTheFrame) {
  std::string log;
  auto parent = make<Witness>(&log, "p");
  parent->addChild(make<Witness>(&log, "c"));
  top().addChild(parent);
  // From here the tree alone holds the parent, so the removal below would destroy it at once if
  // the engine didn't keep it until the frame.
  parent = nullptr;
  top().removeAllChildren();
  EXPECT_EQ(log, "+c+p-c-pxcxp");
  engine_.frame(0.03f, false);
  EXPECT_EQ(log, "+c+p-c-pxcxp~p~c");
}

TEST_F(NodeTest, ANodeMayRemoveItselfAndItsSiblingsInItsOwnAction) {
  int calls = 0;
  for (int i = 0; i < 3; ++i) {
    auto node = make<Node>();
    node->schedule(
        [&] {
          ++calls;
          // All three timers are due in the same frame. The first to run removes the others before
          // their turn, and its own node too, whose callback is still running.
          top().removeAllChildren();
        },
        0.01f);
    top().addChild(node);
  }
  play(0.2f);
  EXPECT_EQ(calls, 1);
  EXPECT_TRUE(top().children().empty());
}

TEST_F(NodeTest, WhatFailsInOneNodeStopsNoOther) {
  int errors = 0, calls = 0;
  engine_.onError = [&](const std::exception&) { ++errors; };
  for (bool fails : {true, false}) {
    auto node = make<Node>();
    node->performWithDelay(
        [&, fails] {
          // The failing node is added first, so the error must not keep the second one from its
          // turn. Its action also has to end, or it would fail again in later frames.
          if (fails) throw std::runtime_error("a mistake");
          ++calls;
        },
        0.1f);
    top().addChild(node);
  }
  play(0.5f);
  EXPECT_EQ(errors, 1);
  EXPECT_EQ(calls, 1);
  EXPECT_FALSE(top().children().front()->hasActions());
}

TEST_F(NodeTest, EachNodeIsUpdatedOnceAFrameWhoeverBeginsMeanwhile) {
  struct Counter : Node {
    void update(float) override {
      ++updates;
      if (then) then();
    }
    int updates = 0;
    std::function<void()> then;
  };
  auto first = make<Counter>(), last = make<Counter>(), late = make<Counter>();
  for (auto& node : {first, last, late}) top().addChild(node);
  first->scheduleUpdate();
  last->scheduleUpdate(1);
  first->then = [&] {
    // Asking again while already listed must not lead to a second update. The late node joins in
    // the middle of the first frame and is still expected to be updated in it.
    first->scheduleUpdate();
    late->scheduleUpdate();
  };
  for (int frame = 1; frame <= 3; ++frame) {
    engine_.frame(0.03f, false);
    EXPECT_EQ(first->updates, frame);
    EXPECT_EQ(last->updates, frame);
    EXPECT_EQ(late->updates, frame);
  }
}

TEST_F(NodeTest, SequencesKeepTime) {
  auto node = make<Node>();
  top().addChild(node);
  std::string order;
  node->runAction(
      act::sequence({act::moveTo(0.5f, {100, 0}), act::call([&] { order += "a"; }),
                     act::spawn({act::delay(0.2f), act::fadeTo(0.4f, 0)}), act::call([&] { order += "b"; })}));
  play(0.25f);
  // One frame moves the node by about 6.7, so the tolerance covers a step more or less.
  EXPECT_NEAR(node->x(), 50, 8);
  play(0.3f);
  EXPECT_EQ(order, "a");
  play(0.45f);
  EXPECT_EQ(order, "ab");
  EXPECT_EQ(node->opacity(), 0);
  EXPECT_FALSE(node->hasActions());
}

TEST_F(NodeTest, TimersEndWithTheirHolder) {
  int calls = 0;
  {
    Timer timer = engine_.scheduler().every(0.1f, [&] { ++calls; });
    // Long enough for calls at 0.1, 0.2 and 0.3. The handle then goes out of scope, and the next
    // half second must add none.
    play(0.35f);
  }
  play(0.5f);
  EXPECT_EQ(calls, 3);
}

TEST_F(NodeTest, WorldCoordinatesFollowAnchorScaleAndTurn) {
  auto outer = make<Node>(), inner = make<Node>();
  outer->setPosition(100, 50);
  outer->setScale(2);
  inner->setContentSize({10, 10});
  inner->setAnchor(0.5f, 0.5f);
  inner->setRotation(90);  // clockwise
  outer->addChild(inner);
  top().addChild(outer);
  // From the anchor the corner is at (5, 5). The turn makes it (5, -5), the outer scale (10, -10),
  // and the outer position (110, 40).
  Vec2 corner = inner->toWorld({10, 10});  // upper right turns to lower right
  EXPECT_NEAR(corner.x, 110, 0.01);
  EXPECT_NEAR(corner.y, 40, 0.01);
  Vec2 back = inner->toLocal(corner);
  EXPECT_NEAR(back.x, 10, 0.01);
  EXPECT_NEAR(back.y, 10, 0.01);
}

}  // namespace zaro
