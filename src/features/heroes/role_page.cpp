/*
 * Builds the page of one hero: the figure, the data and stars, the card or the equipment list, and
 * a panel chosen by tab. The panels share the hero through roleCtr. The two hero events are
 * filtered by entry and lead to refresh(), which updates the panels; onHeroChange() also compares
 * the hero with before_ to pick the effects. addTabs() must run before the first tab is selected,
 * as that selection makes the left panel. Questions, item panels and success panels are added to
 * over_, above the rest.
 */
#include "features/heroes/role_page.h"

#include <algorithm>

#include "engine/action.h"
#include "features/heroes/about_equip_panel.h"
#include "features/heroes/equip_list_panel.h"
#include "features/heroes/guide_steps.h"
#include "features/heroes/role_equip_panel.h"
#include "features/heroes/role_skill_panel.h"
#include "features/heroes/success_panels.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/role_open.h"
#include "shell/soul_sources.h"
#include "tables/hero_quality.h"
#include "widgets/alert_manager.h"
#include "widgets/cards.h"
#include "widgets/dialog.h"
#include "widgets/guide_points.h"
#include "widgets/main_scene_role_box.h"
#include "widgets/side_tabs.h"

namespace zaro {

constexpr Size kWindow{676, 640};
constexpr Vec2 kCorner{466, 10}, kCard{276, 330};  // the window's lower left, the card's middle
constexpr float kAway = 800;                       // how far up what isn't shown waits, above the tallest window
static const std::string kFolder = g_load_ui + "zaro_rolePanelUI/";

void RolePage::ctor(const Ref<ClientHero>& hero, View view, const Ref<Node>& arrows) {
  setContentSize(kSize);
  roleCtr = make<RoleUICtr>(hero);
  // The first hero change is compared with this, so it is taken before the listeners are added.
  before_ = {hero->star, hero->quality, hero->ability, hero->spells};
  content_ = make<MMNode>();
  addChild(content_);
  over_ = make<MMNode>();
  over_->setContentSize(kSize);
  addChild(over_, 500);
  auto window = createScale9Sprite(g_load_ui + "bg/rolePanelBigBg1.png", {60, 60, 60, 60}, kWindow, {0, 0});
  window->setPosition(kCorner);
  content_->addChild(window);
  addFigure();
  roleUIInfoPanel = make<RoleUIInfoPanel>(*roleCtr);
  roleUIInfoPanel->setPosition(kCorner + Vec2{346, 356});
  content_->addChild(roleUIInfoPanel);
  roleUpStarPanel = make<RoleUpStarPanel>(*roleCtr, [this] { openSoulSources(); });
  roleUpStarPanel->setPosition(kCorner + Vec2{20, 292});
  content_->addChild(roleUpStarPanel);

  cardPlace_ = make<MMNode>();
  cardPlace_->setPosition(kCard);
  content_->addChild(cardPlace_, 5);
  showCard();
  equipListBtn = createButton(kFolder + "btnIcon.png", "", kCorner + Vec2{58, 586}, "EQUIP_LIST_BTN", "", 26,
                              kFolder + "btnIconSeleted.png");
  equipListBtn->setScale(0.84f);
  equipListBtn->setOnClickHandlerWithSound([this] { swapEquipList(); });
  content_->addChild(equipListBtn, 2);
  addTabs();
  addChild(arrows, 6);
  // Clamped to an existing tab, so a tab of 0 becomes 1. If no tab ends up selected, the next line
  // falls back to Equipment.
  tabGroup->setSelectIndex(std::clamp(view.tab, 1, tabGroup->tabCount()));
  if (!tabGroup->getSelectIndex()) tabGroup->setSelectIndex(Equipment);
  if (view.list) swapEquipList(true);

  addEventListener(INFO_CHANGE_NTF_HERO, this, &RolePage::onHeroChange);
  addEventListener(INFO_CHANGE_BASE_HERO, this, &RolePage::onBaseChange);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &RolePage::onItemChange);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &RolePage::onPlayerChange);
  addEventListener(Card_Move_To_Right, this, &RolePage::onPaintingOpened);
  addEventListener(Card_Move_To_Left, this, &RolePage::onPaintingClosed);
  g_newGuideManager->setCheckPoint(HeroStep::SkillTab, tabGroup->getTab(Skills), UI_ROLE,
                                   [this] { tabGroup->setSelectIndex(Skills); });
}

