/*
 * Builds the nobility's lists, level cards and promotion box from the level tables and the
 * player's nobility_level. BanneretDetailPanel groups the levels by class and gives the same
 * groups to two lists, one for classes and one for gifts; a pressed class row calls back with its
 * first level, from which BanneretLevelPanel can open. Apart from that, NobilityNews listens for
 * promotions and shows BanneretAdvancePanel, which adds one row for each level gained and sends
 * banneret_level_up_event when it closes, so that a screen can redraw itself.
 */
#include "features/guild/banneret_panels.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guild/guild_ui.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "shell/function_type.h"
#include "shell/game_news.h"
#include "shell/open/tasks_open.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/list_refresh.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/tips.h"

namespace zaro {

constexpr Size kRow{860, 122};

// --- a class with its levels

class BanneretDetailRender : public MMWidget {
 public:
  // The levels of one class, taken to be in ascending order: the first decides whether the row is
  // grey and is what open gets. With levels 4 to 6 and an own level of 5, the title and two icons
  // are coloured and the third is grey.
  void ctor(const RowList& levels, std::function<void(int level)> open) {
    const int64_t own = g_roleData->player.nobility_level, first = levels.empty() ? 0 : levels.front().integer("level");
    setContentSize(kRow);
    auto ground = createButton(g_load_ui + "row_large.png", "", {kRow.width / 2, kRow.height / 2}, "nobility_class");
    ground->setMargins({30, 30, 30, 30});
    ground->setContentSize({kRow.width - 4, kRow.height - 8});
    ground->setPressScale(1.01f);
    ground->setOnClickHandlerWithSound([open = std::move(open), first] { open(int(first)); });
    addChild(ground);
    if (levels.empty()) return;
    auto title =
        add_img(g_load_ui + "sociaty/name_" + levels.front().text("icon") + ".png", "", 110, kRow.height / 2, this);
    title->setGrey(own < first);
    ground->setGrey(own < first);
    float x = 280;
    for (auto& level : levels) {
      auto icon = make<BanneretIcon>(level);
      icon->setScale(0.72f);
      icon->setPosition(x, kRow.height / 2 + 4);
      icon->setGrey(level.integer("level") > own);
      addChild(icon);
      x += 120;
    }
  }
};

// --- the gift of a class

class BanneretGiftBagRender : public MMWidget {
 public:
  void ctor(const RowList& levels) {
    setContentSize(kRow);
    auto ground =
        createScale9Sprite(g_load_ui + "row_large.png", {30, 30, 30, 30}, {kRow.width - 4, kRow.height - 8}, {0, 0});
    ground->setY(4);
    addChild(ground);
    if (levels.empty()) return;
    const Row& first = levels.front();
    const int64_t own = g_roleData->player.nobility_level;
    setGrey(own < first.integer("level"));
    add_img(g_load_ui + "sociaty/name_" + first.text("icon") + ".png", "", 110, kRow.height / 2, this);
    auto gift = make<MMDropGroup>(int(first.integer("item")), DropGroupStyle{.toLeft = true, .scale = 0.76f});
    gift->setPosition(240, kRow.height / 2);
    // Each cell gets a transparent button of its own size that explains the drop. The handler
    // holds a plain pointer, as the cell owns the button and a Ref back would keep both alive.
    for (auto& cell : gift->coinTable()) {
      auto touch = createTransparentButton(cell->width() / 2, cell->height() / 2, cell->width(), cell->height());
      touch->setOnClickHandlerWithSound([cell = cell.get()] { explainDrop(cell->data(), *cell); });
      cell->addChild(touch, 3);
    }
    addChild(gift);

    constexpr float x = kRow.width - 120;
    const float middle = kRow.height / 2;
    // Three cases: below the class the experience for its first level is shown; a task with done
    // at 1 and isShow set gives the claim button; everything else, a missing task included, gets
    // the picture instead.
    if (own < first.integer("level")) {
      add_txt(20, getTxt("f00144"), x, middle + 18, this, {.color = C3_WHITE2});
      add_txt(26, toText(nobilityExpTo(first.integer("level"))), x, middle - 18, this);
    } else if (ClientEvent* task = g_roleData->getTaskData(int(first.integer("event_id")));
               task && task->done == 1 && task->isShow) {
      auto button = add_btn(g_load_ui + "btn_green.png", "btn_gift", x, middle, this, getTxt("c00072"));
      button->setCoolTime(3);
      // The handler keeps a copy of the entry, not the task pointer, which may be stale by the
      // time of the press.
      button->setOnClickHandlerWithSound(
          [entry = task->entry] { g_functionType->openUIById(FunctionType::TASK_TYPE, TaskOpen{entry}); });
    } else {
      add_img(g_load_ui + "ui_img_yilingqu.png", "", x, middle, this)->setScale(0.8f);
    }
  }
};

// --- both lists

void BanneretDetailPanel::ctor(std::function<void(int)> openLevels) {
  openLevels_ = std::move(openLevels);
  setContentSize(kSize);
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {30, 30, 30, 30}, kSize, {0, 0});
  addChild(ground);
  for (auto* list : {&classes_, &gifts_}) {
    *list = createListView(10, 6, kRow.width, kSize.height - 12);
    (*list)->setCellSize(kRow);
    addChild(*list);
  }
  tabs_ = make<MMSTabGroup>(0.f, 0.f, [this](int tab, int) {
    classes_->setVisible(tab == 1);
    gifts_->setVisible(tab == 2);
  });
  auto tab = [this](const char* key, float x) { tabs_->addTab(createTab(key), x, kSize.height + 26); };
  tab("guild_nobility_classes", 90);
  tab("guild_nobility_gifts", 250);
  addChild(tabs_);
  tabs_->setSelectIndex(1);
  updateDetailPanel();
}

