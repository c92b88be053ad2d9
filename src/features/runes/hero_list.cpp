/*
 * Fills a dialog with a cell per hero, in the order that sortHeroData gives, and reports the
 * chosen one. Tapping a cell, or following the guide's step on the first cell, ends in select,
 * which closes the dialog and then calls the callback passed to ctor. Each cell builds its rune
 * summary from fresh RuneInfo values.
 */
#include "features/runes/hero_list.h"

#include "model/role_data.h"
#include "services/colors.h"
#include "services/language_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"
#include "widgets/portrait.h"

namespace zaro {

constexpr Size kFrame{979, 651}, kCell{870, 182};
constexpr int kFirstHeroStep = 12630;

void RuneHeroList::ctor(std::function<void(const Ref<ClientHero>&)> selected) {
  MMDialog::ctor(kFrame, getTxt("c00045"));
  selected_ = std::move(selected);
  auto heroes = RuneDataHelp::sortHeroData();
  auto list = createListView((kFrame.width - kCell.width) / 2, 56, kCell.width, 500);
  list->setCellSize(kCell);
  list->onAddChildComplete([this, heroes](Node& cell, int index) {
    // The guide points at the first cell alone. A cell with index 0 exists only when there is a
    // hero, so heroes.front() is valid below.
    if (index > 0) return;
    g_newGuideManager->setCheckPoint(kFirstHeroStep, &cell, "HeroList", [this, heroes] { select(heroes.front()); });
    g_newGuideManager->check(kFirstHeroStep);
  });
  addChild(list);
  list->reloadByData(heroes, [this](const Ref<ClientHero>& hero, int) { return makeCell(hero); });
  if (heroes.empty()) add_txt(30, getTxt("m00409"), kFrame.width / 2, kFrame.height / 2, this, {.color = C3_GRAY});
  add_txt(22, getTxt("m00408"), kFrame.width / 2, 36, this, {.color = C3_WHITE2});
}

void RuneHeroList::select(const Ref<ClientHero>& hero) {
  // The parameter can refer to the hero captured by a cell's own click handler. This copy keeps
  // him alive even if close() lets that handler go.
  Ref<ClientHero> chosen = hero;
  close();
  selected_(chosen);
}

Ref<Node> RuneHeroList::makeCell(const Ref<ClientHero>& hero) {
  auto cell = make<MMNode>();
  cell->setAnchor(0.5f, 0.5f);
  cell->setContentSize(kCell);
  auto ground = add_btn(g_load_ui + "rune_hero_cell_bg.png", "rune_hero_" + toText(hero->entry), kCell.width / 2,
                        kCell.height / 2, cell.get());
  ground->setPressScale(1.01f);
  ground->setOnClickHandlerWithSound([this, hero] { select(hero); });
  auto face = make<MMHeroItem>(HeroFace(*hero));
  face->setScale(0.9f);
  face->showLevel(hero->level);
  face->setPosition(92, kCell.height / 2);
  cell->addChild(face);

  // The number picks one of three plates, so a type outside 1 to 3 must be pulled in: 0 becomes 1
  // and 5 becomes 3.
  int type = std::clamp(RoleData::getHeroType(hero->entry), 1, 3);
  auto plate =
      add_img(g_load_ui + "zaro_rolePanelUI/RoleListCarrerBg" + toText(type) + ".png", "", 260, 146, cell.get());
  add_txt(24, getHeroName(hero->entry, hero->quality), 260, 146, cell.get(),
          {.color = getHeroColor(hero->quality), .maxWidth = plate->width() - 40});

  auto runes = RuneDataHelp::getHeroRuneList(*hero);
  // The first rune speaks for the whole hero here. While his level allows it no level at all,
  // another text takes the place of the cap.
  std::string cap = runes[0].maxLevel > 0 ? getTxt("m00405") + toText(runes[0].maxLevel) : getTxt("m00406");
  add_txt(22, cap, kCell.width - 30, 146, cell.get(), {.anchor = {1, 0.5f}, .color = C3_WHITE2});
  constexpr float kRow = 640;
  for (auto& rune : runes) {
    // Centres the icon in its fifth of the row. A slot is 640 / 5 = 128 wide, so idx 0 lies at 190
    // + 64 = 254 and idx 4 at 190 + 576 = 766.
    float x = 190 + kRow / kRuneSlots * (float(rune.idx) + 0.5f);
    auto icon = add_img(g_load_assets + "img/icon/rune/" + rune.icon + ".png", "", x, 80, cell.get());
    icon->setScale(0.62f);
    icon->setGrey(rune.isLocked);
    std::string text = rune.isLocked ? toText(rune.runeUnLockLv) + getTxt("m00407") : "Lv." + toText(rune.curLevel);
    add_txt(20, text, x, 34, cell.get(), {.color = rune.isLocked ? Color{146, 156, 178} : C3_WHITE});
  }
  return cell;
}

}  // namespace zaro