void RolePage::addFigure() {
  Row npc = roleCtr->hero().getNpcVo();
  auto stage = createSprite(kFolder + "rolePanelStage" + npc.text("vocation_id") + ".png", 0, 0, {0, 0});
  stage->setPosition(kCorner + Vec2{20, 360});
  content_->addChild(stage);
  auto figure = make<MainSceneRoleBox>(FigureKind::Hero, npc.text("image_id"));
  figure->setPosition(stage->position() + Vec2{stage->width() / 2, 52});
  figure->setScale(float(npc.number("image_zoom_rate")) * 1.1f);
  content_->addChild(figure, 1);
  _roleAvt = figure;
}

void RolePage::showCard() {
  if (g_roleData->isFunctionBlack(Hero_Big_Card)) return;
  const ClientHero& hero = roleCtr->hero();
  CardFace face = CardFace::hero(hero.entry);
  face.quality = gradeOf(hero.quality);
  face.star = face.maxStar = hero.star;
  // A spell of 0 leaves the skill that CardFace::hero() put there.
  for (size_t i = 0; i < face.skills.size() && i < hero.spells.size(); ++i)
    if (hero.spells[i]) face.skills[i] = hero.spells[i];
  if (card_) return card_->setFace(face);
  auto card = make<MMCardGroup>(face);
  cardPlace_->addChild(card);
  card_ = card;
}

// The whole painting lies over everything, and needs the room of the resource bar.
void RolePage::showPaintingAlone(bool alone) {
  if (!isShown()) return;  // the bar belongs to a screen above
  // At 10 the content covers the tabs at 1 and the arrows at 6, but stays below over_ at 500.
  content_->setZOrder(alone ? 10 : 0);
  g_uiLayer->setPlayerInfoVisible(!alone);
}

void RolePage::refresh() {
  roleUIInfoPanel->updatePanelData();
  roleUpStarPanel->updatePanelData();
  if (curLeftPanel) curLeftPanel->updatePanelData();
  if (equipListPanel) equipListPanel->updatePanelData();
  if (about_) about_->updateDataShowHdr();
}

void RolePage::onBaseChange(const HeroChange& change) {
  if (change.entry == roleCtr->hero().entry) refresh();
}

void RolePage::onHeroChange(const HeroChange& change) {
  const ClientHero& hero = roleCtr->hero();
  if (change.entry != hero.entry) return;
  // before_ moves on at once, so the next event is measured from here. The hero already holds the
  // new values: 2 stars in `before` and 3 in `hero` mean a rise.
  Standing before = std::exchange(before_, {hero.star, hero.quality, hero.ability, hero.spells});
  refresh();
  auto gains = [this, grown = change.grown] { floatGains(grown); };
  bool risen = hero.star > before.star, advanced = hero.quality > before.quality;
  // refresh() has just sent the old pieces flying for 0.5 seconds if the equipment panel is open,
  // so the figure answers when they land.
  if (advanced) _roleAvt->performWithDelay([this] { _roleAvt->playSkill(); }, 0.5f);
  else if (risen || !change.grown.empty()) _roleAvt->playSkill();
  if (risen || advanced || hero.spells != before.spells) showCard();
  // Without a rise the gains float now; otherwise the success panel gets them as a callback.
  if (!risen && !advanced) return gains();
  auto show = [this, gains, before, risen] {
    Ref<SuccessPanel> panel;
    // If star and quality rise in one change, the panel for the star is the one shown.
    if (risen) panel = make<UpStarSucPanel>(roleCtr->hero(), before.ability, gains);
    else panel = make<ProgressSucPanel>(roleCtr->hero(), before.ability, before.quality, gains);
    panel->setPosition(kSize.width / 2, kSize.height / 2);
    over_->addChild(panel, 1000);
  };
  content_->performWithDelay(show, advanced ? 0.5f : 0.05f);
}

void RolePage::floatGains(const std::vector<std::string>& gains) {
  // A page that isn't shown floats nothing; the messages are placed by the figure's position on
  // the screen.
  if (gains.empty() || !isShown()) return;
  Vec2 above = _roleAvt->toWorld({0, 0}) + Vec2{0, 115};
  g_alertManager->floatMsgs1(gains, {.color = C3_GREEN, .position = above, .sound = true});
}