// The first call, from ctor(), fills the empty lists and scrolls to the player's class; later ones
// go through refreshList() and don't ask for that scroll again.
void BanneretDetailPanel::updateDetailPanel() {
  std::vector<RowList> classes;
  for (int number = 1; number <= kNobilityClasses; ++number) classes.push_back(nobilityClass(number));
  auto levels = [this](const RowList& levels, int) { return make<BanneretDetailRender>(levels, openLevels_); };
  auto gift = [](const RowList& levels, int) { return make<BanneretGiftBagRender>(levels); };
  if (classes_->count()) {
    refreshList(*classes_, classes, levels);
    return refreshList(*gifts_, classes, gift);
  }
  int own = int(nobilityLevel(g_roleData->player.nobility_level).integer("class"));
  for (auto* list : {classes_.get(), gifts_.get()}) {
    // Set before reloadByData(), so the end of loading can't be missed. Classes count from 1 and
    // cells from 0: class 3 shows cell 2, and class 0 is held at cell 0. Clearing the callback
    // comes last because it drops the running lambda and its captures.
    list->onLoadComplete([list, own] {
      list->showCell(std::max(own - 1, 0), 0.3f);
      list->onLoadComplete({});
    });
  }
  classes_->reloadByData(classes, levels);
  gifts_->reloadByData(classes, gift);
}

// --- levels

static void addPrivileges(Node& parent, const Row& level, Vec2 at, bool reached, float step = 30) {
  // Green needs both: the level reached and the line marked as held. The position is a copy, so
  // moving it down leaves the caller's alone; from 156 the lines stand at 156, 126, 96.
  for (auto& line : privilegesOf(level)) {
    add_txt(20, line.text, at.x, at.y, &parent,
            {.color = reached && line.held ? C3_GREEN : C3_GRAY, .maxWidth = parent.width() - 30});
    at.y -= step;
  }
}

void BanneretItemTip::ctor(const Row& level) {
  const int64_t own = g_roleData->player.nobility_level, number = level.integer("level");
  const float middle = kSize.width / 2;
  setContentSize(kSize);
  addChild(createScale9Sprite(g_load_ui + "sociaty_card.png", {30, 30, 30, 30}, kSize, {0, 0}));
  if (own == number) addChild(createScale9Sprite(g_load_ui + "frame_wide.png", {40, 40, 40, 40}, kSize, {0, 0}));
  std::vector<ContentItem> title{{.text = nobilityName(level), .fontSize = 26, .color = C3_YELLOW_5}};
  if (number > own) title.push_back({.text = "（" + getTxt("f00147") + "）", .fontSize = 20, .color = C3_RED1});
  auto name = createContentNode(title);
  name->setAnchor(0.5f, 0.5f);
  name->setPosition(middle, kSize.height - 34);
  addChild(name);
  auto icon = make<BanneretIcon>(level);
  icon->setPosition(middle, kSize.height - 124);
  icon->setGrey(number > own);
  addChild(icon);
  add_txt(20, getTxt("f00148", nobilityGain(level)), middle, 228, this,
          {.dimensions = {kSize.width - 40, 0}, .hAlign = HAlign::Center, .anchor = {0.5f, 1}, .color = C3_WHITE2});
  addPrivileges(*this, level, {middle, 156}, number <= own);
  if (number <= own) return;
  add_txt(22, getTxt("f00144") + toText(nobilityExpTo(number)), middle, 30, this,
          {.color = C3_RED1, .maxWidth = kSize.width - 30});
}

