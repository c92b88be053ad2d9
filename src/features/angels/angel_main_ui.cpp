/*
 * Shows the angel in angelManager.curAngel: her card on the left and, on the panel at the right, a
 * tab with skills or auras. curAngel is shared with the gallery, so angel_ remembers whose screen
 * this is and show puts it back. update rebuilds card and tab for another angel or a new star;
 * smaller changes go to showSouls, showProgress and refreshCells. showTab drops the tab's widgets
 * before building the next, so a null level_, exp_ or souls_ tells the handlers that the tab on
 * show has none.
 */
#include "features/angels/angel_main_ui.h"

#include <algorithm>

#include "engine/action.h"
#include "model/level_help.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "shell/function_type.h"
#include "shell/open/angels_open.h"
#include "shell/shortage.h"
#include "shell/soul_sources.h"
#include "widgets/angel_call.h"
#include "widgets/button_glow.h"
#include "widgets/guide_button.h"
#include "widgets/main_scene_role_box.h"
#include "widgets/masks.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/scroll_arrows.h"
#include "widgets/side_tabs.h"
#include "widgets/star_panel.h"

namespace zaro {

constexpr Size kPanel{660, 650};
constexpr int kCloseStep = 10296, kAuraStep = 11520;
constexpr int kSpellSteps[] = {12530, 12540, 12550}, kAuraSteps[] = {11521, 11522};

// Her power in large digits, which leap when it has grown.
class AngelFightPanel : public MMNode {
 public:
  void ctor() {
    add_img(g_load_ui + "angel_circle_fight_title.png", "", 40, 0, this);
    number_ = make<DigitLabel>("0", g_load_ui + "angel_circle_fight_num.png", 21.f, 32.f);
    number_->setAnchor(0, 0.5f);
    number_->setPosition(90, 0);
    addChild(number_);
    addEventListener(INFO_CHANGE_NTF_ANGEL, this, &AngelFightPanel::onAngel);
    update();
  }

 private:
  void onAngel(const AngelChange&) { update(); }
  void update() {
    ClientAngel* angel = g_roleData->angelManager.curAngelInfo();
    if (!angel || !angel->called()) return;
    int power = angel->serverInfo->ability();
    number_->setText(toText(power));
    // Only a power above the highest shown so far leaps. After 500, a fall to 450 changes the text
    // alone, and so does a rise to 480, because shown_ stays at 500. It starts at 0, so a new
    // panel leaps at its first positive power too.
    if (power > shown_) number_->runAction(act::sequence({act::scaleTo(0.2f, 1.5f), act::scaleTo(0.05f, 1)}));
    shown_ = std::max(shown_, power);
  }

  Ref<DigitLabel> number_;
  int shown_ = 0;
};

// --- the screen

void AngelMainUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.closeButton = false});
  AngelManager& angels = g_roleData->angelManager;
  int wanted = data.getOr<AngelOpen>().angel;
  if (!wanted) angels.sortAngel();  // the gallery keeps its order while one of its angels is looked at
  // Zero means that no angel was named, and the first called one is taken. Both variables are set
  // together, since the builders below read curAngel.
  angel_ = angels.curAngel = wanted ? wanted : angels.getFirstCalledAngel();
  addChild(make<GameMaskPanel>(), -200);

  panel_ = createScale9Sprite(g_load_ui + "angel_bg_right.png", {60, 60, 60, 60}, kPanel);
  panel_->setPosition(806, height() / 2 - 6);
  addChild(panel_, 1);
  auto tabs =
      make<SideTabs>(std::vector<std::string>{getTxt("z00001"), getTxt("z00002")}, [this](int, int) { showTab(); });
  tabs->setPosition(kPanel.width, 540);
  if (g_roleData->isFunctionBlack(ANGEL_GLORY_TYPE)) tabs->hideTab(Auras);
  panel_->addChild(tabs, -1);
  tabs_ = tabs;
  g_newGuideManager->setCheckPoint(kAuraStep, tabs_->getTab(Auras), UI_Angel_Main,
                                   [this] { tabs_->setSelectIndex(Auras); });
  auto close =
      add_btn(g_load_ui + "btn/closeBtn.png", "angel_btn_close", kPanel.width - 18, kPanel.height - 18, panel_.get());
  close->setOnClickHandlerWithSound([this] { onCloseHandler(); }, "GameWinCloseClick");
  setCheckButton(kCloseStep, close.get(), UI_Angel_Main);
  auto arrows = make<MMNode>();
  addTurnArrows(*arrows, {"angel_before", "angel_next", 44, width() - 36, 320}, [this](int step) { toOther(step); });
  addChild(arrows, 2);
  showCard();
  if (card_) card_->moveToLeft();
  // Nothing else in ctor calls showTab directly; the first content comes through the callback
  // given to SideTabs.
  tabs_->setSelectIndex(wanted ? Skills : Auras);

  addEventListener(INFO_CHANGE_NTF_ANGEL, this, &AngelMainUI::onAngel);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &AngelMainUI::onPlayer);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &AngelMainUI::onItems);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &AngelMainUI::update);
  // The panel lies at 1 and the arrows at 2: at 100 the card covers both, and at 0 it goes back
  // beneath them.
  qx_eventManager->addEventListener<NoData>(Card_Move_To_Right, this, [this](const NoData&) { card_->setZOrder(100); });
  qx_eventManager->addEventListener<NoData>(Card_Move_To_Left, this, [this](const NoData&) { card_->setZOrder(0); });
  g_newGuideManager->check(kAuraStep);
}

