/*
 * Shows the tower's chapters as cards and runs the sweep of one of them. The list decides for each
 * chapter whether it can be swept, is merely known or is locked, and a card's button opens the
 * detail window with the chapter's entry. There the choice lives in curChooseNum_, silver_ and
 * gold_, and changes pass through showChooseNum or showCosts, which redraw the prices. The sweeps
 * left are read from g_tower->sweeps when needed, and TOWER_SWEEPS_TOLD sets the count back to all
 * of them. Starting asks first, then sends the request and lists the reply's drops floor by floor.
 */
#include "features/tower/tower_sweep.h"

#include <algorithm>
#include <map>

#include "battle/hud/battle_end_items.h"
#include "battle/view/copy_bg.h"
#include "engine/action.h"
#include "engine/clip.h"
#include "features/tower/tower_place.h"
#include "features/tower/tower_state.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/open/tower_open.h"
#include "shell/system_event_manager.h"
#include "shell/window_kinds.h"
#include "tables/row_kinds.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/scroll_arrows.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr Size kCard{315, 480};

int64_t energyOf(const Chapter& chapter) {
  int64_t energy = 0;
  for (auto* floor : chapter.stages) energy += floor->info.integer("energy");
  return energy;
}

// Everything that the chapter's floors can drop, three in a row: the least that one of them gives, and what all give.
Ref<Node> dropsOf(const Chapter& chapter, Size size) {
  struct Total {
    DropRecord sum;
    int64_t least;
  };
  // Keyed by type and id together, so equal ids of different types stay apart; the map's order is
  // also the order in view.
  std::map<std::pair<int, int>, Total> totals;
  for (auto* floor : chapter.stages) {
    for (auto& drop : DropList(int(floor->info.integer("visible_drops")))) {
      // A new drop enters with its amount as both sum and least, and later ones are merged into
      // it. Amounts of 2, 5 and 3 give a sum of 10 and a least of 2. A floor without the item
      // isn't counted, so it doesn't pull the least down to 0.
      auto [at, isNew] = totals.try_emplace({drop.drop_type, drop.item_id}, Total{drop, drop.amount});
      if (isNew) continue;
      at->second.sum.amount += drop.amount;
      at->second.least = std::min(at->second.least, drop.amount);
    }
  }
  std::vector<Total> list;
  for (auto& [key, total] : totals) list.push_back(total);
  auto view = createListView((kCard.width - size.width) / 2, 0, size.width, size.height);
  view->setRowNum(3);
  view->setCellSize({size.width / 3, 92});
  view->reloadByData(list, [](const Total& total, int) {
    auto item = make<BattleEndDropItem>(total.sum);
    item->setItemSize(84, 84);
    // The two numbers are left out for a single piece: 1 and 1 show nothing, while 1 and 3 or 2
    // and 2 are shown.
    if (total.least != total.sum.amount || total.least > 1) item->showNum2(total.least, total.sum.amount);
    return item;
  });
  return view;
}

// A chapter: what it drops and costs. Without `state` it can be swept; one that isn't `known` shows a lock and `state`.
class ChapterCard : public MMNode {
 public:
  void ctor(const Chapter& chapter, bool known, const char* state) {
    setContentSize(kCard);
    auto ground = createScale9Sprite(g_load_ui + "sweep_cell_bg.png", {30, 30, 30, 30}, kCard, {0, 0});
    addChild(ground);
    // The strip takes its picture from the first floor, so a chapter without floors goes without
    // one.
    if (!chapter.stages.empty()) {
      constexpr Size strip{kCard.width - 16, 105};
      auto window = make<ClipRect>(Rect{0, 0, strip.width, strip.height});
      auto sight = make<BattleCopyBg>(chapter.stages[0]->info.text("fight_bg"), Size{strip.width, 320});
      // Moves the picture down until its top edge meets the window's: at a height of 320, y is 105
      // - 320 = -215 and the upper 105 show.
      sight->setY(strip.height - sight->height());
      window->addChild(sight);
      window->setPosition(8, kCard.height - strip.height - 8);
      addChild(window);
    }
    auto badge = add_img(g_load_ui + "ui_title_bg.png", "", kCard.width / 2, kCard.height - 60, this);
    badge->setScale(0.75f);
    badge->addChild(
        createMMLabel(getTxt("x07015", int64_t(chapter.idx)), 32, {badge->width() / 2, badge->height() / 2}));
    if (state) addChild(createMMLabel(getTxt(state), 24, {kCard.width / 2, 44}, {.color = C3_RED}));
    // Locked cards end here. The list window leaves them out of `known` as well, so no drops are
    // put over the lock.
    if (!known) {
      add_img(g_load_ui + "angelTrainBattleSelectLock.png", "", kCard.width / 2, 210, this);
      return;
    }
    addChild(createMMLabel(getTxt("x07016"), 24, {kCard.width / 2, 342}, {.color = C3_YELLOW_GOLD}));
    auto cost = createContentNode({{.text = getTxt("x07004"), .fontSize = 22},
                                   {.picture = g_load_ui + "img/costIcon2.png", .scale = 0.7f},
                                   {.text = "x" + toText(energyOf(chapter)), .fontSize = 22}});
    cost->setAnchor(0.5f, 0.5f);
    cost->setPosition(kCard.width / 2, 98);
    addChild(cost);
    // A chapter that is known but can't be swept yet keeps its costs, and its state stands where
    // the button would be.
    if (state) return;
    auto sweep = add_btn(g_load_ui + "btn/btn_green.png", "btn_sweep_" + toText(chapter.idx), kCard.width / 2, 46, this,
                         getTxt("x07014"));
    sweep->setOnClickHandlerWithSound([entry = chapter.entry] {
      g_systemEventManager->openUI(UI_NPC_TOWER_SWEEP_DETAIL, TowerSweepOpen{.chapter = entry});
    });
  }

