#include "features/training/hero_selector.h"

#include <algorithm>

#include "model/role_data.h"
#include "services/language_manager.h"
#include "shell/open/training_open.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_button.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/portrait.h"
#include "widgets/side_tabs.h"

namespace zaro {
namespace {

constexpr Size kWindow{960, 640}, kCell{440, 164};
constexpr int kPickSteps[] = {11202, 11208}, kAngelStep = 11207;

struct Unit {
  UnitKind kind;
  int entry;
  UnitLevel level;
  std::string name;
  Color color;
  Ref<MMNode> icon;
};

Unit unitOf(const ClientHero& hero) {
  return {UnitKind::Hero,
          hero.entry,
          {hero.level, hero.xp},
          getHeroName(hero.entry, hero.quality),
          getQualityColor(hero.quality / 10),
          make<MMHeroItem>(HeroFace(hero))};
}
Unit unitOf(const ClientAngel& angel) {
  return {UnitKind::Angel,         angel.angel_entry,       {angel.serverInfo->level(), angel.serverInfo->exp()},
          angel.info.text("name"), angel.getQualityColor(), make<MMAngelItem>(AngelFace(angel))};
}

Ref<MMNode> createCell(const Unit& unit, bool trainsHere,
                       const std::function<void(const HeroSelector::Choice&)>& choose) {
  auto cell = make<MMNode>();
  cell->setContentSize(kCell);
  LevelHelp help(unit.kind, unit.entry);
  bool full = help.isFull(unit.level);
  auto ground = createButton(g_load_ui + "zaro_rolePanelUI/HeroListPanelBg1.png", "",
                             {kCell.width / 2, kCell.height / 2}, "train_pick_" + toText(int64_t(unit.entry)));
  ground->setMargins({30, 30, 30, 30});
  ground->setContentSize({kCell.width - 8, kCell.height - 8});
  ground->setPressScale(1.01f);
  ground->setEnabled(!trainsHere, false);
  ground->setOnClickHandlerWithSound([=] {
    if (full) g_alertManager->floatMsg(getTxt("m00316"));
    else choose({false, unit.kind, unit.entry});
  });
  cell->addChild(ground);
  unit.icon->setPosition(84, kCell.height / 2);
  cell->addChild(unit.icon);
  constexpr float x = 170;
  add_txt(26, unit.name, x, 124, cell.get(), {.anchor = {0, 0.5f}, .color = unit.color, .maxWidth = 250});
  auto caption = add_txt(22, getTxt("m00313"), x, 86, cell.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW});
  add_txt(22, toText(int64_t(unit.level.level)), x + caption->width() + 10, 86, cell.get(), {.anchor = {0, 0.5f}});
  if (full) {
    add_txt(24, getTxt("m00314"), x, 46, cell.get(), {.anchor = {0, 0.5f}, .color = C3_YELLOW});
  } else {
    auto bar =
        make<MMProgressBar>(g_load_ui + "train_progress_bg.png", g_load_ui + "train_progress.png", x + 100, 46.f);
    bar->setPercent(unit.level.exp, help.getNeeded(unit.level.level));
    cell->addChild(bar);
  }
  if (!trainsHere) return cell;
  auto badge = add_img(g_load_ui + "training.png", "", 84, 36, cell.get());
  badge->setZOrder(2);
  auto stop = add_btn(g_load_ui + "btn_red.png", "btn_train_stop", 356, 84, cell.get(), getTxt("c00320"), 22);
  stop->setScale(0.8f);
  stop->setOnClickHandlerWithSound([=] { choose({true, unit.kind, unit.entry}); });
  return cell;
}

}  // namespace

void HeroSelector::ctor(const proto::TrainSlot& current, const std::vector<proto::TrainSlot>& training,
                        std::function<void(const Choice&)> choose) {
  MMDialog::ctor(kWindow, getTxt("m00317"));
  current_ = current;
  training_ = training;
  choose_ = std::move(choose);
  list_ = createListView(36, 28, 2 * kCell.width + 8, kWindow.height - 116);
  list_->setCellSize(kCell);
  list_->setRowNum(2);
  addChild(list_);
  auto tabs = make<SideTabs>(std::vector<std::string>{getTxt("m00319"), getTxt("m00320")},
                             [this](int now, int) { onTab(now); });
  tabs->setPosition(kWindow.width, kWindow.height - 130);
  addChild(tabs, -8);
  tabs->setSelectIndex(current.refer_type() == int(UnitKind::Angel) ? 2 : 1);
  g_newGuideManager->setCheckPoint(kAngelStep, tabs->getTab(2), UI_Train,
                                   [tabs = tabs.get()] { tabs->setSelectIndex(2); });
  g_newGuideManager->check(kAngelStep);
}

void HeroSelector::onTab(int kind) {
  childByName<MMLabel>("dialog_title")->setText(getTxt(UnitKind(kind) == UnitKind::Hero ? "m00317" : "m00318"));
  std::vector<Unit> units;
  auto add = [&](int entry, auto& unit) {
    bool here = current_.refer_id() == entry && current_.refer_type() == kind;
    bool elsewhere = std::ranges::any_of(
        training_, [&](auto& slot) { return slot.refer_type() == kind && slot.refer_id() == entry; });
    if (here) units.insert(units.begin(), unitOf(unit));
    else if (!elsewhere) units.push_back(unitOf(unit));
  };
  if (UnitKind(kind) == UnitKind::Hero)
    for (auto& hero : g_roleData->sortHeroes()) add(hero->entry, *hero);
  else
    for (auto& angel : g_roleData->angelManager.getCalledAngelTable()) add(angel->angel_entry, *angel);
  list_->onLoadComplete([this] {
    if (Node* first = list_->cell(0)) {
      auto* pick = dynamic_cast<MMSButton*>(first->children().front().get());
      for (int step : kPickSteps) setCheckButton(step, pick, UI_Train);
      for (int step : kPickSteps) g_newGuideManager->check(step);
    }
  });
  list_->reloadByData(units, [this, kind](const Unit& unit, int) {
    return createCell(unit, current_.refer_id() == unit.entry && current_.refer_type() == kind, choose_);
  });
}

}  // namespace zaro
