/*
 * Sets up two screens for trying things out: a table of item icons, and a stage on which one
 * widget at a time is shown. exercises() pairs names with member functions, so a caller can start
 * an exercise without knowing its class. Except for the popup and the pause layer, an exercise
 * asks stage() for a fresh node, which drops the widgets of the one before, and hangs its own
 * there. What the widgets report goes to the log or to a floating message. The back button of the
 * second screen leads into a fight with the player's own heroes.
 */
#include "develop/test_screens.h"

#include "base/log.h"
#include "base/property_vo.h"
#include "base/text.h"
#include "battle/hud/battle_end_items.h"
#include "battle/hud/battle_ui.h"
#include "develop/layout_controls.h"
#include "engine/action.h"
#include "features/tasks/task_update_hint.h"
#include "model/drag_manager.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/lists.h"
#include "services/services.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "tables/sql_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/drop.h"
#include "widgets/portrait.h"
#include "widgets/side_tabs.h"
#include "widgets/star_panel.h"
#include "widgets/tips.h"

namespace zaro {
namespace {

// The table shows at most 40 * 6 = 240 items, however many item_info has.
constexpr int kRows = 40, kItems = 6;
// Side of a square place in the row; the row height and the table width are derived from it too.
constexpr float kStep = 60;

// One row of the table. Row 2 takes the items with the indexes 12 to 17.
class PackItemBox : public MMNode {
 public:
  void ctor(const RowList& items, int row) {
    setContentSize({kStep * kItems, kStep});
    for (int i = 0; i < kItems; ++i) {
      size_t index = size_t(row * kItems + i);
      // Items may run out before the rows do. With 20 items, row 3 shows the indexes 18 and 19 and
      // stops here, and the rows after it stay blank.
      if (index >= items.size()) return;
      auto item = make<MMPropItem>(int(items[index].integer("entry")));
      // Brings the icon down to 54 units, which leaves a gap of 6 to its neighbour.
      item->setScale((kStep - 6) / MMDropItem::kSize);
      item->setPosition(kStep * float(i), 0);
      addChild(item);
    }
  }
};

// Tells the log what becomes of a record's value.
enum class TestKey { hp, Count };
using TestRecord = PropertyVO<TestKey>;

// Listens to the record for exactly as long as the node lives, and holds a reference so that the
// record can't go first.
class TestMMPropertyNode : public MMNode {
 public:
  void ctor(const Ref<TestRecord>& record) {
    record_ = record;
    // The handler gets a bare pointer: with a Ref the record would own a handler that owns the
    // record, and neither would ever be freed.
    record->addPropertyChangeHandle(this, [record = record.get()](TestRecord::Changes changes) {
      // A change brings only the old value along; the new one is read from the record.
      for (auto& change : changes) trace("[test] hp %g -> %g", change.old, record->getValue(change.key));
    });
  }
  // Others may still hold the record, so the handler has to be taken off before the node is gone.
  ~TestMMPropertyNode() override { record_->removePropertyChangeHandle(this); }

 private:
  Ref<TestRecord> record_;
};

// A light under each finger, and one that goes to the last of them, first along both sides.
class FingerLayer : public CCSNormalLayerBase {
 public:
  void ctor() {
    CCSNormalLayerBase::ctor();
    setContentSize({960, 420});
    // The stage's origin is the middle of the screen, so an anchor in the middle centres the layer
    // there.
    setAnchor(0.5f, 0.5f);
    addChild(make<ColorRect>(contentSize(), C3_DARK, 120.f));
    follower_ = createSprite(g_load_ui + "img/img_star_light.png", width() / 2, height() / 2);
    // Lies above the lights, which are added later with the default order.
    addChild(follower_, 1);
    registerTouchEvent(true, 0, true);
    // Without this update() isn't called and the follower never leaves the middle.
    scheduleUpdate();
  }

 protected:
  bool onTouchesBegin(const std::vector<Vec2>& world) override {
    show(world);
    return true;
  }
  void onTouchesMove(const std::vector<Vec2>& world) override { show(world); }
  // Takes all the lights away but leaves goal_, so the follower still finishes its way to the last
  // point.
  void onTouchesEnd(const std::vector<Vec2>&) override { show({}); }
  void update(float) override {
    // The elapsed time isn't used, so the follower's speed goes with the frame rate. Before the
    // first touch there is no goal and it rests.
    if (goal_) follower_->setPosition(moveToward2(follower_->position(), *goal_, 8).position);
  }

