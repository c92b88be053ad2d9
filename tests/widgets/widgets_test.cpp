// What the widgets promise to the screens.
#include "engine/action.h"
#include "engine/find.h"
#include "engine/touch.h"
#include "fixture.h"
#include "model/reward_name.h"
#include "proto/login.pb.h"
#include "widgets/chat_bubble.h"
#include "widgets/chat_text.h"
#include "widgets/dialog.h"
#include "widgets/entrance_stage.h"
#include "widgets/masks.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/mm_tab_group.h"
#include "widgets/mm_task_list_view.h"
#include "widgets/number_picker.h"
#include "widgets/reward_panel.h"
#include "widgets/scroll_arrows.h"
#include "widgets/shaker.h"
#include "widgets/spend.h"
#include "widgets/star_panel.h"
#include "widgets/tips.h"

namespace zaro {

using WidgetsTest = WidgetTest;

// An empty node of a known size, so that tests can reckon positions without any picture.
static Ref<Node> box(float width, float height) {
  auto node = make<MMNode>();
  node->setContentSize({width, height});
  return node;
}

TEST_F(WidgetsTest, AHeldButtonTakesNoClickUntilTheLastHolderLetsGo) {
  auto button = add(createTransparentButton(0, 0, 100, 50), 300, 300);
  int clicks = 0;
  // Without a cool time, a tap that follows another at once is not swallowed for that reason, and
  // the counts below depend on holding and enabling alone.
  button->setCoolTime(0);
  button->setOnClickHandlerWithSound([&] { ++clicks; }, "");
  auto first = button->hold(), second = button->hold();
  // Two holders exist; when the first lets go, the second still keeps the button from taking
  // clicks.
  first = nullptr;
  tap(*button);
  EXPECT_EQ(clicks, 0);
  // Disabled while held: the last holder's release must not enable it again, or the next tap would
  // count.
  button->setEnabled(false);  // sold out, as the reply tells
  second = nullptr;
  tap(*button);
  EXPECT_EQ(clicks, 0);
  button->setEnabled(true);
  tap(*button);
  EXPECT_EQ(clicks, 1);
  // The holder outlives its button here. Letting go must then do nothing, rather than reach for a
  // node that is gone.
  auto third = button->hold();
  button->removeFromParent();
  button = nullptr;
  play(0.1f);
  third = nullptr;  // the button has gone before its request
}

TEST_F(WidgetsTest, ASpendingButtonComesBackWhenItsRequestFails) {
  // This manager was never connected, so a request fails at once and is reported as lost.
  MMNetManager socket;
  g_socketManager = &socket;
  auto button = add(createTransparentButton(0, 0, 100, 50), 300, 300);
  button->setCoolTime(0);
  int asked = 0, lost = 0;
  button->setOnClickHandlerWithSound(
      [&] {
        ++asked;
        spend<proto::ServerAddressRes>(*button, proto::ServerAddressReq(), nullptr, {},
                                       [&](const RequestFailure& failure) { lost += failure.lost; });
      },
      "");
  tap(*button);
  tap(*button);
  // The second tap reaches the handler because the first failure has let go of the button. Were it
  // still held, asked would stay at 1.
  EXPECT_EQ(asked, 2);
  EXPECT_EQ(lost, 2);
  // The manager is local to this test, so the global must not point at it any longer when it goes.
  g_socketManager = nullptr;
}

// Tabs are numbered from 1, and 0 stands for no selection. The listener gets the new and the
// former number; the same number twice reports a tap on a disabled tab.
TEST_F(WidgetsTest, TabsTellTheirChangesAndRefusals) {
  std::vector<std::pair<int, int>> told;
  auto tabs = add(make<MMSTabGroup>(0.f, 0.f, [&](int now, int before) { told.push_back({now, before}); }), 0, 0);
  for (int i = 0; i < 3; ++i) tabs->addTab(createTransparentButton(0, 0, 80, 40), 100 + float(i) * 100, 100);
  using Told = std::vector<std::pair<int, int>>;
  tabs->setSelectIndex(1);
  // Neither the tap on the selected tab nor the numbers 0 and 4, outside 1 to 3, tell anything, so
  // a single change is left. Exchanging told for an empty list starts the next part afresh.
  tap(*tabs->getTab(1));
  tabs->setSelectIndex(0);
  tabs->setSelectIndex(4);
  EXPECT_EQ(std::exchange(told, {}), (Told{{1, 0}}));
  tabs->setTabAble(2, false);
  tap(*tabs->getTab(2));
  EXPECT_EQ(std::exchange(told, {}), (Told{{2, 2}}));
  EXPECT_EQ(tabs->getSelectIndex(), 1);
  tap(*tabs->getTab(3));
  // With true, the selection changes silently: the list below has the tap on tab 3 but not this
  // step back to 1.
  tabs->setSelectIndex(1, true);
  EXPECT_EQ(std::exchange(told, {}), (Told{{3, 1}}));
  // Removing the selected tab leaves none selected, and the tabs behind it move up: the former
  // third is now number 2.
  tabs->removeTabAtIndex(1);
  EXPECT_EQ(tabs->getSelectIndex(), 0);
  tap(*tabs->getTab(2));
  EXPECT_EQ(told, (Told{{2, 0}}));
}

// The view is 400 high and cells are 100, so four are in view. Cells are made one a frame, and
// scrolling decides which come next.
TEST_F(WidgetsTest, AListMakesOneCellAFrameThoseInViewFirst) {
  auto list = add(createListView(0, 0, 300, 400), 0, 0);
  list->setCellSize({300, 100});
  std::vector<int> made;
  int complete = 0;
  list->onLoadComplete([&] { ++complete; });
  std::vector<int> items(20);
  auto maker = [&](int, int index) {
    made.push_back(index);
    return box(300, 100);
  };
  list->reloadByData(items, maker);
  play(2 / 30.f);
  EXPECT_EQ(made, (std::vector<int>{0, 1}));
  // After the jump, the next cell must be one near 15 and not number 2, which is next in order but
  // out of view.
  list->showCell(15);
  play(1 / 30.f);
  EXPECT_GE(made.back(), 12);
  // 2, 1 and 17 frames make the 20 cells. Completion is told one frame later, which is why
  // complete is still 0 here.
  play(17 / 30.f);
  EXPECT_EQ(made.size(), 20u);
  EXPECT_EQ(complete, 0);
  play(1 / 30.f);
  EXPECT_EQ(complete, 1);

  made.clear();  // a new load ends the old one
  list->reloadByData(items, maker);
  // The load above is replaced before it has made a cell, so it neither adds to made nor reports
  // completion. With false, the cells are made at once instead of one a frame.
  list->reloadByData(std::vector<int>{1, 2}, maker, false);
  play(0.2f);
  EXPECT_EQ(made, (std::vector<int>{0, 1}));
  EXPECT_EQ(complete, 2);
  // An empty load reports no completion: complete stays at 2.
  list->reloadByData(std::vector<int>{}, maker);
  play(0.1f);
  EXPECT_EQ(complete, 2);
}

TEST_F(WidgetsTest, ListCellsStandInRowsFromTheTopAndCloseUp) {
  auto list = add(createListView(0, 0, 600, 400), 0, 0);
  list->setRowNum(3);
  list->load(
      7, [](int) { return box(200, 100); }, false);
  // Three cells of 200 share a row of 600, and the top row stands at 400 - 100 - 10 = 290. Cell 4
  // is second in the second row, so it is at 200, 190; cell 6 begins the third row.
  EXPECT_EQ(list->cell(0)->position(), (Vec2{0, 290}));
  EXPECT_EQ(list->cell(4)->position(), (Vec2{200, 190}));
  EXPECT_EQ(list->cell(6)->position(), (Vec2{0, 90}));
  Node *third = list->cell(2), *last = list->cell(6);
  // Index 99 does not exist and is passed over, as is the empty list after it; two of the seven
  // cells go.
  list->removeCell({0, 1, 99});
  list->removeCell({});
  // The remaining cells slide to their places, so time must pass first. Former cell 2 is then
  // first, and former cell 6 has index 4, the second place in the second row.
  play(0.4f);
  EXPECT_EQ(list->count(), 5);
  EXPECT_EQ(third->position(), (Vec2{0, 290}));
  EXPECT_EQ(last->position(), (Vec2{200, 190}));
  list->appendCell(box(200, 100));
  EXPECT_EQ(list->cell(5)->position(), (Vec2{400, 190}));
  // 18 cells make six rows, 600 high in a view of 400. The content grows downwards, and the first
  // row keeps its place on the screen.
  for (int i = 0; i < 12; ++i) list->appendCell(box(200, 100));
  EXPECT_EQ(list->cell(0)->worldRect().y, 290) << "the top stays in view";
}

TEST_F(WidgetsTest, TaskRowsSlideToTheirNewPlaces) {
  auto list = add(make<MMTaskListView>(Size{600, 200}), 0, 0);
  list->load(
      4, [](int) { return box(600, 100); }, false);
  Node *a = list->cell(0), *b = list->cell(1), *c = list->cell(2), *d = list->cell(3);
  // Reads the order from the positions on the screen, topmost first, and not from the list's
  // indices, since the two differ while rows slide.
  auto order = [&] {
    std::vector<Node*> rows{a, b, c, d};
    std::sort(rows.begin(), rows.end(), [](Node* one, Node* other) { return one->y() > other->y(); });
    return rows;
  };
  // changeCellPos() puts the row in its place at once, while changeCellPos2() lets it slide there
  // within the 1.1 seconds below.
  list->changeCellPos(0, 2);
  EXPECT_EQ(order(), (std::vector{b, c, a, d}));
  list->changeCellPos2(3, 0);
  EXPECT_EQ(order(), (std::vector{b, c, a, d})) << "still on their way";
  play(1.1f);
  EXPECT_EQ(order(), (std::vector{d, b, c, a}));

  bool gone = false;
  // Index 1 is b by now. The callback comes when the row is gone, and c has then closed up to
  // right below d.
  list->removeCellByIndex(1, [&] { gone = true; });
  play(1.1f);
  EXPECT_TRUE(gone);
  EXPECT_EQ(list->cell(1), c);
  EXPECT_EQ(d->y() - c->y(), 100);
  Ref<Node> other = box(600, 100);
  // The replacement takes over index 0 and the place of d, still one row height above c.
  list->replaceCellByIndex(0, [&] { return other; });
  play(0.6f);
  EXPECT_EQ(list->cell(0), other.get());
  EXPECT_EQ(other->y() - c->y(), 100);
}

// Six cells of 100 stand in a view of 300, so at the start there is more to the right and nothing
// to the left.
TEST_F(WidgetsTest, ArrowsShowWhereAListGoesOnWhileItIsShown) {
  auto list = add(createListView(200, 200, 300, 100), 200, 200);
  list->setDirection(ScrollView::Direction::Horizontal);
  list->setCellSize({100, 100});
  list->load(
      6, [](int) { return box(100, 100); }, false);
  addScrollArrows(*list);
  // The arrows are children of the screen and not of the list, and they follow it with the frames;
  // hence the short play before each look.
  auto arrows = [&] {
    play(0.1f);
    return std::pair(screen().childByName("scroll_left")->isVisible(),
                     screen().childByName("scroll_right")->isVisible());
  };
  EXPECT_EQ(arrows(), std::pair(false, true));
  list->scrollToPercent(100);
  EXPECT_EQ(arrows(), std::pair(true, false));
  // As siblings of the list, the arrows would not vanish along with it; they have to be hidden by
  // themselves.
  list->setVisible(false);
  EXPECT_EQ(arrows(), std::pair(false, false));
}

TEST_F(WidgetsTest, AScrollPanelGrowsWithItsContent) {
  auto panel = add(make<MMScrollPanel>(0.f, 0.f, 300.f, 500.f), 0, 0);
  auto low = box(300, 100), high = box(300, 100), stranger = box(300, 100);
  panel->addContent(low);
  // The content is at least as high as the panel: 100 of content still gives 500. A box at 600
  // with a height of 100 then raises it to 700.
  EXPECT_EQ(panel->getScrollMaxL(), 500);
  high->setY(600);
  panel->addContent(high);
  EXPECT_EQ(panel->getScrollMaxL(), 700);
  EXPECT_EQ(panel->getScrollY(), panel->getScrollTopPos()) << "its top is in view";
  // A node that was never added changes nothing when removed.
  panel->removeContent(stranger.get());
  EXPECT_EQ(panel->getScrollMaxL(), 700);
  panel->clearListHdr();
  auto first = box(300, 100), second = box(300, 600);
  // addScrollNode() stacks from the top down: the first box ends at 500 - 100 = 400. The second,
  // 20 below and 600 high, ends at 400 - 20 - 600 = -220, while the first keeps its place.
  panel->addScrollNode(first);
  EXPECT_EQ(first->worldRect().y, 400);
  panel->addScrollNode(second, 20);
  EXPECT_EQ(first->worldRect().y, 400);
  EXPECT_EQ(second->worldRect().y, -220);
  panel->removeContent(second.get());
  auto third = box(300, 50);
  panel->addScrollNode(third, 10);
  // With the second box gone, stacking goes on below the first: 400 - 10 - 50 = 340.
  EXPECT_EQ(third->worldRect().y, 340) << "right below the first one";
}

// A target above 1 means full laps and a rest. From 0.3 to 2.5 the bar passes 1 and 2, so it
// counts two laps and shows 0.5.
TEST_F(WidgetsTest, ABarCountsItsLaps) {
  std::string fill = g_load_ui + "bar/bar_1.png", ground = g_load_ui + "bar/bar_bg.png";
  struct Case {
    float from, to;
    bool zeroAtLap;
    int laps;
    float shown;
  };
  // zeroAtLap decides what an exactly full bar means: without it, going to 1 shows a full bar and
  // no lap; with it, one lap and an empty bar. From 0.5 to 3 it makes three laps and ends at 0.
  // Going down counts no lap.
  for (Case c : {Case{0, 1, false, 0, 1},
                 {0, 1, true, 1, 0},
                 {0.3f, 2.5f, false, 2, 0.5f},
                 {0.8f, 0.2f, false, 0, 0.2f},
                 {0.5f, 3, true, 3, 0}}) {
    auto bar = add(make<MMProcessBar>(ground, fill), 200, 200);
    int laps = 0, finished = 0;
    bar->setProgress2(c.from, {.zeroAtLap = true});
    bar->setProgress2(c.to,
                      {.speed = 2, .finished = [&] { ++finished; }, .lap = [&] { ++laps; }, .zeroAtLap = c.zeroAtLap});
    play(0.6f);
    EXPECT_EQ(laps, c.laps) << c.from << " to " << c.to;
    EXPECT_NEAR(bar->rate(), c.shown, 0.01f) << c.from << " to " << c.to;
    EXPECT_EQ(finished, 1);
    // A maximum of 0 must give a rate of 0 and not the result of a division by zero.
    bar->setProgress(3, 0);
    EXPECT_EQ(bar->rate(), 0);
  }
}

TEST_F(WidgetsTest, AnExperienceBarPassesLevelsAndTakesMoreOnTheWay) {
  auto bar = add(make<MMProgressBar>(g_load_ui + "bar/bar_bg.png", g_load_ui + "bar/bar_1.png"), 200, 200);
  // Gives the maximum of the level after the one with this maximum; 0 says that there is no
  // further level.
  auto next = [](int64_t maximum) { return maximum == 100 ? 120 : 0; };
  bar->setPercent(0, 100);
  // 150 points fill the level of 100, and the 50 left over count towards the next one of 120.
  bar->setProgress(150, 100, next);
  play(0.5f);
  EXPECT_FALSE(bar->isAnim());
  EXPECT_EQ(bar->curNum(), 50);
  EXPECT_EQ(bar->maxNum(), 120);
  bar->setProgress(60, 120, next);
  play(0.2f);
  // Added while the bar may still be moving: the 20 go on top of the target 60, not on top of what
  // is shown at that moment.
  bar->addProgress(20);
  play(0.5f);
  EXPECT_EQ(bar->curNum(), 80);
  bar->setProgress(500, 120, next);  // beyond the last level
  play(0.5f);
  // After the level of 120 there is none, so the rest is dropped and the bar stops one short of
  // full.
  EXPECT_EQ(bar->curNum(), 119);
}

TEST_F(WidgetsTest, ATipLastsAsLongAsTheFingerRests) {
  auto list = add(createListView(0, 0, 300, 300), 200, 100);
  // With false, all cells exist at once, so cell 1 can be touched without a frame in between.
  list->load(
      5,
      [](int) {
        return make<MMDropItem>(DropRecord{COST_COIN_TYPE, 0, 5});
      },
      false);
  Vec2 at = list->cell(1)->worldRect().center();
  touch(TouchPhase::Began, at);
  ASSERT_TRUE(g_tipsManager->tip());
  Rect tip = g_tipsManager->tip()->worldRect();
  EXPECT_FALSE(tip.contains(at)) << "the finger hides the tip";
  EXPECT_TRUE(tip.x >= 0 && tip.y >= 0 && tip.x + tip.width <= 1280 && tip.y + tip.height <= 720);
  // 15 sideways is no drag for this list, so the tip stays.
  touch(TouchPhase::Moved, at + Vec2{15, 0});
  EXPECT_TRUE(g_tipsManager->tip());
  touch(TouchPhase::Moved, at + Vec2{15, 60});  // the list takes the drag over
  EXPECT_FALSE(g_tipsManager->tip());
  touch(TouchPhase::Moved, at + Vec2{15, 100});
  // height minus inner height is where the content lies with its top in view. A larger y shows
  // that the list has followed the finger upwards.
  EXPECT_GT(list->inner().y(), list->height() - list->inner().height());
  touch(TouchPhase::Ended, at + Vec2{15, 100});

  // Asked for close to the upper right corner, the tip has to be moved inwards to fit the window.
  g_tipsManager->showTextTip("说明", 1270, 710);
  tip = g_tipsManager->tip()->worldRect();
  EXPECT_TRUE(tip.x + tip.width <= 1280 && tip.y + tip.height <= 720);
  touch(TouchPhase::Began, {5, 5});
  touch(TouchPhase::Ended, {5, 5});
  EXPECT_FALSE(g_tipsManager->tip());
}

TEST_F(WidgetsTest, ATipLiesInFrontOfWhatItExplains) {
  auto& layers = g_LayerManager->uiLayer->parent()->children();
  // Finds how far in front a node lies, as a pair of its layer's index and the depth of its
  // ancestor directly on that layer. Pairs compare by the first value and then by the second, so a
  // later layer wins over any depth.
  auto depth = [&](const Node* node) {
    const Node* onLayer = node;
    // Climbs until node is the layer itself; onLayer is left one step behind, at the layer's
    // direct child.
    for (; node->parent() != g_LayerManager->uiLayer->parent(); node = node->parent()) onLayer = node;
    auto layer = std::find_if(layers.begin(), layers.end(), [&](auto& layer) { return layer.get() == node; });
    return std::pair(layer - layers.begin(), onLayer->zOrder());
  };
  // The same must hold on each of the three layers, so a tip with one fixed place behind some of
  // them would fail.
  for (auto& layer : {g_LayerManager->uiLayer, g_LayerManager->alertLayer, g_LayerManager->msgLayer}) {
    auto icon = make<MMDropItem>(DropRecord{COST_COIN_TYPE, 0, 5});
    icon->setPosition(600, 300);
    layer->addChild(icon, nullptr, LayerDepth::Arrival);
    touch(TouchPhase::Began, icon->worldRect().center());
    ASSERT_TRUE(g_tipsManager->tip());
    EXPECT_GT(depth(g_tipsManager->tip()), depth(icon.get())) << layer->name();
    touch(TouchPhase::Ended, icon->worldRect().center());
    icon->removeFromParent();
  }
}

TEST_F(WidgetsTest, ATipNamesEveryKindOfReward) {
  constexpr std::pair<int, const char*> kinds[] = {{COST_COIN_TYPE, "金币"},      {COST_SOCIATYSHOP_TYPE, "公会币"},
                                                   {GUILD_XZ_TYPE, "功勋"},       {PLAYER_EXP_TYPE, "玩家经验"},
                                                   {HERO_EXP_TYPE, "英雄经验"},   {ANGEL_EXP_TYPE, "天使经验"},
                                                   {COST_ATRIFACT_TYPE, "熔炼币"}};
  for (auto& [kind, name] : kinds) {
    auto tip = add(make<TipDrop>(kind, 0), 100, 100);
    EXPECT_TRUE(isShown(name)) << kind;
    EXPECT_EQ(getitemstring(kind, 0).text, name);
    // Removed before the next kind, so that an old tip's name cannot satisfy the next check.
    tip->removeFromParent();
  }
}

TEST_F(WidgetsTest, WhatTheServerSaysWronglyEndsNothing) {
  // An empty record is a reward of no known kind; changing its number must still work.
  auto icon = add(make<MMDropItem>(DropRecord{}), 100, 100);
  icon->hideNum();
  icon->setNum(5);
  // The number of stars has to be capped, or a billion nodes would be created.
  EXPECT_LE(add(make<MMStarPanel>(1'000'000'000), 300, 100)->children().size(), 100u);
}

// Adds rows of uneven height, one of them 100 in a view of 81, and checks after each that the
// newest is in view and that no row is cut off at the top.
TEST_F(WidgetsTest, ASmallChatBeginsWithAWholeLine) {
  auto chat = add(make<ChatText>(Size{300, 81}, size_t(8), 4.f, true), 200, 100);
  std::vector<Ref<Node>> rows;
  for (float height : {20.f, 42.f, 20.f, 64.f, 20.f, 20.f, 20.f, 20.f, 100.f, 20.f}) {
    auto row = make<Node>();
    row->setContentSize({300, height});
    chat->addRow(row);
    rows.push_back(row);
    Rect view = chat->worldRect(), last = row->worldRect();
    EXPECT_TRUE(view.overlaps(last));
    for (auto& one : rows) {
      Rect place = one->worldRect();
      // Rows that the chat has dropped or taken out no longer run, so their old places do not
      // count.
      bool seen = one->isRunning() && view.overlaps(place);
      // A visible row may not reach above the view's upper edge. The row of 100 thus shows its
      // beginning and loses its end; 0.1 allows for rounding.
      EXPECT_TRUE(!seen || place.y + place.height <= view.y + view.height + 0.1f) << height;
    }
  }
}

TEST_F(WidgetsTest, AMaskCoversTheWindowWhereverItsDialogStands) {
  auto below = add(createTransparentButton(0, 0, 1280, 720), 640, 360);
  int clicks = 0, taps = 0;
  below->setOnClickHandlerWithSound(
      [&] {
        ++clicks;
        auto dialog = add(box(200, 200), 700, 500);
        // The mask is a child of a small dialog at a tenth of its size, and it still has to take
        // touches in the far corner at 3, 3.
        dialog->setScale(0.1f);
        dialog->addChild(make<GameMaskPanel>([&] { ++taps; }), -1);
      },
      "");
  tap(*below);
  // The first tap comes in the moment of opening: the mask swallows it without calling its
  // handler. After 0.3 seconds the same tap counts. The button below gets neither.
  for (int expected : {0, 1}) {  // nobody can have seen it yet
    touch(TouchPhase::Began, {3, 3});
    touch(TouchPhase::Ended, {3, 3});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(taps, expected);
    play(0.3f);
  }
}

// The dialog's corner is at 600, 200 and its button at 300, 50 within it, so at full size the
// button is at 900, 250. At a tenth it is near 630, 205, and a tap at 900, 250 meets the mask.
TEST_F(WidgetsTest, WhoTapsTooEarlyInAGrowingDialogHitsItsButtonNext) {
  int clicks = 0, closed = 0;
  auto below = add(createTransparentButton(0, 0, 80, 80), 40, 40);
  auto dialog = box(400, 300);
  dialog->setPosition(600, 200);
  dialog->setScale(0.1f);
  dialog->addChild(make<GameMaskPanel>([&] { ++closed; }), -1);
  auto ok = createTransparentButton(0, 0, 100, 60);
  ok->setPosition(300, 50);
  ok->setOnClickHandlerWithSound([&] { ++clicks; }, "");
  dialog->addChild(ok);
  below->setOnClickHandlerWithSound([&] { screen().addChild(dialog); }, "");
  tap(*below);
  for (int expected : {0, 1}) {
    // In the first round the mask takes the tap but does not close the dialog, since it has been
    // up too briefly. The second round finds the dialog at full size and hits the button.
    play(0.1f);
    touch(TouchPhase::Began, {900, 250});
    touch(TouchPhase::Ended, {900, 250});
    EXPECT_EQ(clicks, expected);
    dialog->setScale(1);
  }
  EXPECT_EQ(closed, 0);
}

TEST_F(WidgetsTest, ADialogClosesBesideItsFrameOnly) {
  int closed = 0;
  screen().setContentSize({1280, 720});
  auto box = make<MMDialog>(Size{400, 300}, "标题");
  box->onClosed([&] { ++closed; });
  box->show(screen());
  play(0.3f);
  // The middle of the frame belongs to the dialog, so this tap must not reach the mask behind it.
  tap(*box);
  EXPECT_EQ(closed, 0);
  touch(TouchPhase::Began, {20, 20});
  touch(TouchPhase::Ended, {20, 20});
  EXPECT_EQ(closed, 1);
  EXPECT_FALSE(box->parent());
}

// The first tap closes the dialog and does not reach the button below. Shortly after, a second tap
// counts if the button was named as the way back, and is swallowed if it is any other button.
TEST_F(WidgetsTest, WhoTapsOnBesideADialogGoesBackAndTakesNothingElse) {
  screen().setContentSize({1280, 720});
  for (bool isArrow : {true, false}) {
    int clicks = 0;
    auto below = add(createTransparentButton(0, 0, 80, 80), 40, 40);
    below->setOnClickHandlerWithSound([&] { ++clicks; }, "");
    if (isArrow) TouchDispatcher::setWayBack(*below);
    make<MMDialog>(Size{400, 300}, "标题")->show(screen());
    play(0.5f);
    tap(*below);
    EXPECT_EQ(clicks, 0);
    play(0.2f);
    tap(*below);
    // isArrow compares as 1 or 0, which is just the number of clicks expected.
    EXPECT_EQ(clicks, isArrow);
    below->removeFromParent();
    play(0.5f);
  }
}

TEST_F(WidgetsTest, ADialogThatComesUnderAnArrowIsReadBeforeItCloses) {
  screen().setContentSize({1280, 720});
  auto arrow = add(createTransparentButton(0, 0, 80, 80), 40, 40);
  auto box = make<MMDialog>(Size{400, 300}, "标题");
  arrow->setOnClickHandlerWithSound([&] { box->show(screen()); }, "");
  TouchDispatcher::setWayBack(*arrow);
  tap(*arrow);
  // The tap after 0.3 seconds must not close the dialog, as the check at the start of the second
  // round shows. After 1.2 seconds more the same tap does, because there was time to read.
  for (float seconds : {0.3f, 1.2f}) {
    EXPECT_TRUE(box->parent());
    play(seconds);
    tap(*arrow);
  }
  play(0.5f);
  EXPECT_FALSE(box->parent());
}

TEST_F(WidgetsTest, RewardsThatNobodyWaitedForAreReadBeforeATapPassesThem) {
  int clicks = 0;
  auto below = add(createTransparentButton(0, 0, 80, 80), 40, 40);
  below->setOnClickHandlerWithSound([&] { ++clicks; }, "");
  below->setCoolTime(0);
  // This tap counts as the first click and comes just before the panel, so the player is in the
  // middle of tapping when the rewards appear.
  tap(*below);
  auto panel = showRewards({{COST_COIN_TYPE, 0, 500}});
  // Allows a tap to pass through to the button below, but not before the panel has been up for a
  // while: after 0.2 seconds the tap does nothing. A second later one tap both closes the panel
  // and clicks the button.
  panel->letThrough();
  for (bool isRead : {false, true}) {
    play(isRead ? 1 : 0.2f);
    tap(*below);
    EXPECT_EQ(panel->isRunning(), !isRead);
    EXPECT_EQ(clicks, isRead ? 2 : 1);
  }
}

TEST_F(WidgetsTest, RewardsFollowEachOtherAndAHeroHoldsThemUp) {
  auto owner = add(make<MMNode>(), 0, 0);
  int closed = 0;
  // Counts the reward places that are filled already: an item without children has not appeared
  // yet. The visitor is a std::function so that it can call itself.
  auto shown = [](Node& panel) {
    int count = 0;
    std::function<void(Node&)> visit = [&](Node& node) {
      count += dynamic_cast<MMAwardDropItem*>(&node) && !node.children().empty();
      for (auto& child : node.children()) visit(*child);
    };
    visit(panel);
    return count;
  };
  DropList rewards{{COST_COIN_TYPE, 0, 500}, {HERO_TYPE, 100000, 1}, {COST_CASH_TYPE, 0, 5}};
  auto panel = showRewards(rewards, owner.get(), [&] { ++closed; });
  play(0.1f);
  EXPECT_EQ(shown(*panel), 1);
  // The coins are shown, and the hero is next. He gets a presentation of his own, so the count
  // stays at 1 until its button is clicked.
  play(1);
  EXPECT_EQ(shown(*panel), 1);
  // Gives the presentation time to reach its button, which the test then looks for on the alert
  // layer.
  play(3);
  auto* ok = g_LayerManager->alertLayer->childByName<MMSButton>("btn_hero_ok");
  ASSERT_TRUE(ok);
  ok->click();
  play(0.3f);
  EXPECT_EQ(shown(*panel), 3);
  panel->onSureClick();
  // A second click on the same panel must not tell its end again.
  panel->onSureClick();
  EXPECT_EQ(closed, 1);

  panel = showRewards(rewards, owner.get(), [&] { ++closed; });
  // The callback belongs to the owner. Once he has left the screen it is not called, as it might
  // use what has closed with him.
  owner->removeFromParent();  // the screen that asked has closed meanwhile
  panel->onSureClick();
  EXPECT_EQ(closed, 1);
}

TEST_F(WidgetsTest, WhoTapsOnStillSeesWhoHasCome) {
  bool isDone = false;
  playEntrance(make<TavernHeroStage>(DropRecord{HERO_TYPE, 100000, 1}, [&] { isDone = true; }));
  int seen = 0;
  // Taps every tenth of a second, for 5 seconds at most. Tapping may hurry the entrance, but the
  // banner has to be seen in at least four of the rounds.
  for (int i = 0; i < 50 && !isDone; ++i) {
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) touch(phase, {640, 83});
    play(0.1f);
    seen += isShown("banner");
  }
  EXPECT_TRUE(isDone);
  EXPECT_GE(seen, 4);
}

TEST_F(WidgetsTest, KnownHeroesAndAngelsAreGivenAsStones) {
  Row hero = g_dataManager->getRow("hero_info", 100000, "entry");
  // The fourth field marks a hero whom the player already has. He becomes his item from hero_info,
  // in an amount that depends on his stars.
  DropRecord turned = shownDrop({HERO_TYPE, 100000, 1, true});
  EXPECT_EQ(turned.drop_type, ITEM_TYPE);
  EXPECT_EQ(turned.item_id, hero.integer("item"));
  EXPECT_EQ(turned.amount, g_dataManager->getVariableInt("HERO_DISCOUNT_STAR_" + hero.text("star")));
  EXPECT_EQ(shownDrop({HERO_TYPE, 100000, 1}).drop_type, HERO_TYPE);
  // Turned without any mark, because the fixture's player owns angel 500000.
  EXPECT_EQ(shownDrop({ANGEL_TYPE, 500000, 1}).drop_type, ITEM_TYPE);
}

TEST_F(WidgetsTest, LabelsCountToTheirTarget) {
  auto label = add(createMMLabel("100"), 100, 100);
  label->rollText(50, 0.5f);
  play(0.25f);
  EXPECT_NE(label->text(), "100");
  play(0.4f);
  EXPECT_EQ(label->text(), "50");

  int64_t told = -1;
  // Shows tenths of a percent: 98 becomes "9.8%".
  auto share = [](int64_t n) { return toText(n / 10) + "." + toText(n % 10) + "%"; };
  label->rollText(98, 0.1f, {.finished = [&](int64_t target) { told = target; }, .format = share});
  play(0.2f);
  EXPECT_EQ(label->text(), "9.8%");
  EXPECT_EQ(told, 98);
  // Rolling from 98 to 98 shows no change. If the start were read from the text, it would be 9,
  // and the label would jump.
  label->rollText(98, 0.5f, {.format = share});
  play(0.1f);
  EXPECT_EQ(label->text(), "9.8%") << "it goes on from what it shows, though the text begins with a 9";
}

TEST_F(WidgetsTest, ACountdownFollowsTheServersClockAndEndsOnce) {
  int finished = 0;
  auto label = add(createMMLabel(""), 100, 100);
  label->countDown(g_timeManager->getTime() + 3, {.finished = [&] { ++finished; }});
  EXPECT_EQ(label->text(), "00:03");
  play(1.5f);
  // 1.5 of the 3 seconds are left, and the label rounds up to 2.
  EXPECT_EQ(label->text(), "00:02");
  play(5);
  EXPECT_EQ(finished, 1);
  // An end that lies in the past is reported with the next frames, once more.
  label->countDown(0, {.finished = [&] { ++finished; }});
  play(0.1f);
  EXPECT_EQ(finished, 2);
}

TEST_F(WidgetsTest, AHeldPlusButtonCountsToTheLimit) {
  std::vector<int> told;
  auto picker = add(make<NumberPicker>(1, 1, 9, [&](int value) { told.push_back(value); }), 300, 300);
  Vec2 plus = picker->childByName("btn_plus")->worldRect().center();
  touch(TouchPhase::Began, plus);
  touch(TouchPhase::Ended, plus);
  // A short tap adds one. The second of waiting shows that counting does not go on after the
  // finger has left.
  play(1);
  EXPECT_EQ(told, (std::vector<int>{2}));
  touch(TouchPhase::Began, plus);
  play(4);
  touch(TouchPhase::Ended, plus);
  EXPECT_EQ(picker->value(), 9);
  // One report for each value from 2 to 9; holding on at the limit tells nothing more.
  EXPECT_EQ(told.size(), 8u);
}

TEST_F(WidgetsTest, BubblesGoByThemselvesAndShakenNodesComeBack) {
  auto bubble = make<MMChatBubble>();
  int done = 0;
  // show() returns the seconds that the bubble stays: 2 for a short text, 5 for fifty letters. The
  // second call replaces the first, whose onDone is not called, so done is 1 at the end and not 2.
  EXPECT_EQ(bubble->show(&screen(), "你好", 100, 100, {.onDone = [&] { ++done; }}), 2);
  EXPECT_EQ(bubble->show(&screen(), std::string(50, 'a'), 100, 100, {.onDone = [&] { ++done; }}), 5);
  play(4.9f);
  EXPECT_EQ(done, 0);
  play(0.2f);
  EXPECT_EQ(done, 1);
  EXPECT_FALSE(bubble->parent());

  auto node = add(box(10, 10), 50, 60);
  Shaker shaker;
  shaker.shake(node.get(), {.seconds = 1, .range = 5});
  // 20 frames are two thirds of a second, so the shake of one second is still going on. It moves
  // the node up and down only, by at most 2.
  for (int i = 0; i < 20; ++i) {
    play(1 / 30.f);
    EXPECT_EQ(node->x(), 50);
    EXPECT_LE(std::abs(node->y() - 60), 2);
  }
  // Starts while the first shake has the node out of place. The node must return to where it stood
  // before both, not to where the second one found it.
  shaker.shake(node.get());
  shaker.stopShake();
  EXPECT_EQ(node->position(), (Vec2{50, 60}));
}

}  // namespace zaro