  // What the floors can drop takes dozens of queries: each card has a frame of its own for it.
  void showDropsAfter(const Chapter& chapter, int frames) {
    // Frames count as 1/30 s, so a card given 2 waits 2/30 s. The chapter is held by reference
    // over that time and must outlive the card's action; the list window passes chapters that it
    // gets from g_levelManager.
    runAction(act::sequence({act::delay(float(frames) / 30), act::call([this, &chapter] {
                               auto drops = dropsOf(chapter, {290, 204});
                               // With a height of 204 the drops reach from 122 to 326, between the
                               // costs at 98 and the caption at 342.
                               drops->setY(122);
                               addChild(drops);
                             })}));
  }
};

}  // namespace

// --- all chapters

void NpcTowerSweepUI::ctor(const OpenArgs& data) {
  uiLayerBg = "arenaBigBg";
  constexpr Size window{1160, 600};
  BaseUI::ctor(data, stageWindow(window, getTxt("x07017")));
  showMask(true, 0.7f);
  auto list = make<MMScrollPanel>(30.f, 30.f, window.width - 60, kCard.height, false);
  bool firstLockShow = false;
  int swept = 0;
  std::vector<std::pair<Ref<ChapterCard>, const Chapter*>> known;
  for (auto* chapter : g_levelManager->chaptersOf(kTowerChapters)) {
    // Known are the chapters that may be swept and the first one that may not. If 1 and 2 may and
    // 3 and 4 may not, 3 still shows its drops and costs with x07033, and 4 gets the lock and
    // x07032.
    bool may = g_roleData->player.isCanSweepNpcTower(chapter->entry).allowed, isKnown = may || !firstLockShow;
    // Set only after isKnown has read it, or the first barred chapter would be locked too.
    firstLockShow |= !may;
    swept += may;
    const char* state = may ? nullptr : isKnown ? "x07033" : "x07032";
    auto card = make<ChapterCard>(*chapter, isKnown, state);
    list->addScrollNode(card, swept + firstLockShow > 1 ? 12 : 0);
    if (isKnown) known.emplace_back(card, chapter);
  }
  // The last ones are in view.
  for (size_t i = 0; i < known.size(); ++i)
    known[known.size() - 1 - i].first->showDropsAfter(*known[known.size() - 1 - i].second, int(i));
  addChild(list);
  addScrollArrows(*list, 4);
  // The last one that can be swept is in view.
  list->setScrollMoveHdr(std::min(0.f, list->width() - float(swept + 1) * (kCard.width + 12)), 0);
}

void NpcTowerSweepUI::onBackHandler() {
  onCloseHandler();
  g_systemEventManager->openUI(UI_NPC_TOWER);  // it lies below, usually
}

// --- the sweep of one

constexpr Size kWindow{760, 600};