 private:
  // Draws the lights anew for each event instead of moving them, so their number always fits the
  // points given. As goal_ is overwritten for each point, the last one wins; an empty list leaves
  // it as it was.
  void show(const std::vector<Vec2>& points) {
    for (auto& light : std::exchange(lights_, {})) light->removeFromParent();
    for (Vec2 point : points) {
      // Touches come in world coordinates, while the lights and the follower are children of this
      // layer.
      goal_ = toLocal(point);
      addChild(lights_.emplace_back(createSprite(g_load_ui + "img/img_star_light.png", goal_->x, goal_->y)));
    }
  }
  Ref<Sprite> follower_;
  // Kept only so that the next event can remove them.
  std::vector<Ref<Sprite>> lights_;
  // Empty until the first touch, and never emptied again.
  std::optional<Vec2> goal_;
};

}  // namespace

void TestUI::ctor(const OpenArgs& data) {
  constexpr Size kWindow{460, 600};
  BaseUI::ctor(data, {.background = "", .backgroundSize = kWindow, .title = "TestUI"});
  auto table = make<CCBTableView>();
  table->setName("ItemPanel");
  table->setPosition(50, 50);
  table->setCellSize({kStep * kItems, kStep});
  table->setNumberOfCellHandler([] { return kRows; });
  RowList items;
  g_SqlManager->getTable("item_info", items);
  // The handler outlives this constructor, so it keeps its own copy of the rows.
  table->setCellAtIndexHandler([items](int index) { return make<PackItemBox>(items, index); });
  // Comes after the cell size and both handlers are set. A height of 470 has room for not quite
  // eight rows of 60, so the list has to scroll.
  table->createCCBTableView({kStep * kItems, 470});
  addChild(table);
}

void TestUI2::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "", .backgroundSize = {1000, 560}, .backButton = true});
  setTitle2("测试标题", "sign_title_bg.png");
}

// Replaces the usual way back: a fight is put together and opened at once.
void TestUI2::onBackHandler() {
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::GOLD_TRY;
  fight->levelEntry = 1000000;
  fight->played = true;
  fight->run = FightData::Run::Unheard;
  // Entry of a hero and the place where he stands. One the player doesn't own is left out.
  constexpr std::pair<int, int> heroes[] = {{310000, 1}, {300000, 4}};
  for (auto [entry, place] : heroes) {
    if (ClientHero* hero = g_roleData->getHeroByEntry(entry))
      fight->attacker.push_back({.info = Ref<ClientHero>(hero), .pos = place});
  }
  // With neither of the two, the player's first hero stands in at place 1, so the side isn't empty
  // as long as he owns any.
  if (fight->attacker.empty() && !g_roleData->heroes.empty())
    fight->attacker.push_back({.info = g_roleData->heroes.front(), .pos = 1});
  if (ClientAngel* angel = g_roleData->getAngelByEntry(600000))
    fight->attacker.push_back({.info = OwnAngel{angel->angel_entry}, .pos = kAngelSlot});
  g_systemEventManager->openFight(fight);
}

// --- single widgets

const std::vector<TestUI2::Exercise>& TestUI2::exercises() {
  // The functions are private, but their addresses are taken inside the class, so a caller can run
  // them through the public Exercise. A new exercise can be started through this list only once it
  // has an entry here. The list is built at the first call and then shared.
  static const std::vector<Exercise> all{
      {"testPropertyNode", &TestUI2::testPropertyNode}, {"testPropItem", &TestUI2::testPropItem},
      {"testAnimation", &TestUI2::testAnimation},       {"testEffect", &TestUI2::testEffect},
      {"initStarPanel", &TestUI2::initStarPanel},       {"testResNum", &TestUI2::testResNum},
      {"testHeroItem", &TestUI2::testHeroItem},         {"testFloatText", &TestUI2::testFloatText},
      {"testTaskHint", &TestUI2::testTaskHint},         {"testTip", &TestUI2::testTip},
      {"testTopLayer", &TestUI2::testTopLayer},         {"testDrag", &TestUI2::testDrag},
      {"initTabGroup", &TestUI2::initTabGroup},         {"initTabGroup2", &TestUI2::initTabGroup2},
      {"testBattlePause", &TestUI2::testBattlePause},   {"testLevelInfo", &TestUI2::testLevelInfo},
      {"testEditbox", &TestUI2::testEditbox},           {"testTable", &TestUI2::testTable},
      {"testTouches", &TestUI2::testTouches},           {"testWinPos", &TestUI2::testWinPos},
      {"testSignAward", &TestUI2::testSignAward}};
  return all;
}

