// Draws every widget in its states into build/gallery/widgets_*.png, to be looked at.
#include "fixture.h"
#include "tables/row_kinds.h"
#include "widgets/armature_box.h"
#include "widgets/cards.h"
#include "widgets/chat_bubble.h"
#include "widgets/game_ui_tools.h"
#include "widgets/help_panel.h"
#include "widgets/masks.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/mm_tab_group.h"
#include "widgets/number_picker.h"
#include "widgets/portrait.h"
#include "widgets/reward_panel.h"
#include "widgets/skill_item.h"
#include "widgets/tips.h"

namespace zaro {

// The tests here expect nothing of the pictures themselves. They still fail when a widget logs an
// error, through the check in the base fixture's destructor.
class WidgetGallery : public WidgetTest {
 protected:
  // Asks for video, which the widget tests leave off, because save() takes screenshots. The
  // background's depth of -10 keeps it behind widgets added at the usual depth.
  WidgetGallery() : WidgetTest(true) {
    auto ground = createSprite(g_load_ui + "mainMiniScene_bg_1.png", 640, 360);
    ground->setScale(5);
    screen().addChild(ground, -10);
  }
  void save(const std::string& name) {
    // One more frame brings nodes that were added just before into the picture. A picture of the
    // same name from an earlier run is overwritten.
    engine_.frame(1 / 30.f);
    std::string png = encodePng(engine_.screenshot());
    std::filesystem::create_directories("build/gallery");
    std::ofstream("build/gallery/widgets_" + name + ".png", std::ios::binary)
        .write(png.data(), std::streamsize(png.size()));
  }
  // Takes the lower left corner and the size: 20, 20, 1240, 680 leaves a margin of 20 on each side
  // of a 1280 by 720 screen.
  void window(float x, float y, float width, float height) {
    auto frame = createScale9Sprite(g_load_ui + "bg/ui_bg.png", {60, 60, 60, 60}, {width, height}, {0, 0});
    add(frame, x, y);
  }
};

// The rows run from the top, at y 650, down to the bubbles at y 60, since y grows upwards.
TEST_F(WidgetGallery, TextsButtonsAndBars) {
  window(20, 20, 1240, 680);
  add(createMMLabel("标题文字 36", 36, {}, {.color = C3_YELLOW_GOLD}), 160, 650);
  add(createMMLabel("说明文字，不带描边", 22, {}, {.stroke = false, .color = C3_GRAY}), 400, 650);
  add(createMMLabel("很长很长很长的玩家名字会变窄", 24, {}, {.maxWidth = 200}), 640, 650);
  auto owned = add(make<MMNumPerNumLabel>(), 780, 640);
  // 12 of 30 is too few and the 45 of 30 beside it is enough, so both states can be compared.
  owned->showOwned(12, 30);
  add(make<MMNumPerNumLabel>(), 880, 640)->showOwned(45, 30);
  add(make<ResIconNum>(COST_COIN_TYPE, 5000), 980, 634);
  auto dear = add(make<ResIconNum>(COST_CASH_TYPE, 999), 1110, 634);
  dear->markIfMissing();

  std::string ui = g_load_ui;
  add(createButton(ui + "btn/btn_gold.png", "", {}, "", "主要按钮"), 140, 560);
  add(createButton(ui + "btn/btn_blue.png", "", {}, "", "次要按钮"), 330, 560);
  add(createButton(ui + "btn/btn_green.png", "", {}, "", "文字太长会变窄的按钮"), 520, 560);
  add(createButton(ui + "btn/btn_red.png", "", {}, "", "已禁用"), 710, 560)->setEnabled(false);
  auto waiting = add(createButton(ui + "btn/btn_gold.png", "", {}, "", "等待回复"), 900, 560);
  // The button waits as long as this holder lives. Without the variable it would be released at
  // once, and the picture would show an ordinary button.
  auto held = waiting->hold();
  add(make<MMNodeButton>("btn/btn_green", std::function<void()>(), "带红点"), 1090, 560)->showAlert(true);
  auto counted = add(make<MMSBtnWithNum>(ui + "common_big2.png", 0.f, 0.f, "抽十次"), 150, 470);
  counted->updateBtnData(3);
  add(make<MMCheckBox>(ui + "btn/ui_checkBox_bg.png", ui + "btn/ui_checkBox_bg1.png"), 340, 470);
  add(make<MMCheckBox>(ui + "btn/ui_checkBox_bg.png", ui + "btn/ui_checkBox_bg1.png"), 400, 470)->setSelected(true);

  auto tabs = add(make<MMSTabGroup>(), 0, 0);
  const char* names[] = {"属性", "技能", "升星", "故事"};
  // The four tabs stand 160 apart, at x 560, 720, 880 and 1040.
  for (int i = 0; i < 4; ++i) {
    tabs->addTab(createButton(ui + "tab_normal.png", "", {}, "", names[i], 26, ui + "tab_selected.png"),
                 560 + float(i) * 160, 470);
  }
  // Tabs are numbered from 1, so the second one is selected and the third carries the alert.
  tabs->setSelectIndex(2);
  tabs->getTab(3)->showAlert(true);

  auto bar = add(make<MMProcessBar>(ui + "bar/bar_bg.png", ui + "bar/bar_1.png"), 180, 380);
  bar->setProgress(2, 5);
  auto trail = add(make<MMProcessBar2>(ui + "progress_long_bg.png", ui + "progress_long.png"), 500, 380);
  trail->setProgress(40, 100, 1);
  auto counting = add(make<MMProgressBar>(ui + "fight_end_exp_bar_bg.png", ui + "fight_end_exp_bar.png"), 900, 380);
  // 12400 of 20000 fills 62 percent of the bar.
  counting->setPercent(12400, 20000);
  add(make<MMStarPanel>(3), 140, 320);
  add(make<MMStarPanel>(6), 330, 320);
  add(make<StarGroup>(0.f, 0.f, 3, 5), 460, 320);
  add(make<NumberPicker>(1, 1, 20), 1120, 315);
  // 299 seconds ahead makes the countdown begin at 04:59.
  add(createMMLabel("", 24), 1180, 380)->countDown(g_timeManager->getTime() + 299);
  auto field = add(createMMTextField(24, "点这里输入文字", {}, 20, {}, {320, 50}), 700, 290);
  // The ground is added after the text field; depth -1 puts it behind nevertheless.
  add(createScale9Sprite(ui + "group_info_inputBg.png", {14, 14, 14, 14}, {340, 56}, {0, 0}), 690, 288)->setZOrder(-1);

  auto scrolling = add(make<MMAutoScrollLabel>(0.f, 0.f, 200.f, 40.f), 60, 240);
  scrolling->setText("很长的公告文字在狭窄的地方滚动着显示出来");
  add(make<MMAutoSwingLabel>(0.f, 0.f, 200.f, 40.f), 300, 240)->setText("放得下");
  add(createContentNode({{.text = "花费", .gap = 6},
                         {.picture = ui + "img/costIcon9.png", .scale = 0.8f, .gap = 4},
                         {.text = "50", .color = C3_YELLOW_GOLD},
                         {.text = "购买一次", .gap = 0}}),
      540, 245);
  add(add_record(0, 0, "战力", "48,260", nullptr, {.valuePosition = {80, 0}, .fieldColor = C3_GRAY}), 820, 262);
  auto rolling = add(createMMLabel("0", 40, {}, {.color = C3_YELLOW_GOLD}), 1100, 262);
  rolling->rollText(12345, 0.5f);
  add(make<MMChatBubble>(), 0, 0)
      ->show(nullptr, "欢迎回来！今天的竞技场刚刚开放。", 140, 60, {.seconds = 9, .arrow = 1});
  add(make<MMChatBubble>(), 0, 0)->show(nullptr, "好！", 455, 60, {.seconds = 9, .style = 2});
  add(make<MMActivityTips>(ActivityPeriod{"双倍掉落", "活动期间，主线副本掉落的物品数量翻倍，赶快带上你的英雄出发吧！",
                                          1467000000, 1467600000}),
      920, 110);
  // Long enough for the number that rolls for 0.5 seconds to reach 12345, and short enough for the
  // bubbles of 9 seconds to be still there.
  play(0.6f);
  save("basics");
}

TEST_F(WidgetGallery, IconsAndPortraits) {
  window(20, 20, 1240, 680);
  for (int i = 0; i < 4; ++i) {
    // Each step changes hero, second value and stars together: i = 2 gives hero 102000 with 32 and
    // 3, and level 12.
    add(make<MMHeroItem>(HeroFace(100000 + 1000 * i, 10 * (i + 1) + i, i + 1)), 110 + 145 * float(i), 610)
        ->showLevel(10 + i);
  }
  // An item without a hero shows the empty place; the three after it show the gray, the dark and
  // the bare look.
  add(make<MMHeroItem>(), 690, 610);
  add(make<MMHeroItem>(HeroFace(104000, 30, 5)), 835, 610)->setAllGray(true);
  add(make<MMHeroItem>(HeroFace(105000, 32, 3)), 980, 610)->alldark(true);
  add(make<MMHeroItem>(HeroFace(106000, 41, 3)), 1125, 610)->hideInfo(true);
  for (int i = 0; i < 3; ++i)
    add(make<MMAngelItem>(AngelFace(g_roleData->angelManager.godMap[size_t(i)], 2 + i)), 110 + 145 * float(i), 460);
  add(make<MMAngelItem>(), 545, 460);
  add(make<MMPlayerHeadBox>(100000, 2, 38), 690, 460);
  auto team = add(make<MMLineUpCell>(), 900, 450);
  // A team has six places. The empty braces leave the third and the sixth free, and the cell after
  // this one has no team at all.
  team->updatePanelData(
      {HeroFace(100000, 21, 2), HeroFace(101000, 32, 3), {}, HeroFace(103000, 43, 4), HeroFace(104000, 10, 1), {}},
      {500000, 3});
  add(make<MMLineUpCell>(true), 1130, 450);

  // A running position for this row, shared by the next two loops. It moves by 118 after each
  // icon, so a quality without an item leaves no gap.
  int x = 50;
  RowList items = g_dataManager->getWholeTable("item_info");
  for (int quality = 1; quality <= 6; ++quality) {
    for (auto& item : items) {
      if (item.integer("quality") == quality) {
        // Takes the first item of each quality. The amounts are 1, 8, 15, 22, 29 and 36, so one
        // and two digits are both seen.
        add(make<MMDropItem>(DropRecord{ITEM_TYPE, int(item.integer("entry")), quality * 7 - 6}), float(x), 260);
        x += 118;
        break;
      }
    }
  }
  for (DropRecord drop : DropList{
           {COST_COIN_TYPE, 0, 1284500}, {COST_CASH_TYPE, 0, 50}, {HERO_TYPE, 102000, 1}, {ANGEL_TYPE, 500000, 1}}) {
    add(make<MMDropItem>(drop), float(x), 260);
    x += 118;
  }
  add(make<MMDropGroup>(DropList{{COST_COIN_TYPE, 0, 500}, {COST_SPRITE_TYPE, 0, 10}, {COST_ARENA_COIN_TYPE, 0, 30}},
                        DropGroupStyle{.scale = 0.7f}),
      200, 190);
  add(make<MMRewardPanelRender>(
          DropList{{COST_COIN_TYPE, 0, 500}, {COST_CASH_TYPE, 0, 10}, {ITEM_TYPE, int(items[0].integer("entry")), 3}}),
      380, 190);
  x = 90;
  std::string last;
  for (auto& spell : g_dataManager->getWholeTable("spell_info")) {
    if (x > 1150) break;
    // Compares the icon with that of the row before and remembers it in the same step, so
    // neighbouring spells with one icon appear once. From x 90 in steps of 95, twelve icons fit
    // before x passes 1150.
    if (spell.text("icon") == std::exchange(last, spell.text("icon"))) continue;
    add(make<MMSkillItem>(int(spell.integer("entry"))), float(x), 90);
    x += 95;
  }
  add(make<CostNode>(COST_ARENA_COIN_TYPE), 1000, 170);
  save("icons");
}

TEST_F(WidgetGallery, Tips) {
  // Anchors a tip at its lower left corner, so that tips of unknown height can be placed by that
  // corner.
  auto put = [&](const Ref<Node>& tip, float x, float y) {
    tip->setAnchor(0, 0);
    add(tip, x, y);
  };
  // 0 means not found yet. stone and item keep the first row that fits, while sword takes each
  // further one and ends with the last.
  int stone = 0, sword = 0, item = 0;
  for (auto& row : g_dataManager->getWholeTable("item_info")) {
    if (!stone && row.integer("class") == ItemClass::SoulStone) stone = int(row.integer("entry"));
    if (row.integer("tag") == ItemTag::Equipment && row.integer("quality") == 4) sword = int(row.integer("entry"));
    if (!item && row.integer("price") > 0 && row.integer("tag") != ItemTag::Equipment) item = int(row.integer("entry"));
  }
  put(make<TipDrop>(int(ITEM_TYPE), sword), 20, 380);
  put(make<TipDrop>(int(ITEM_TYPE), stone), 20, 40);
  put(make<TipDrop>(int(ITEM_TYPE), item), 480, 40);
  put(make<TipDrop>(int(COST_CASH_TYPE), 0), 480, 240);
  put(make<TipHero>(101000), 480, 430);
  put(make<RoleUISkillTipsPanel>(int(g_dataManager->getWholeTable("spell_info")[3].integer("entry"))), 890, 440);
  put(make<TipText>("一句简短的说明"), 940, 330);
  // Given a width of 200, this longer text wraps; the short one above has no width set.
  put(make<TipText>("一段比较长的说明，会在两百像素的宽度内换行。", 200.f, 22.f), 940, 120);
  save("tips");
}

TEST_F(WidgetGallery, RewardsAppearOneAfterAnother) {
  DropList rewards{{COST_COIN_TYPE, 0, 500}, {COST_CASH_TYPE, 0, 20}, {HERO_TYPE, 103000, 1}};
  RowList items = g_dataManager->getWholeTable("item_info");
  // Spreads nine items evenly over the table: with 90 rows it takes rows 0, 10, 20 and so on to
  // 80. The amounts run from 0 to 8, so an amount of 0 is among them.
  for (size_t i = 0; i < 9; ++i)
    rewards.push_back({ITEM_TYPE, int(items[i * items.size() / 9].integer("entry")), int(i)});
  auto burst = createEffect("card_baopo_ef");
  settle();
  showRewards(rewards);
  // Rewards appear one by one, so this moment catches the panel while it is still filling.
  play(1.05f);
  save("rewards_early");
  // A hero holds up the rewards behind it until its button is clicked, and nothing clicks it here.
  play(3);
  save("rewards");
}

TEST_F(WidgetGallery, Cards) {
  auto angels = g_roleData->angelManager.godMap;
  add(make<MMMediumCard>(CardFace::angel(angels[0])), 200, 360);
  add(make<MMBigCard>(CardFace::angel(angels[1])), 900, 360)->setScale(0.68f);
  save("cards");
  auto hero = make<MMHeroBigCardBox>(102000);
  // Added before the hero's card, the mask lies between that card and the two cards of the first
  // picture.
  screen().addChild(make<GameMaskPanel>());
  screen().addChild(hero);
  hero->showCard();
  play(0.7f);
  save("hero_card");
}

TEST_F(WidgetGallery, HelpAndLists) {
  auto list = createListView(40, 60, 560, 600);
  list->setCellSize({560, 116});
  // Seven cells at 116 each need 812, more than the list's 600, so the list has something to
  // scroll. The cells are 110 high, which leaves 6 between them.
  list->reloadByData(std::vector<int>{100000, 101000, 102000, 103000, 104000, 105000, 106000}, [](int hero, int index) {
    auto cell = make<MMNode>();
    cell->setContentSize({560, 110});
    cell->addChild(createScale9Sprite(g_load_ui + "angel_aura_panel_bg.png", {20, 20, 20, 20}, {556, 110}, {0, 0}));
    auto face = make<MMHeroItem>(HeroFace(hero, 21, 3));
    face->setScale(0.7f);
    face->setPosition(64, 55);
    cell->addChild(face);
    add_txt(26, getHeroName(hero, 21), 130, 70, cell.get(), {.anchor = {0, 0.5f}});
    add_btn(g_load_ui + "btn/btn_gold.png", "", 460, 55, cell.get(), "挑战")->showAlert(index == 1);
    return cell;
  });
  screen().addChild(list);
  std::string text;
  for (int i = 1; i <= 12; ++i) text += std::to_string(i) + ". 这是一条说明规则的文字，用来看看长文字的排版与滚动。\n";
  // Cells are made one a frame, so seven frames have to pass before the list is full; half a
  // second gives about fifteen.
  play(0.5f);
  save("list");
  HelpPanel::open("玩法说明", text, nullptr);
  play(0.3f);
  save("help");
  // Takes the help panel away, which would otherwise be in the dialog's picture.
  g_LayerManager->dragLayer->removeAllChildren();
  auto box = make<MMDialog>(Size{560, 340}, "购买体力");
  add(box, 0, 0);
  add_txt(24, "今天还可以购买3次", 280, 220, box.get());
  // Starts at 2 and runs from 1 to 3, the three purchases that the text above names.
  auto picker = make<NumberPicker>(2, 1, 3);
  picker->setPosition(280, 160);
  box->addChild(picker);
  add_btn(g_load_ui + "btn/btn_gold.png", "", 280, 76, box.get(), "购买");
  screen().setContentSize({1280, 720});
  box->show(screen());
  play(0.3f);
  save("dialog");
}

}  // namespace zaro