void NpcTowerSweepDetailUI::ctor(const OpenArgs& data) {
  uiLayerBg = "arenaBigBg";
  chapter_ = g_levelManager->getChapterByEntry(data.getOr<TowerSweepOpen>().chapter);
  std::string title = chapter_ ? getTxt("x07015", int64_t(chapter_->idx)) + " " + getTxt("x07018") : "";
  BaseUI::ctor(data, stageWindow(kWindow, title));
  showMask(true, 0.7f);
  // Without a chapter the window stays empty. cardCost and onStartSweep use chapter_ unchecked, so
  // none of the controls that lead to them may be built.
  if (!chapter_) return;
  powerNeed_ = energyOf(*chapter_);
  silver_.cost = g_dataManager->getVariableInt("GOD_SILVER_CARD_COST");
  gold_.cost = g_dataManager->getVariableInt("GOD_GOLD_CARD_COST");
  addCounter();
  addCards();
  addCosts();
  start_ =
      add_btn(g_load_ui + "btn_big_green.png", "btn_start_sweep", kWindow.width / 2, 64, this, getTxt("x07014"), 30);
  start_->onClick([this] { onStartSweep(); });
  addEventListener(TOWER_SWEEPS_TOLD, this, &NpcTowerSweepDetailUI::onTold);
  // Labels and buttons must exist by now, since showChooseNum writes to them. This call shows what
  // is known so far; the listener above repeats it when newer numbers are told.
  onTold();
  g_tower->sweeps.ask();
}

void NpcTowerSweepDetailUI::addCounter() {
  constexpr float y = 476;
  addChild(createMMLabel(getTxt("x07019"), 26, {250, y}, {.anchor = {1, 0.5f}}));
  auto frame = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {16, 16, 16, 16}, {150, 48});
  frame->setPosition(410, y);
  addChild(frame);
  count_ = createMMLabel("", 28, {410, y});
  addChild(count_);
  auto step = [&](const char* picture, const char* name, float x, std::function<void()> click) {
    auto button = add_btn(g_load_ui + "btn/" + picture + ".png", name, x, y, this);
    button->setCoolTime(0);
    button->onClick(std::move(click));
    return button;
  };
  less_ = step("decBtn_green", "btn_less", 300, [this] { showChooseNum(curChooseNum_ - 1); });
  more_ = step("addBtn_green", "btn_more", 520, [this] {
    // At the limit the plus button sells another sweep, if purchases are left. With 3 of 3 chosen
    // it asks, with 2 of 3 it goes to 3.
    if (curChooseNum_ >= sweepsLeft() && mayBuy()) offerToBuy();
    else showChooseNum(curChooseNum_ + 1);
  });
}

void NpcTowerSweepDetailUI::addCards() {
  constexpr float y = 290, height = 190;
  addChild(createMMLabel(getTxt("x07020"), 26, {kWindow.width / 2, 416}, {.color = C3_YELLOW_GOLD}));
  auto add = [&](Card& card, int number, float x) {
    std::string name = toText(number);
    auto button = add_btn(g_load_ui + "npc_tower_card_" + name + ".png", "btn_card_" + name, x, y, this);
    // Brings the picture to a height of 190, whatever its own size. The check is a child of the
    // button, so its scale of 2.4 is multiplied by this one.
    button->setScale(height / button->height());
    button->setPressScale(1.1f);
    card.check = add_img(g_load_ui + "sign_checkIcon.png", "", button->width() / 2, button->height() / 2, button.get());
    card.check->setScale(2.4f);
    card.check->setVisible(false);
    // The reference is to silver_ or gold_, members of the window, so it stays valid after
    // addCards has returned.
    button->setOnClickHandlerWithSound([this, &card] {
      card.selected = !card.selected;
      card.check->setVisible(card.selected);
      showCosts();
    });
  };
  add(silver_, 2, kWindow.width / 2 - 110);
  add(gold_, 3, kWindow.width / 2 + 110);
}

void NpcTowerSweepDetailUI::addCosts() {
  auto cost = [this](const char* key, const char* icon, float x) {
    // Icon and number are placed from the caption's width, so a longer translation pushes them
    // right: a caption 100 wide at 160 puts them at 284 and 310.
    auto caption = createMMLabel(getTxt(key), 24, {x, 146}, {.anchor = {0, 0.5f}});
    addChild(caption);
    add_img(g_load_ui + icon, "", x + caption->width() + 24, 146, this)->setScale(0.8f);
    auto value = createMMLabel("", 26, {x + caption->width() + 50, 146}, {.anchor = {0, 0.5f}});
    addChild(value);
    return value;
  };
  diamonds_ = cost("x07021", "img/costIcon9.png", 160);
  energy_ = cost("x07022", "img/costIcon2.png", 430);
}

int64_t NpcTowerSweepDetailUI::cardCost() const {
  // A card is paid for on each floor of each sweep: 2 sweeps of 5 floors, with silver at 10 and
  // gold at 20, cost 2 * 5 * 30 = 300. The cast makes the whole product 64 bits wide.
  return curChooseNum_ * int64_t(chapter_->stages.size()) *
         ((silver_.selected ? silver_.cost : 0) + (gold_.selected ? gold_.cost : 0));
}