// Only the sign of step counts. Without another called angel nothing changes. The event goes out
// after update, when the screen already shows the angel it names.
void AngelMainUI::toOther(int step) {
  AngelManager& angels = g_roleData->angelManager;
  ClientAngel* angel = step > 0 ? angels.getNextCalledAngelInfoByEntry(angels.curAngel)
                                : angels.getfrontCalledAngelInfoByEntry(angels.curAngel);
  if (!angel) return;
  angel_ = angels.curAngel = angel->angel_entry;
  update();
  dispatchEvent(update_angel_gui_preview_event, angels.curAngel);
}

void AngelMainUI::show() {
  // Visibility is read before BaseUI::show changes it. Coming back from hidden also makes up for
  // the changes that refreshCells skipped meanwhile.
  bool wasHidden = !isVisible();
  BaseUI::show();
  if (!wasHidden) return;
  g_roleData->angelManager.curAngel = angel_;  // the gallery may have shown another
  update();                                    // and she may have trained
}

void AngelMainUI::update() {
  showCard();
  showTab();
}

void AngelMainUI::showCard() {
  if (card_) std::exchange(card_, nullptr)->removeFromParent();
  int entry = g_roleData->angelManager.curAngel;
  if (!entry) return;
  card_ = make<MMCardGroup>(CardFace::angel(entry));
  card_->setPosition(272, height() / 2 - 6);
  addChild(card_);
}

void AngelMainUI::showTab() {
  // The offset has to be read while the old list still exists. buildAuras puts it back if the same
  // angel is shown again, for example after a star.
  if (auras_) aurasY_ = auras_->inner().y();
  if (tab_) std::exchange(tab_, nullptr)->removeFromParent();
  cells_.clear();
  level_ = exp_ = nullptr;
  souls_ = nullptr;
  ClientAngel* angel = g_roleData->angelManager.curAngelInfo();
  if (!angel || !angel->called()) return;
  tab_ = tabs_->getSelectIndex() == Skills ? buildSkills(*angel) : buildAuras(*angel);
  panel_->addChild(tab_, 1);
}

Ref<MMNode> AngelMainUI::buildSkills(const ClientAngel& angel) {
  auto tab = make<MMNode>();
  addFigure(*tab, angel);
  // The souls have a node of their own, so that onItems can redraw this part without rebuilding
  // the figure and the skills.
  souls_ = make<MMNode>();
  tab->addChild(souls_);
  showSouls(angel);
  add_img(g_load_ui + "angel_line_aura_panel.png", "", kPanel.width / 2, 262, tab.get());
  add_txt(26, getTxt("z000012"), kPanel.width / 2, 236, tab.get(), {.color = C3_YELLOW_GOLD});
  addGold(*tab, 440, 236);
  for (int i = 0; i < angel.serverInfo->spells_size() && i < 2; ++i) {
    auto cell = make<AngelSpellCell>(AngelSpellCell::Spell, i);
    cell->setPosition(i ? 338 : 20, 34);
    tab->addChild(cell);
    cells_.push_back(cell);
  }
  pointAt(kSpellSteps, "btn_spell_0");
  return tab;
}