// An award of a whole month's sign-ins, with a check mark once it is taken. Its position is its middle.
class SignFullAwardItem : public MMNode {
 public:
  // Must come before setStyle(), which uses both nodes made here.
  void registData(const DropRecord& award, int position) {
    constexpr float half = MMDropItem::kSize / 2;
    icon_ = make<MMDropItem>(award);
    icon_->setName("fullAwardItem" + toText(position));
    // The icon is placed by its corner; moving it back by half its size puts its middle on the
    // node's origin.
    icon_->setPosition(-half, -half);
    addChild(icon_);
    check_ = add_img(g_load_ui + "sign_check.png", "", 0, 0, this);
  }
  // Gives three looks: bright when the award can be had, dark when it can't yet, dark with the
  // mark when it is taken. A taken award is dark whatever enabled says.
  void setStyle(bool isSigned, bool enabled) {
    check_->setVisible(isSigned);
    icon_->dark(isSigned || !enabled);
  }

 private:
  Ref<MMDropItem> icon_;
  Ref<Node> check_;
};

// Its place is the middle of the screen.
Node& TestUI2::stage() {
  // The old node takes the last exercise's widgets and their timers with it. As each call does
  // this, a function that adds several widgets must keep the reference from one call, and not use
  // it after another.
  if (stage_) stage_->removeFromParent();
  stage_ = make<MMNode>();
  stage_->setPosition(width() / 2, height() / 2);
  addChild(stage_);
  return *stage_;
}

void TestUI2::testPropertyNode() {
  Ref<TestRecord> record(new TestRecord);
  stage().addChild(make<TestMMPropertyNode>(record));
  // The node already listens by now, so the log gets a line that ends in 1.
  record->setValue(TestKey::hp, 1);
}

void TestUI2::testPropItem() { stage().addChild(make<MMDropItem>(DropRecord{ITEM_TYPE, 1300, 10})); }

void TestUI2::testAnimation() {
  static constexpr const char* actions[] = {ActionType::IDLE, ActionType::MOVE, ActionType::ATTACK, ActionType::SKILL,
                                            ActionType::WIN};
  Node& place = stage();
  for (int i = 0; i < 5; ++i) {
    auto figure = createArmature("avt/hero1/205000");
    // The scales run from 0.6 to 1.4, and the places from -260 to 260.
    figure->setScale(0.6f + 0.2f * float(i));
    figure->setPosition(130 * float(i - 2), -80);
    figure->playAnimation(actions[0], true);
    // Each figure counts for itself. The counter goes up before it is used, so the first tick
    // plays MOVE, and the fifth is back at IDLE. The 5 must match the number of actions. The
    // pointer is bare because the figure owns this timer.
    figure->schedule([figure = figure.get(), next = 0]() mutable { figure->playAnimation(actions[++next % 5], true); },
                     2);
    place.addChild(figure);
  }
}

void TestUI2::testEffect() {
  Node& place = stage();
  // The timer belongs to the stage it draws on and ends with it, so holding the stage by reference
  // is enough.
  place.schedule(
      [&place] {
        Vec2 at{float(randomBetween(-300, 300)), float(randomBetween(-150, 150))};
        playEffect(place, "uplevel_explorer_effect", "effect", at);
      },
      1);
}

void TestUI2::initStarPanel() {
  auto stars = make<MMStarPanel>(0, StarStyle{.max = g_heroMaxStar});
  stars->schedule(
      [stars = stars.get(), step = 1]() mutable {
        // Turns round before a step would leave the range. With a maximum of 5 the panel goes 4,
        // 5, 4 and so on down to 0, then up again.
        if (int now = stars->getStar(); now + step < 0 || now + step > g_heroMaxStar) step = -step;
        stars->setStar(stars->getStar() + step);
      },
      1);
  stage().addChild(stars);
}