void BanneretLevelPanel::ctor(int firstLevel) {
  constexpr Size size{1080, 560};
  MMDialog::ctor(size, getTxt("f00140"), {.closeOutside = false});
  constexpr float gap = 14, shown = 3 * BanneretItemTip::kSize.width + 2 * gap;
  auto strip = make<MMScrollPanel>((size.width - shown) / 2, 30.f, shown, BanneretItemTip::kSize.height, false);
  addChild(strip);
  // Ends at the first level without a row, so the numbers have to run on from 1 without a gap; the
  // offset below relies on that too.
  for (int level = 1; Row row = nobilityLevel(level); ++level)
    strip->addScrollNode(make<BanneretItemTip>(row), level > 1 ? gap : 0);
  // One card with its gap takes 330 + 14 = 344, so level 4 moves the strip by -1032 and stands at
  // the left edge.
  strip->setScrollMoveHdr(-(BanneretItemTip::kSize.width + gap) * float(firstLevel - 1), 0.1f);
}

// --- a new rank

NobilityNews* g_nobilityNews = nullptr;

NobilityNews::NobilityNews() {
  qx_eventManager->addEventListener(NOBILITY_UP_EVENT, this, &NobilityNews::onNobilityUp);
}

// Both rows have to be in the table; otherwise no box is shown, since its ctor() reads both.
void NobilityNews::onNobilityUp(const proto::NobilityUpNtf& push) {
  Row before = nobilityLevel(push.oldlevel()), now = nobilityLevel(push.newlevel());
  if (before && now) make<BanneretAdvancePanel>(before, now)->show(*g_LayerManager->msgLayer, nullptr);
}

void BanneretAdvancePanel::ctor(const Row& before, const Row& now) {
  constexpr Size size{600, 580}, step{520, 230};
  MMDialog::ctor(size, getTxt("f00140"), {.closeOutside = false});
  setName("nobility_up");
  auto icon = [this](const Row& level, float x) {
    auto made = make<BanneretIcon>(level, true);
    made->setPosition(x, 400);
    addChild(made);
  };
  icon(before, 150);
  icon(now, size.width - 150);
  add_img(g_load_ui + "sociaty_next_arrow.png", "", size.width / 2, 410, this);
  steps_ = createListView((size.width - step.width) / 2, 36, step.width, 250);
  steps_->setCellSize(step);
  addChild(steps_);
  // From level 4 to 6 this gives 5 and 6: the first row comes at once, the second 1.5 seconds
  // later.
  next_ = before.integer("level") + 1;
  last_ = now.integer("level");
  addStep();
  schedule([this] { addStep(); }, 1.5f);
}

void BanneretAdvancePanel::addStep() {
  // The timer keeps running after the last level; this makes its further calls do nothing.
  if (next_ > last_) return;
  Row level = nobilityLevel(next_), before = nobilityLevel(next_ - 1);
  ++next_;
  auto row = make<MMNode>();
  row->setContentSize(steps_->getCellSize());
  const float middle = row->width() / 2;
  row->addChild(createScale9Sprite(g_load_ui + "store_innerBg1.png", {30, 30, 30, 30},
                                   {row->width(), row->height() - 8}, {0, 0}));
  auto name = add_txt(30, nobilityName(level), middle, 196, row.get(), {.color = C3_GOLD});
  name->setScale(0);
  name->runAction(
      act::sequence({act::delay(0.4f), act::scaleTo(0.15f, 1.8f), act::scaleTo(0.17f, 0.8f), act::scaleTo(0.1f, 1)}));
  add_txt(20, nobilityGain(level), middle, 170, row.get(),
          {.dimensions = {row->width() - 60, 0}, .hAlign = HAlign::Center, .anchor = {0.5f, 1}, .color = C3_WHITE2});
  addPrivileges(*row, level, {middle, 122}, true, 25);
  // The row before is the level just below, not the one the box started from, so the line for a
  // new class appears at the step that crosses into it.
  if (level.integer("class") > before.integer("class")) {
    add_txt(22, getTxt("f00145") + level.text("name") + "，" + getTxt("f00146"), middle, 22, row.get(),
            {.color = C3_GOLD, .maxWidth = row->width() - 40});
  }
  steps_->appendCell(row);
  steps_->scrollToPercent(100, 0.4f * float(steps_->count()));
}

// Listeners are told after the base class has closed the box, and nothing of this object is used
// from then on.
void BanneretAdvancePanel::close() {
  MMDialog::close();
  qx_eventManager->dispatchEvent(banneret_level_up_event);
}

}  // namespace zaro