void AngelMainUI::addFigure(Node& tab, const ClientAngel& angel) {
  add_img(g_load_ui + "angel_bg_platform.png", "", 176, 366, &tab)->setScale(0.74f);
  auto figure = make<MainSceneRoleBox>(FigureKind::Angel, angel.info.text("image_id"));
  figure->setPosition(176, 374);
  figure->setScale(0.95f * float(angel.info.number("image_zoom_rate")));
  tab.addChild(figure);
  constexpr float x = 350;
  // Places a caption and returns the empty label behind it; measuring the caption's width keeps
  // the two apart however long the text is.
  auto line = [&](const char* caption, float y) {
    auto name = add_txt(24, getTxt(caption), x, y, &tab, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
    return add_txt(24, "", x + name->width() + 14, y, &tab, {.anchor = {0, 0.5f}});
  };
  add_txt(36, angel.info.text("name"), x, 596, &tab, {.anchor = {0, 0.5f}, .color = angel.getQualityColor()});
  add_img(g_load_ui + format("angel_type_bar_%d.png", std::max(1, int(angel.info.integer("vision_type")))), "", x + 96,
          548, &tab);
  level_ = line("z00007", 504);
  exp_ = line("z00008", 470);
  showProgress();
  auto power = make<AngelFightPanel>();
  power->setPosition(x - 4, 428);
  tab.addChild(power);
}

void AngelMainUI::showSouls(const ClientAngel& angel) {
  Node* line = souls_.get();
  line->removeAllChildren();
  line->addChild(make<StarGroup>(350.f, 382.f, angel.star, angel.max_star));
  constexpr float y = 312;
  add_img(g_load_ui + "img_diamond_small.png", "", 46, y, line);
  auto bar = make<MMProgressBar>(g_load_ui + "progress_long_bg.png", g_load_ui + "progress_long.png", 222.f, y);
  line->addChild(bar);
  // At the highest star there is no next price: the bar carries a text instead of owned against
  // needed souls, and the upgrade button below is left out.
  bool top = angel.star >= angel.max_star;
  if (top) bar->setBarText(getTxt("z00009"));
  else bar->setPercent(g_roleData->getItemNum(angel.activation_item), angel.upstarDiamondNum());
  auto more = add_btn(g_load_ui + "btn/addBtn_red.png", "diamond_add", 402, y, line);
  more->setOnClickHandlerWithSound(
      [this, stone = angel.activation_item] { RoleEquipGetSoulPanel::open(*this, stone); });
  if (top) return;
  auto upstar = add_btn(g_load_ui + "btn/btn_green.png", "btn_upstar", 540, y, line, getTxt("z000010"));
  if (angel.starable()) addGlow(*upstar);
  upstar->setOnClickHandlerWithSound([this, entry = angel.angel_entry] {
    upstarAngel(entry, this, [](int64_t gold) { return canPay(COST_COIN_TYPE, gold); });
  });
}

Ref<MMNode> AngelMainUI::buildAuras(const ClientAngel& angel) {
  auto tab = make<MMNode>();
  auto power = make<AngelFightPanel>();
  power->setPosition(200, 600);
  tab->addChild(power);
  addGold(*tab, 440, 600);
  add_img(g_load_ui + "angel_line_aura_panel.png", "angel_aura_split", kPanel.width / 2, 566, tab.get());
  auto list = make<MMScrollPanel>(28.f, 26.f, AngelSpellCell::kAuraSize.width, 528.f);
  // One aura for each star she can reach, but six at most: a max_star of 4 gives four cells, 8
  // gives six.
  for (int i = 0; i < std::min(6, angel.max_star); ++i) {
    auto cell = make<AngelSpellCell>(AngelSpellCell::Aura, i);
    list->addScrollNode(cell, i ? 8.f : 0.f);
    cells_.push_back(cell);
  }
  tab->addChild(list);
  // The offset is used only if the last aura list was hers; for another angel the list keeps its
  // own starting position.
  if (aurasOf_ == angel.angel_entry) list->setOffset({0, aurasY_});  // where the player had scrolled to
  aurasOf_ = angel.angel_entry;
  auras_ = list.get();
  pointAt(kAuraSteps, "btn_aura_0");
  return tab;
}

// The guide has the player raise the first skill or aura.
void AngelMainUI::pointAt(std::span<const int> steps, const char* button) {
  // Runs with each build of a tab, as the cells of the previous one are gone and the checkpoints
  // need the new button. A step is registered before it is checked, so the guide finds its target.
  if (cells_.empty()) return;
  for (int step : steps) {
    g_newGuideManager->setCheckPoint(step, cells_[0]->childByName(button), UI_Angel_Main,
                                     [cell = cells_[0].get()] { cell->raiseOnce(); });
    g_newGuideManager->check(step);
  }
}

void AngelMainUI::addGold(Node& tab, float x, float y) {
  gold_ = make<ResIconNum>(COST_COIN_TYPE, g_roleData->player.gold, 22.f);
  gold_->setAnchor(0, 0.5f);
  gold_->setPosition(x, y);
  tab.addChild(gold_);
}

void AngelMainUI::refreshCells() {
  // Nothing is lost by leaving a hidden screen alone, because show rebuilds card and tab when it
  // returns.
  if (!isVisible()) return;
  if (gold_) gold_->updateNum(g_roleData->player.gold);
  for (auto& cell : cells_) cell->refresh();
}

void AngelMainUI::onAngel(const AngelChange& change) {
  // A star changes the card, the star row and the tab at once, so everything is rebuilt. A changed
  // skill only needs a new face on the card, which stays where it is.
  if (change.fields.has("star")) return update();
  if (card_ && (change.fields.has("spell0") || change.fields.has("spell1")))
    card_->setFace(CardFace::angel(g_roleData->angelManager.curAngel));
  showProgress();
  refreshCells();
}

void AngelMainUI::onItems(const ItemChange& change) {
  ClientAngel* angel = g_roleData->angelManager.curAngelInfo();
  // souls_ exists on the skills tab alone, and of the changed items only her activation item
  // matters to it.
  if (souls_ && std::ranges::find(change.entries, angel->activation_item) != change.entries.end()) showSouls(*angel);
}

// Called by addFigure for the first filling and by onAngel for later changes; on the aura tab both
// labels are null and nothing is written.
void AngelMainUI::showProgress() {
  ClientAngel* angel = g_roleData->angelManager.curAngelInfo();
  if (!angel || !angel->called()) return;
  int level = angel->serverInfo->level();
  if (level_) level_->setText(toText(level));
  if (exp_) exp_->setText(levelProgress(angel->serverInfo->exp(), AngelManager::getAngelFullXP(level)));
}

}  // namespace zaro