// --- tabs

void RolePage::addTabs() {
  auto select = [this](int now, int before) {
    if (now == Skills && !g_functionType->checkIsOpend(HERO_SKILL_TYPE)) {
      // A refused tab doesn't reach showLeftPanel(). If there was a tab before, its panel still
      // stands; if not, `before` is 0 and Equipment is taken instead.
      tabGroup->setSelectIndex(before ? before : int(Equipment), before != 0);
      return;
    }
    showLeftPanel(now);
  };
  auto tabs = make<SideTabs>(std::vector<std::string>{getTxt("d00026"), getTxt("d00027"), getTxt("d00028")}, select,
                             "ROLE_TAB_");
  tabs->setPosition(kCorner + Vec2{kWindow.width, 532});
  if (g_roleData->isFunctionBlack(HERO_SKILL_TYPE)) tabs->hideTab(Skills);
  addChild(tabs, 1);
  // The callback above uses tabGroup, so no tab may be selected until it is set.
  tabGroup = tabs;
}

void RolePage::showLeftPanel(int tab) {
  curTabIndex = tab;
  // The panel is thrown away and made anew on each change of tab, so nothing kept in it lasts.
  if (curLeftPanel) curLeftPanel->removeFromParent();
  if (tab == Skills) {
    curLeftPanel = make<RoleSkillPanel>(*roleCtr);
  } else if (tab == Attributes) {
    curLeftPanel = make<RoleAttrPanel>(*roleCtr);
  } else {
    // Slots count from 1, the columns from item0. The quality is read at the tap, so the item is
    // right even after an advance.
    curLeftPanel = make<RoleEquipPanel>(
        *roleCtr,
        [this](int slot) { openItem(int(roleCtr->hero().getQualityRow().integer("item" + toText(slot - 1))), slot); },
        [this](MMDialog& question) { question.show(*over_); });
  }
  curLeftPanel->setPosition(kCorner + Vec2{20, 12});
  content_->addChild(curLeftPanel, 2);
  roleUIInfoPanel->setVisible(tab != Attributes);
  roleUpStarPanel->setVisible(tab != Skills);
  roleUpStarPanel->showBtn(tab == Equipment);
  // The slots of a new RoleEquipPanel are empty until updatePanelData(), which is called from
  // here.
  refresh();
}

// --- the list of all equipment, which takes the card's place

void RolePage::swapEquipList(bool atOnce) {
  // The moves below are relative and take half a second; a tap during that time is ignored, so
  // list and card don't turn back in mid-flight.
  if (cardPlace_->hasActions()) return;
  listShown_ = !listShown_;
  if (!equipListPanel) {
    auto list = make<EquipListPanel>(*roleCtr, [this](int item) { openItem(item); });
    // The list waits above the window at 330 - 323 + 800 = 807, and the move down by 800 brings it
    // to 7, centred on the card's place.
    list->setPosition(kCard + Vec2{-EquipListPanel::kSize.width / 2, -EquipListPanel::kSize.height / 2 + kAway});
    content_->addChild(list, 4);
    equipListPanel = list;
  }
  auto move = [atOnce](Node& node, bool shown) {
    Vec2 way{0, shown ? -kAway : kAway};
    if (atOnce) node.setPosition(node.position() + way);
    else node.runAction(act::ease(Ease::SineOut, act::moveBy(0.5f, way)));
  };
  move(*equipListPanel.get(), listShown_);
  move(*cardPlace_, !listShown_);
  equipListBtn->setTabSelectStyle(listShown_);
  if (listShown_) equipListPanel->showCurrent();
}

// --- what opens over the screen

void RolePage::openItem(int item, int slot) {
  // The old panel is closed first, so that one item is open at a time.
  if (about_) about_->closePanel();
  auto about = make<RoleUIAbountEquipPanel>(*roleCtr, item, slot);
  about->setPosition(about->middleIn(*over_));
  over_->addChild(about);
  about_ = about;
  g_newGuideManager->check(HeroStep::PutOn);
}

void RolePage::openSoulSources() {
  Row info = g_dataManager->getRow("hero_info", roleCtr->hero().entry, "entry");
  // A hero without a row in hero_info opens nothing.
  if (info) RoleEquipGetSoulPanel::open(*over_, int(info.integer("item")));
}

}  // namespace zaro