void TestUI2::testSignAward() {
  Node& place = stage();
  for (int i = 0; i < 3; ++i) {  // to be had, not yet, taken
    auto award = make<SignFullAwardItem>();
    award->registData({ITEM_TYPE, 1300, 10}, i + 1);
    award->setStyle(i == 2, i == 0);
    award->setPosition(130 * float(i - 1), 0);
    place.addChild(award);
  }
}

void TestUI2::testResNum() { stage().addChild(make<ResIconNum>(COST_COIN_TYPE, g_roleData->player.gold)); }

void TestUI2::testHeroItem() { stage().addChild(make<MMHeroItem>(HeroFace(102000, g_startQuality, 1))); }

void TestUI2::testFloatText() {
  auto button = createButton(g_load_ui + "btn_green.png", "", {}, "test_float", "floatMsg");
  button->setOnClickHandlerWithSound([] { g_alertManager->floatMsg("floatMsg", C3_RED); });
  stage().addChild(button);
}

void TestUI2::testTaskHint() {
  Node& place = stage();
  auto hint = make<TaskUpdateHint>();
  // Undoes the stage's offset, so the hint's origin lies on the world's origin and not in the
  // middle.
  hint->setPosition(place.toLocal({}));
  place.addChild(hint);
  // Sends the change for the first event whose push is 1 and stops there. If there is none,
  // nothing is sent.
  for (auto& task : g_roleData->events)
    if (task.vo.integer("push") == 1) return dispatchEvent(INFO_TASK_CHANGE, {.entry = task.entry});
}

void TestUI2::testTip() {
  auto label = createMMLabel("tip", 40);
  label->setName("test_tip");
  setPressTip(*label, [] { return make<TipText>("TipText"); });
  stage().addChild(label);
}

void TestUI2::testTopLayer() {
  // The popup goes to the top layer and not on the stage, so starting another exercise doesn't
  // clear it. Its own close button is off; the green one below takes it away.
  auto popup =
      make<BaseUI>(OpenArgs(), WindowOptions{.background = "", .backgroundSize = {420, 260}, .closeButton = false});
  popup->isPopup = true;
  auto back = createButton(g_load_ui + "btn_green.png", "", {210, 130}, "test_top_close", "remPopUI");
  back->setOnClickHandlerWithSound([] { g_uiLayer->getTopLayer().remPopUI(); });
  popup->addChild(back);
  g_uiLayer->getTopLayer().addPopUI(popup);
}

void TestUI2::testDrag() {
  // Sender and receiver have to name the same kind. Being static, it can be used in the touch
  // handler without a capture.
  static constexpr char kind[] = "test";
  Node& place = stage();
  auto target = make<MMHeroItem>(HeroFace(100000, g_startQuality, 1));
  target->setPosition(160, 0);
  target->setName("test_target");
  place.addChild(target);
  g_dragManager->addReceiveDrag(target.get(), kind,
                                [](Node*, const DragManager::Load&) { g_alertManager->floatMsg("received"); });
  auto source = make<MMHeroItem>(HeroFace(102000, g_startQuality, 1));
  source->setPosition(-160, 0);
  source->setName("test_source");
  // Carries one touch through the whole drag: start, update, end. The pointer is bare since the
  // item owns this handler.
  source->setTouchHandler([source = source.get()](TouchPhase phase, Vec2 at) {
    if (phase == TouchPhase::Began) {
      // A second item is made to travel with the finger; the source itself stays where it is.
      g_dragManager->startDrag(make<MMHeroItem>(HeroFace(102000, g_startQuality, 1)), {.sender = source, .object = {}},
                               kind, at);
    } else if (phase == TouchPhase::Moved) {
      g_dragManager->updateDrag(at);
    } else {
      // Takes every phase other than Began and Moved, so a touch that is broken off doesn't leave
      // a drag open.
      g_dragManager->endDrag(at);
    }
    return true;
  });
  place.addChild(source);
}

void TestUI2::initTabGroup() {
  // The new index comes first in the call, but the log prints the old one first.
  auto tabs = make<MMSTabGroup>(0.f, 0.f, [](int now, int before) { trace("[test] tab %d -> %d", before, now); });
  for (int i = 1; i <= 3; ++i) {
    tabs->addTab(createButton(g_load_ui + "btn/bag_tab.png", "", {}, "test_tab_" + toText(i), toText(i), 26,
                              g_load_ui + "btn/bag_tab_on.png"),
                 130 * float(i - 2), 0);
  }
  // Selected only when all three tabs are in the group.
  tabs->setSelectIndex(1);
  stage().addChild(tabs);
}

