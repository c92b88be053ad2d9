/*
 * Checks how events, the back key, scene changes and components follow the life of the nodes they
 * belong to. The managers are reached through global pointers, which a test or the fixture sets
 * before nodes use them and clears before the manager goes. Nodes hang below top(), and play() or
 * update() lets frames pass. Most results are gathered in a log or a list of counts, so that one
 * comparison covers both what happened and in which order.
 */
#include "../engine/fixture.h"
#include "qx/component.h"
#include "qx/keypad_handler.h"
#include "qx/mm_node.h"
#include "qx/scene_manager.h"

namespace zaro {

struct Hit {
  int damage;
};
// Ties the name to the type of its data, so a listener gets a Hit.
constexpr Event<Hit> HIT{"HIT"};

class FrameworkTest : public EngineTest {
 protected:
  // The destructor clears the pointer before bus_ goes, so it never leads to a dead manager.
  FrameworkTest() { qx_eventManager = &bus_; }
  ~FrameworkTest() override { qx_eventManager = nullptr; }
  EventManager bus_;
};

class Listener : public MMNode {
 public:
  void ctor(std::string* log, std::string name) {
    MMNode::ctor();
    log_ = log;
    setName(std::move(name));
    addEventListener(HIT, this, &Listener::onHit);
    addEventListener(HIT, this, &Listener::onHit);  // counts once
  }
  // Runs in the middle of a dispatch, which lets a test remove nodes or throw there.
  std::function<void()> then;

 private:
  void onHit(const Hit& hit) {
    *log_ += name() + std::to_string(hit.damage);
    // Comes after the log entry, so a listener that throws has still been noted.
    if (then) then();
  }
  std::string* log_;
};

TEST_F(FrameworkTest, ListenersRunInOrderAndEndWithTheirNode) {
  std::string log;
  auto a = make<Listener>(&log, "a"), b = make<Listener>(&log, "b"), c = make<Listener>(&log, "c");
  for (auto& node : {a, b, c}) top().addChild(node);
  a->then = [&] { b->removeFromParent(); };  // b hears nothing any more, c still does
  // b is still held by its Ref, so it is leaving the tree that ends its listening, not its
  // destruction.
  bus_.dispatchEvent(HIT, {5});
  EXPECT_EQ(log, "a5c5");
  a->then = {};
  top().removeAllChildren();
  bus_.dispatchEvent(HIT, {6});
  EXPECT_EQ(log, "a5c5");
  // Counts 0 while all three nodes still exist.
  EXPECT_EQ(bus_.listenerCount(), 0u);
}

TEST_F(FrameworkTest, QueuedEventsComeOnceWithTheNextFrameWhateverFails) {
  std::string log;
  auto a = make<Listener>(&log, "a"), late = Ref<Listener>();
  a->then = [] { throw std::runtime_error("broken listener"); };
  bus_.queueEvent(HIT, {1});
  bus_.queueEvent(HIT, {2});
  EXPECT_EQ(log, "");
  late = make<Listener>(&log, "b");  // registered after the event was queued: hears it
  // Swallows messages about the broken listener. The normal sink is put back after the updates.
  setLogSink([](LogLevel, std::string_view) {});
  bus_.update();
  // A second update must not bring an event again.
  bus_.update();
  setLogSink({});
  // a throws at each event, yet b hears the same one and the second event still comes.
  EXPECT_EQ(log, "a1b1a2b2");
}

TEST_F(FrameworkTest, TheBackKeyGoesToTheFrontMostVisibleLayer) {
  KeypadHandler keys;
  qx_keypadHandler = &keys;
  std::string log;
  auto behind = make<MMNode>(), front = make<MMNode>(), shade = make<MMNode>(), part = make<MMNode>();
  // front is added first but lies above behind because of its order 1. shade, with -1, lies below
  // front itself and part above it.
  top().addChild(front, 1);
  top().addChild(behind);
  front->addChild(shade, -1);
  front->addChild(part);
  // What front answers: false lets the key go on to the next layer, true ends its way.
  bool uses = false;
  keys.setDefaultBackKeyHandler([&] { log += "default "; });
  keys.registerBackKeyHandler(part.get(), [&] {
    log += "part ";
    return false;
  });
  keys.registerBackKeyHandler(front.get(), [&] {
    log += "front ";
    return uses;
  });
  keys.registerBackKeyHandler(shade.get(), [&] {
    log += "shade ";
    return false;
  });
  keys.registerBackKeyHandler(behind.get(), [&] {
    log += "behind ";
    return true;
  });
  engine_.director().pressBackKey();
  uses = true;
  engine_.director().pressBackKey();
  // Hides shade and part as well, so none of the three is asked.
  front->setVisible(false);
  engine_.director().pressBackKey();
  behind->removeFromParent();
  engine_.director().pressBackKey();
  // The first press passes three layers and ends at behind, the second ends at front. With front
  // hidden only behind is asked, and once that is gone the default handler gets the key.
  EXPECT_EQ(log, "part front shade behind part front behind default ");
  qx_keypadHandler = nullptr;
}

TEST_F(FrameworkTest, ListenersHearOfASceneChangeWithTheNextFrame) {
  SceneManager scenes;
  qx_sceneManager = &scenes;
  std::vector<size_t> counts;
  {
    // Lives only in this block, so its end is what stops the listening.
    MMNode listener;
    scenes.hookerSceneChange(&listener, [&](const std::vector<std::string>& names) { counts.push_back(names.size()); });
    scenes.replaceScene(make<Scene>());
    EXPECT_TRUE(counts.empty());
    play(0.1f);
    auto second = make<Scene>();
    scenes.pushScene(second, 0.5f);
    // The new scene is the current one at once, even while it still fades in.
    EXPECT_EQ(scenes.getCurScene(), second.get());
    play(0.1f);
    EXPECT_LT(second->opacity(), 200);
    scenes.pushScene(make<Scene>());
    play(0.1f);
    scenes.popToSceneStackLevel(2);
    play(0.1f);
    engine_.director().popScene();  // whoever changes it
    play(0.1f);
  }
  scenes.pushScene(make<Scene>());  // nobody listens any more
  play(0.1f);
  // One entry for each change: replaced 1, pushed 2 and 3, back to 2, popped to 1. The last push
  // adds none.
  EXPECT_EQ(counts, (std::vector<size_t>{1, 2, 3, 2, 1}));
  qx_sceneManager = nullptr;
}

TEST_F(FrameworkTest, AComponentLivesWithItsNodeOnceItIsInitialised) {
  struct Counter : ComponentBase {
    int enters = 0, updates = 0, exits = 0;
    void onComponentEnter() override { ++enters; }
    void onComponentUpdate(float) override { ++updates; }
    void onComponentExit() override { ++exits; }
  };
  // silent never gets init(), so it must stay without any call although it hangs on the same node.
  auto silent = make<Counter>("silent"), counter = make<Counter>("counter");
  counter->init();
  auto node = make<MMNode>();
  node->addChild(silent);
  node->addChild(counter);
  top().addChild(node);
  play(0.1f);
  node->removeFromParent(false);
  top().addChild(node);  // it would have to be initialised again
  play(0.1f);
  EXPECT_EQ(silent->enters + silent->updates + silent->exits, 0);
  EXPECT_EQ(counter->enters, 1);
  // All three come from the first play(). Back in the tree the component gets neither an enter nor
  // an update.
  EXPECT_EQ(counter->updates, 3);
  EXPECT_EQ(counter->exits, 1);
}

}  // namespace zaro
