/*
 * Lets the player choose a hero or an angel for a training slot, or stop the one who trains there.
 * Each kind has a tab, whose list is built when first shown and afterwards only made visible
 * again. Lists hold entries; unitOf turns one into what a cell displays, createCell builds the
 * cell, and its buttons report a Choice to the function given to ctor. When a list has loaded, the
 * guide's steps are tied to a unit that can still learn.
 */
#include "features/training/hero_selector.h"

#include <algorithm>

#include "model/hero_order.h"
#include "proto/units.pb.h"
#include "services/language_manager.h"
#include "shell/open/training_open.h"
#include "widgets/alert_manager.h"
#include "widgets/cards.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_button.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/portrait.h"
#include "widgets/side_tabs.h"

namespace zaro {
namespace {

constexpr int kPickSteps[] = {11202, 11208}, kAngelStep = 11207;

// Brings heroes and angels into one form, so that createCell and the search for a learner need not
// tell them apart.
struct Unit {
  UnitKind kind;
  int entry;
  UnitLevel level;
  std::string name;
  Color color;
  Ref<MMNode> icon;
  std::string badge;  // his vocation's, or her type's
};

Unit unitOf(const ClientHero& hero) {
  return {UnitKind::Hero,
          hero.entry,
          {hero.level, hero.xp},
          getHeroName(hero.entry, hero.quality),
          getHeroColor(hero.quality),
          make<MMHeroItem>(HeroFace(hero)),
          CardFace::hero(hero.entry).badge};
}
Unit unitOf(const ClientAngel& angel) {
  return {UnitKind::Angel,
          angel.angel_entry,
          {angel.serverInfo->level(), angel.serverInfo->exp()},
          angel.info.text("name"),
          angel.getQualityColor(),
          make<MMAngelItem>(AngelFace(angel)),
          CardFace::angel(angel.angel_entry).badge};
}

Ref<UnitCell> createCell(const Unit& unit, bool trainsHere,
                         const std::function<void(const HeroSelector::Choice&)>& choose) {
  auto cell = make<UnitCell>(unit.icon, unit.badge, unit.name, unit.color, unit.level.level,
                             "train_pick_" + toText(unit.entry));
  LevelHelp help(unit.kind, unit.entry);
  bool full = help.isFull(unit.level);
  // Whoever trains in this slot can't be picked again, only stopped. Full units stay clickable, so
  // that the click can tell the reason.
  cell->button().setEnabled(!trainsHere, false);
  // Captured by value, because the handler outlives this call and with it the references to unit
  // and choose.
  cell->button().setOnClickHandlerWithSound([=] {
    if (full) g_alertManager->floatMsg(getTxt("m00316"));
    else choose({false, unit.kind, unit.entry});
  });
  constexpr Vec2 more = UnitCell::kMore;
  if (full) {
    add_txt(24, getTxt("m00314"), more.x, more.y, cell.get(), {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  } else {
    auto bar = make<MMProgressBar>(g_load_ui + "train_progress_bg.png", g_load_ui + "train_progress.png", more.x + 100,
                                   more.y);
    bar->setPercent(unit.level.exp, help.getNeeded(unit.level.level));
    cell->addChild(bar);
  }
  if (!trainsHere) return cell;
  auto badge = add_img(g_load_ui + "training.png", "", 84, 36, cell.get());
  badge->setZOrder(2);
  auto stop = add_btn(g_load_ui + "btn_red.png", "btn_train_stop", 356, 84, cell.get(), getTxt("c00320"), 22);
  stop->setScale(0.8f);
  // The same function gets picks and stops; the first field is true only for a stop.
  stop->setOnClickHandlerWithSound([=] { choose({true, unit.kind, unit.entry}); });
  return cell;
}

}  // namespace

void HeroSelector::ctor(const proto::TrainSlot& current, const std::vector<proto::TrainSlot>& training,
                        std::function<void(const Choice&)> choose) {
  UnitChoice::ctor(getTxt("m00317"));
  // The three members are set before a tab is selected, since onTab reads them to fill its list.
  current_ = current;
  training_ = training;
  choose_ = std::move(choose);
  auto tabs = make<SideTabs>(std::vector<std::string>{getTxt("m00319"), getTxt("m00320")},
                             [this](int now, int) { onTab(now); });
  tabs->setPosition(width(), height() - 130);
  addChild(tabs, -8);
  // An angel in the slot opens the second tab; a hero or an empty slot opens the first.
  tabs->setSelectIndex(current.refer_type() == UnitKind::Angel ? 2 : 1);
  g_newGuideManager->setCheckPoint(kAngelStep, tabs->getTab(2), UI_Train,
                                   [tabs = tabs.get()] { tabs->setSelectIndex(2); });
  g_newGuideManager->check(kAngelStep);
}

void HeroSelector::onTab(int kind) {
  childByName<MMLabel>("dialog_title")->setText(getTxt(UnitKind(kind) == UnitKind::Hero ? "m00317" : "m00318"));
  for (auto& other : lists_)
    if (other) other->setVisible(false);
  // The tab's number serves as the UnitKind too and counts from 1, the lists from 0.
  auto& list = lists_[kind - 1];
  if (list) return list->setVisible(true);
  list = addList();
  auto trainsHere = [this, kind](int entry) { return current_.refer_id() == entry && current_.refer_type() == kind; };
  std::vector<int> entries;
  auto add = [&](int entry) {
    // With 3, 5, 7 and 9 to choose from, 7 in this slot and 3 in another, the list becomes 7, 5,
    // 9. trainsHere is tested first, so the slot's own unit stays even if training_ contains it.
    bool elsewhere = std::ranges::any_of(
        training_, [&](auto& slot) { return slot.refer_type() == kind && slot.refer_id() == entry; });
    if (trainsHere(entry)) entries.insert(entries.begin(), entry);
    else if (!elsewhere) entries.push_back(entry);
  };
  if (UnitKind(kind) == UnitKind::Hero) {
    for (auto& hero : heroesInOrder()) add(hero->entry);
  } else {
    for (auto& angel : g_roleData->angelManager.getCalledAngelTable()) add(angel->angel_entry);
  }
  auto unit = [kind](int entry) {
    return UnitKind(kind) == UnitKind::Hero ? unitOf(*g_roleData->getHeroByEntry(entry))
                                            : unitOf(*g_roleData->getAngelByEntry(entry));
  };
  // Set before reloadByData, so that the end of that load isn't missed.
  list->onLoadComplete([kind, entries, unit, list = list.get()] {  // the lesson's hand wants one who can still learn
    auto learns = [&](int entry) { return !LevelHelp(UnitKind(kind), entry).isFull(unit(entry).level); };
    auto first = std::ranges::find_if(entries, learns);
    // If everyone is full, the index equals the number of entries, one past the last.
    auto* cell = list->cell<UnitCell>(int(first - entries.begin()));
    if (!cell || !list->isVisible()) return;  // the player has turned to the other one meanwhile
    // Both steps get their button before either is checked.
    for (int step : kPickSteps) setCheckButton(step, &cell->button(), UI_Train);
    for (int step : kPickSteps) g_newGuideManager->check(step);
  });
  list->reloadByData(entries, [this, unit, trainsHere](int entry, int) {
    return createCell(unit(entry), trainsHere(entry), choose_);
  });
}

}  // namespace zaro