void TestUI2::initTabGroup2() {
  auto tabs = make<SideTabs>(std::vector<std::string>{"1", "2", "3"},
                             [](int now, int before) { trace("[test] side tab %d -> %d", before, now); });
  tabs->setSelectIndex(1);
  stage().addChild(tabs);
}

void TestUI2::testBattlePause() {
  // The first answer leaves for the main scene, the second does nothing. No fight is needed to see
  // the layer.
  make<BattlePauseLayer>([] { g_systemEventManager->openScene(SCENE_MAIN); }, [] {})->show();
}

void TestUI2::testLevelInfo() {
  auto item = make<BattleEndHeroItem>(HeroFace(100000, 4, 3), ExpChange{.level = 11, .learns = false});
  // Shows a rise from level 11, the one given at construction, to level 12.
  item->showLevelInfo({.level = 11, .newLevel = 12, .newExp = 400});
  item->setPosition(stage().width() / 2, stage().height() / 2);
  stage().addChild(item);
}

void TestUI2::testEditbox() {
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {400, 60}, {0, 0});
  ground->setAnchor(0.5f, 0.5f);
  ground->setName("test_editbox");
  stage().addChild(ground);
  auto box = make<CCBEditbox>();
  box->setOnAcquireFocusHandler([] { trace("[test] the field has the keyboard"); });
  box->setOnLoseFocusHandler([] { trace("[test] the field has lost the keyboard"); });
  box->setOnTextChangedHandler([] { trace("[test] another text"); });
  box->setOnReturnKeyHandler([] { trace("[test] return"); });
  box->createWithScale9Sprite(ground.get(), createMMLabel("...", 26).get());
}

// The cell under the finger is bright; letting go fills the table anew.
void TestUI2::testTable() {
  auto table = make<CCBTableView>();
  // Shared by two handlers that live on after this function, hence on the heap.
  auto touched = std::make_shared<int>(0);
  // Half of the view's 320 by 300, to centre it on the stage. Ten cells of 30 fill that height
  // exactly.
  table->setPosition(-160, -150);
  table->setNumberOfCellHandler([] { return 10; });
  table->setCellAtIndexHandler([touched](int index) {
    auto cell = make<MMNode>();
    cell->setContentSize({320, 30});
    cell->setName("test_cell_" + toText(index));
    // The colour is settled when the cell is made, so a new choice shows only after a reload.
    // After a tap on 3, cell 3 turns orange and the one chosen before turns dark.
    cell->addChild(make<ColorRect>(Size{320, 28}, index == *touched ? C3_ORANGE : C3_DARK, 200.f));
    cell->addChild(createMMLabel(toText(index), 20, {160, 14}));
    return cell;
  });
  table->setCellTouchBeginHandler([](int index) { return index > 0; });  // the first one can't be chosen
  table->setCellTouchedHandler([touched](int index) { *touched = index; });
  // The reload waits for a later tick, because it would otherwise replace the cells while the
  // table is still busy with the touch on one of them.
  table->setCellTouchEndHandler(
      [table = table.get()](int) { table->performWithDelay([table] { table->reloadData(); }, 0); });
  table->setCellRecycleHandler([](Node& cell) { trace("[test] %s goes", cell.name().c_str()); });
  table->createCCBTableView({320, 300});
  stage().addChild(table);
}

void TestUI2::testTouches() { stage().addChild(make<FingerLayer>()); }

void TestUI2::testWinPos() {
  constexpr Size kBox{120, 40};
  Node& place = stage();
  for (const char* where : {"left_t", "left_c", "left_b", "right_t", "right_c", "right_b", "top_c", "bottom_c"}) {
    auto label = createMMLabel(where, 24);
    // The helper's result counts from the middle of the screen, so that is added first; the sum is
    // then turned into the stage's coordinates. kBox stands for the size of every label, whatever
    // its text.
    label->setPosition(place.toLocal(g_gameManager->screenCenter() + getContentToWinPos(kBox, where)));
    place.addChild(label);
  }
}

}  // namespace zaro