void NpcTowerSweepDetailUI::showCosts() {
  diamonds_->setText(toText(cardCost()));
  energy_->setText(toText(curChooseNum_ * powerNeed_));
}

void NpcTowerSweepDetailUI::showChooseNum(int number) {
  int left = sweepsLeft();
  // Asked for 5 with 3 left, it chooses 3. onTold passes the number left, so the window starts
  // with all of them chosen.
  curChooseNum_ = std::min(left, std::max(0, number));
  // Stays enabled at the limit while sweeps can be bought, because the click then offers one. The
  // start button is enabled at 0 for the same reason.
  more_->setEnabled(curChooseNum_ < left || mayBuy());
  // The player can step down to 1 only; 0 is reached just when no sweep is left.
  less_->setEnabled(curChooseNum_ > 1);
  start_->setEnabled(curChooseNum_ > 0 || mayBuy());
  count_->setText(toText(curChooseNum_) + "/" + toText(left));
  showCosts();
}

int NpcTowerSweepDetailUI::sweepsLeft() { return g_tower->sweeps->clean_max() - g_tower->sweeps->clean_num(); }

bool NpcTowerSweepDetailUI::mayBuy() { return g_tower->sweeps->used() < g_tower->sweeps->max(); }

void NpcTowerSweepDetailUI::offerToBuy() {
  auto& price = *g_tower->sweeps;
  proto::TowerBuySweepReq request;
  // The request carries the price that the question shows, and the handler keeps a copy, so a
  // price told meanwhile doesn't alter what was agreed to.
  request.set_price(price.diamond());
  MMAlert::show(getTxt("x07027", price.diamond(), price.used(), price.max()),
                {.ok = [this, request] { spend<proto::TowerBuySweepRes>(*more_, request, this, {}); },
                 .isCancel = true,
                 .target = this});
}

void NpcTowerSweepDetailUI::onStartSweep() {
  // With nothing left the button leads to the purchase instead. Buying doesn't start a sweep, so
  // the player has to press again afterwards.
  if (sweepsLeft() <= 0 && mayBuy()) return offerToBuy();
  // Filled before the question is shown: count and cards are sent as confirmed, even if
  // TOWER_SWEEPS_TOLD resets the count while the alert is open.
  proto::TowerSweepReq request;
  request.set_chapter(chapter_->entry);
  request.set_times(curChooseNum_);
  request.set_silver_card(silver_.selected);
  request.set_gold_card(gold_.selected);
  std::string cards = silver_.selected || gold_.selected ? getTxt("x07026", cardCost()) : getTxt("x07036");
  MMAlert::show(getTxt("x07024", chapter_->idx, curChooseNum_) + "\n" + cards,
                {.ok = [this, request] { sweep(request); }, .isCancel = true, .target = this});
}

void NpcTowerSweepDetailUI::sweep(const proto::TowerSweepReq& request) {
  spend<proto::TowerSweepRes>(*start_, request, this, [this, request](const proto::TowerSweepRes& reply) {
    std::vector<SweepCell> cells;
    // The lists for silver and gold can be shorter than the main one; a floor that they lack gets
    // an empty list instead of a read past the end.
    auto dropsAt = [](auto& floors, int i) { return i < floors.size() ? DropList(floors[i].drop()) : DropList(); };
    // Drops and floors are matched by position, and the shorter of the two ends the loop.
    for (int i = 0; i < reply.drops_size() && size_t(i) < chapter_->stages.size(); ++i) {
      const Row& floor = chapter_->stages[size_t(i)]->info;
      // Experience and gold come from the floor's row and not from the reply: 50 a sweep shows 150
      // for 3. The factor is the request's own count, since curChooseNum_ may have been reset by
      // now.
      SweepCell cell{.title = getTxt("x07037", i + 1, floor.text("name")),
                     .exp = floor.integer("player_xp") * request.times(),
                     .gold = floor.integer("gold") * request.times(),
                     .rewards = {{dropsAt(reply.drops(), i)}}};
      if (request.silver_card()) cell.rewards.push_back({dropsAt(reply.silver_drops(), i), getTxt("x07028")});
      if (request.gold_card()) cell.rewards.push_back({dropsAt(reply.gold_drops(), i), getTxt("x07029")});
      cells.push_back(std::move(cell));
    }
    // A last cell without title or rewards marks the end of the sweep.
    cells.push_back({.finished = true});
    make<SweepAlert>(std::move(cells))->show(*this);
  });
}

}  // namespace zaro
