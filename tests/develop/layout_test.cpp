// Screens that are made of layout files: layers, scenes, message boxes, text fields and tables.
#include <set>

#include "develop/layout_controls.h"
#include "develop/layout_message_box.h"
#include "develop/layout_scene.h"
#include "develop/ui_hooker.h"
#include "engine/find.h"
#include "engine/touch.h"
#include "qx/keypad_handler.h"
#include "widgets/fixture.h"

namespace zaro {
namespace {

// Plays screens against a real engine, and those that load a layout take one small box that the
// fixture writes itself. The constructor also installs two globals, the keypad handler and the
// hooker, before a test builds its first layer, and the destructor takes them down after the
// layers are gone. A test adds a layer or shows a scene, feeds it taps, fingers or keys, and lets
// time pass with play(). Many callbacks append to a string, so one comparison checks both what was
// called and in which order.
class LayoutTest : public WidgetTest {
 protected:
  LayoutTest() {
    // The animation leave has two steps of 0.2 seconds: the first moves title to y 100 and calls
    // half, the second fades it out. Tests that count on these times or node names must change
    // together with this text.
    put("layout/box.json", R"({"size": [300, 200],
      "nodes": [{"name": "title", "kind": "text", "at": [150, 170], "text": "?"},
                {"name": "ok", "kind": "button", "at": [150, 40], "size": [80, 40], "text": "OK"},
                {"name": "yes", "kind": "button", "at": [80, 40], "size": [80, 40], "text": "Yes"},
                {"name": "no", "kind": "button", "at": [220, 40], "size": [80, 40], "text": "No"},
                {"name": "ground", "kind": "nine", "at": [150, 100], "size": [200, 40],
                 "picture": "store_innerBg1.png", "margins": [40, 40, 40, 40]}],
      "animations": {"leave": [{"node": "title", "seconds": 0.2, "to": [150, 100], "call": "half"},
                               {"node": "title", "seconds": 0.2, "opacity": 0}]}})");
    engine_.files().addSearchPath(engine_.files().writableFolder());
    // The optional is empty until this line, and emplace returns the new handler, whose address
    // the global keeps.
    qx_keypadHandler = &keys_.emplace();
    QXCCSUIHooker = &hooker_;
  }
  // The order matters: a layer that leaves is reported to the hooker, so the scenes and layers go
  // first and the globals last. Both globals point into this fixture, whose members die right
  // after this body, so neither may keep its address.
  ~LayoutTest() override {
    engine_.director().clear();
    screen().removeAllChildren();
    g_LayerManager->alertLayer->removeAllChildren();
    engine_.director().endFrame();
    qx_keypadHandler = nullptr;
    QXCCSUIHooker = nullptr;
  }
  std::optional<KeypadHandler> keys_;
  CCSUIHooker hooker_;
};

TEST_F(LayoutTest, AModalLayerKeepsTouchesAndClosesWithTheBackKey) {
  // Large enough to lie under the layers that follow, so whether a tap counts depends only on what
  // is above it.
  auto below = add(createTransparentButton(0, 0, 2000, 2000), 300, 300);
  int taps = 0;
  below->onClick([&] { ++taps; });
  auto plain = add(make<CCSNormalLayerBase>("box"), 0, 0);
  plain->setContentSize({2000, 2000});
  plain->registerTouchEvent(true);  // for the touches that it wants, and it wants none
  tap(*below);
  EXPECT_EQ(taps, 1);
  // Taken away before the modal layer comes, so that only the modal layer can be what keeps the
  // next tap from the button.
  plain->close();
  auto modal = add(make<CCSModelLayerBase>("box"), 0, 0);
  play(1);
  tap(*below);
  EXPECT_EQ(taps, 1);
  int clicks = 0;
  EXPECT_TRUE(modal->registerMenuHandler("ok", [&] { ++clicks; }));
  // A text node can't be clicked, so the handler is refused and the call returns false.
  EXPECT_FALSE(modal->registerMenuHandler("title", [] {}));
  tap(*modal->childByName("ok"));
  EXPECT_EQ(clicks, 1);
  engine_.director().pressBackKey();
  // The back key alone doesn't close a modal layer. It does so only after closeAtReturn(true), as
  // the second press shows.
  EXPECT_TRUE(modal->parent());
  modal->closeAtReturn(true);
  engine_.director().pressBackKey();
  EXPECT_FALSE(modal->parent());
}

TEST_F(LayoutTest, AnimationsRunStepByStepAndTellWhereTheyAre) {
  auto layer = add(make<CCSNormalLayerBase>("box"), 0, 0);
  std::string log;
  layer->registerAnimationCallback("half", [&] { log += "half "; });
  EXPECT_FALSE(layer->startAnimation("none"));
  EXPECT_TRUE(layer->startAnimation("leave", [&] { log += "end "; }));
  // After 0.3 seconds the first step is over and the second is halfway, so half was called and
  // title has arrived at y 100. After 0.6 both steps, 0.4 together, are done and the end callback
  // has run, once.
  play(0.3f);
  EXPECT_EQ(log, "half ");
  EXPECT_EQ(layer->childByName("title")->y(), 100);
  play(0.3f);
  EXPECT_EQ(log, "half end ");
  // A delay of zero is refused with false. One of 0.2 is accepted and has run out within the 0.3
  // seconds played next.
  EXPECT_FALSE(layer->delayToClose(0));
  EXPECT_TRUE(layer->delayToClose(0.2f));
  play(0.3f);
  EXPECT_FALSE(layer->parent());
}

// Writes down each event with its data. The data must hold a std::string, or any_cast throws; true
// tells the sender that the event was taken.
class TalkingLayer : public CCSNormalLayerBase {
 public:
  std::string heard;
  bool onLayerEvent(const std::string& event, const std::any& data) override {
    heard += event + std::any_cast<std::string>(data);
    return true;
  }
};

TEST_F(LayoutTest, LayersOfASceneKnowEachOtherAndObserversFollowThem) {
  MMNode observer;
  std::string log;
  hooker_.hookerLayerWithName("box", &observer, [&](const std::string& name, bool enters, Node&) {
    log += (enters ? "+" : "-") + name + " ";
    // A listener added while the hooker is telling its listeners must not disturb that round. It
    // isn't told of the entry during which it was added, so late appears for the first time when
    // box leaves.
    if (enters) hooker_.hookerLayer(&observer, [&](const std::string&, bool, Node&) { log += "late "; });
  });
  auto scene = make<CCSUISceneBase>();
  engine_.director().replaceScene(scene);
  auto talking = make<TalkingLayer>();
  scene->addLayer(talking);
  auto box = scene->loadLayer("box");
  EXPECT_EQ(log, "+box ");
  EXPECT_TRUE(box->sendLayerEvent("", "hello", std::string("!")));
  EXPECT_EQ(talking->heard, "hello!");
  // No layer has this name, so the answer is false. The call carries no data, which the talking
  // layer couldn't have read.
  EXPECT_FALSE(box->sendLayerEvent("nobody", "hello"));
  EXPECT_TRUE(scene->removeNode(box.get()));
  EXPECT_FALSE(scene->getLayerByName("box"));
  EXPECT_EQ(log, "+box -box late ");
  // Drops both listeners of this observer, the first and the late one. The layer loaded next
  // therefore leaves the log as it was.
  observer.releaseListeners();
  scene->loadLayer("box");
  EXPECT_EQ(log, "+box -box late ");
}

class FingerLayer : public CCSNormalLayerBase {
 public:
  std::string heard;
  bool onTouchesBegin(const std::vector<Vec2>& points) override {
    tell("+", points);
    return true;
  }
  void onTouchesMove(const std::vector<Vec2>& points) override { tell("~", points); }
  void onTouchesEnd(const std::vector<Vec2>& points) override { tell("-", points); }
  // Writes a sign and then the x of each point, cut to a whole number: two fingers that begin at
  // 10 and 90 give "+10 90 ".
  void tell(const char* what, const std::vector<Vec2>& points) {
    heard += what;
    for (Vec2 point : points) heard += toText(int64_t(point.x)) + " ";
  }
};

TEST_F(LayoutTest, ALayerFollowsSeveralFingersAndAsksItsChildrenFirst) {
  auto layer = add(make<FingerLayer>(), 0, 0);
  layer->setContentSize({500, 500});
  layer->registerTouchEvent(true, 0, true);
  auto& touches = engine_.touches();
  touches.handle(1, TouchPhase::Began, {10, 10});
  touches.handle(2, TouchPhase::Began, {90, 10});
  touches.handle(1, TouchPhase::Moved, {20, 10});
  touches.handle(1, TouchPhase::Ended, {20, 10});
  touches.handle(2, TouchPhase::Moved, {80, 10});
  // A begin or a move tells of all fingers that are down at that moment, an end only of the one
  // that lifts. So the second finger gives "+10 90 ", lifting the first gives "-20 ", and the last
  // move has 80 alone.
  EXPECT_EQ(layer->heard, "+10 +10 90 ~20 90 -20 ~80 ");
  touches.handle(2, TouchPhase::Ended, {80, 10});

  auto below = createTransparentButton(0, 0, 500, 500);
  // With order -1 the child lies behind its parent's own surface, so the layer is found first.
  // assignChildPriority() turns this round for that child, and refuses null.
  layer->addChild(below, -1);
  EXPECT_EQ(touches.nodeAt({10, 10}), layer.get());
  EXPECT_TRUE(layer->assignChildPriority(below.get()));
  EXPECT_EQ(touches.nodeAt({10, 10}), below.get());
  EXPECT_FALSE(layer->assignChildPriority(nullptr));
}

// Logs a dot for each progress report until the one that is done with a full share of 1, and
// writes the names of layers that come and go, so the log shows how these calls interleave.
class LoadingScene : public CCSUISceneBase {
 public:
  std::string log;
  void onResourceLoadProgress(bool done, float share) override { log += done && share == 1 ? "done " : "."; }
  void onUIComponentEnter(const std::string& name, CCSNormalLayerBase&) override { log += "+" + name + " "; }
  void onUIComponentExit(const std::string& name, CCSNormalLayerBase&) override { log += "-" + name + " "; }
  bool onBackKeyEvent() override {
    log += "back ";
    return true;
  }
};

TEST_F(LayoutTest, ASceneLoadsInTheBackgroundAndHearsOfItsLayersAndKeys) {
  // Declared before it is made, because the callback refers to the variable itself. It runs only
  // during play(), when the variable is long set.
  Ref<LoadingScene> scene;
  scene = make<LoadingScene>("box", [&] { scene->log += "loaded "; });
  scene->registerKeypadEvent(true, false);
  engine_.director().replaceScene(scene);
  EXPECT_EQ(scene->log, "");
  play(0.5f);
  // The layer enters between the first progress report and the last, and the callback given to the
  // constructor comes after everything else.
  EXPECT_EQ(scene->log, ".+box done loaded ");
  scene->removeLayerByName("box");
  engine_.director().pressBackKey();
  EXPECT_EQ(scene->log, ".+box done loaded -box back ");
}

TEST_F(LayoutTest, AMessageBoxAnswersOnceAndCloses) {
  auto box = make<CCSMessageBox>("box");
  std::string log;
  box->registerOkBtn("ok");
  box->registerYesBtn("yes");
  box->registerNoBtn("no");
  box->registerTitleLabel("title");
  box->setNoCallback([&] { log += "no"; });
  box->setTitle("Really?");
  // Nobody adds the box to a parent: show() puts it on the screen, and the answer takes it off
  // again.
  box->show();
  EXPECT_EQ(findShown("Really?").size(), 1u);
  // Registered like the other two buttons, yet hidden: only the no callback was set.
  EXPECT_FALSE(box->childByName("ok")->isVisible());
  tap(*box->childByName("no"));
  EXPECT_EQ(log, "no");
  EXPECT_FALSE(box->parent());
}

TEST_F(LayoutTest, APictureBecomesATextField) {
  auto layer = add(make<CCSNormalLayerBase>("box"), 0, 0);
  EXPECT_FALSE(addEditboxToNode(layer->childByName("title")));
  // Measured before the call, because the field takes the picture's place. World coordinates
  // compare the two whatever their parents are.
  Vec2 place = layer->childByName("ground")->worldRect().center();
  auto field = addEditboxToNode(layer->childByName("ground"), layer->childByName<Label>("title"));
  ASSERT_TRUE(field);
  EXPECT_EQ(field->worldRect().center(), place);
  // The label's text is shown while nothing has been typed; text() then gives only what was typed.
  EXPECT_EQ(field->shownText(), "?");
  // typeText() is static and names no field, so the one that shall receive the letters has to be
  // attached first.
  field->attach();
  TextField::typeText("abc");
  EXPECT_EQ(field->text(), "abc");
}

TEST_F(LayoutTest, ATableAsksForItsCells) {
  auto table = add(make<CCBTableView>(), 0, 0);
  // The handler reads count by reference, so a later change reaches the table when it asks again.
  // The -1 is no cell's index and means that none was touched.
  int count = 3, touched = -1;
  table->setNumberOfCellHandler([&] { return count; });
  table->setCellAtIndexHandler([](int) {
    auto cell = make<Node>();
    cell->setContentSize({320, 30});
    return cell;
  });
  table->setCellTouchedHandler([&](int index) { touched = index; });
  auto* list = table->createCCBTableView({320, 200});
  play(0.3f);
  // Three cells of 30 need 90 of the 200 points in height, so the last one exists without
  // scrolling.
  ASSERT_TRUE(list->cell(2));
  tap(*list->cell(1));
  EXPECT_EQ(touched, 1);
  count = 1;
  // Makes the table ask for the number of cells again, which is now 1.
  table->reloadData();
  EXPECT_EQ(list->count(), 1);
}

}  // namespace
}  // namespace zaro
