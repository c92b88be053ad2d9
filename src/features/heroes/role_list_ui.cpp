/*
 * Splits the heroes on opening into those at hand, ownAry, and the rest, otherAry, and shows them
 * in a list of two columns. Tabs filter that list through updateTypeShow(), which makes a hero's
 * cell once and later takes it from cells_. Events and show() lead to refresh(), which redraws the
 * cells but leaves their order as it was. A tap goes to openRoleUI(), which looks the hero up anew
 * and then opens, summons or explains. addGuidePoints() ties steps of the guide to cells found by
 * index.
 */
#include "features/heroes/role_list_ui.h"

#include "engine/action.h"
#include "features/heroes/guide_steps.h"
#include "proto/heroes.pb.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "shell/function_type.h"
#include "shell/guide/guide.h"
#include "shell/open/role_open.h"
#include "shell/shortage.h"
#include "shell/soul_sources.h"
#include "widgets/entrance_stage.h"
#include "widgets/game_ui_tools.h"
#include "widgets/guide_points.h"
#include "widgets/hero_cell.h"
#include "widgets/masks.h"
#include "widgets/mm_alert.h"
#include "widgets/mm_progress_bar.h"
#include "widgets/portrait.h"
#include "widgets/side_tabs.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kWindow{979, 651}, kCell = HeroCell::kSize;
static const std::string kFolder = g_load_ui + "zaro_rolePanelUI/";

// --- a hero of the list, the player's own or not

class RoleListRoleRender : public MMWidget {
 public:
  void ctor(int entry, std::function<void()> click) {
    entry_ = entry;
    setContentSize(kCell);
    button_ = createButton(kFolder + "HeroListPanelBg1.png", "", {kCell.width / 2, kCell.height / 2});
    button_->setPressScale(1.02f);
    button_->setOnClickHandlerWithSound(std::move(click));
    addChild(button_);
    updateRenderData();
  }

  void showHeading(float room) {  // above the heroes who can't be had yet
    if (heading_) heading_->removeFromParent();
    heading_ = nullptr;
    // The heading sticks out above its cell, so the cell is lifted over its neighbours while it
    // has one. Cells are reused by the tabs, so a room of 0 must take an old heading away.
    setZOrder(room > 0 ? 1 : 0);
    if (room <= 0) return;
    heading_ = createSprite(kFolder + "RoleListDieStc.png", 455, kCell.height + 6 + room / 2);
    addChild(heading_, 10);
  }

  int entry() const { return entry_; }
  MMSButton& button() const { return *button_; }

  void updateRenderData() {
    if (content_) content_->removeFromParent();
    // Asked anew each time, so the cell of a missing hero turns into that of an own one after the
    // summons.
    ClientHero* own = g_roleData->getHeroByEntry(entry_);
    content_ = own ? make<HeroCell>(*own) : make<MMNode>();
    addChild(content_, 1);
    // The red point lies clear of the close button.
    button_->showAlert(own && own->checkIsHadTake(), Vec2{kCell.width - 46, kCell.height - 10});
    if (!own) showMissing(missingHero(entry_));
  }

 private:
  void showMissing(const MissingHero& hero) {
    addHeroFace(*content_, HeroFace(entry_), hero.npc, false, true);
    auto bar = make<MMProcessBar>(kFolder + "rolePanelExpBg.png", kFolder + "rolePanelExpFg.png");
    bar->setPosition(302, 62);
    bar->setScaleX(0.9f);
    // 15 stones of 30 fill half the bar; a callable hero gets a full one without any division.
    bar->setProgress2(hero.callable() ? 1 : float(hero.owned) / float(hero.needed));
    content_->addChild(bar);
    std::string text = hero.callable() ? getTxt("d00055") : toText(hero.owned) + "/" + toText(hero.needed);
    auto count = add_txt(24, text, 302, hero.callable() ? 96 : 62, content_.get(),
                         {.color = hero.callable() ? C3_GREEN_2 : C3_WHITE});
    if (hero.callable()) breath(count.get(), {.forever = true});
  }

  int entry_ = 0;
  Ref<MMSButton> button_;
  Ref<MMNode> content_;
  Ref<Node> heading_;
};

// --- a hero whose soul stones are missing: its card, and where they are found

class RoleListSoulGetPathPanel : public MMNode {
 public:
  void ctor(const MissingHero& hero) {
    addChild(make<GameMaskPanel>([this] { removeFromParent(); }, MaskStyle{.opacity = 178}), -10);
    bool card = !g_roleData->isFunctionBlack(Hero_Big_Card);
    // Without the card the panel moves from 190 to the middle. Positions are counted from the
    // screen's centre, where openRoleUI() puts this node.
    if (card) {
      auto group = make<MMCardGroup>(CardFace::hero(int(hero.info.integer("entry"))));
      group->setPosition(-215, 0);
      addChild(group, 2);
    }
    auto panel = make<RoleEquipGetSoulPanel>(int(hero.info.integer("item")));
    panel->setPosition(card ? 190 : 0, 0);
    addChild(panel);
  }
};

// --- the screen

void RoleListUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "RoleListPanelBigBg", .backgroundSize = kWindow, .resources = {}});
  list_ = createListView(36, 34, 924, 580);
  list_->setRowNum(2);
  list_->setCellSize({462, kCell.height + 12});
  addChild(list_);
  // Callable heroes come before the own ones; the Summon step relies on this when it takes index
  // 0.
  for (auto& hero : missingHeroes()) (hero.callable() ? ownAry : otherAry).push_back(int(hero.info.integer("entry")));
  for (auto& hero : heroesInOrder()) ownAry.push_back(hero->entry);
  std::vector<std::string> titles;
  for (const char* title : {"d00050", "d00051", "d00052", "d00053"}) titles.push_back(getTxt(title));
  auto tabs = make<SideTabs>(titles, [this](int now, int) { updateTypeShow(now - 1); });
  tabs->setPosition(kWindow.width, kWindow.height - 112);
  addChild(tabs, -1);
  // The first filling of the list comes from this selection, so list_ and both arrays must be
  // ready by now. Tab 1 means vocation 0.
  tabs->setSelectIndex(1);
  addEventListener(GET_NEW_HERO_EVENT, this, &RoleListUI::onNewHero);
  addEventListener(INFO_CHANGE_NTF_HERO, this, &RoleListUI::onHeroChange);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &RoleListUI::onItemChange);
  for (int step : {HeroStep::LeaveList, HeroStep::LeaveSummoned})
    g_newGuideManager->setCheckPoint(step, childByName("baseUICloseBtn"), ROLE_LIST, [this] { onCloseHandler(); });
}

void RoleListUI::onEnter() {
  BaseUI::onEnter();
  addGuidePoints();
  g_newGuideManager->check(HeroStep::LeaveSummoned);
}

void RoleListUI::show() {
  BaseUI::show();
  // Comes after BaseUI::show(), since refresh() returns at once while the screen isn't visible.
  refresh();
}

// 0 shows all. Those who can't be had yet begin on a new line, below a heading.
void RoleListUI::updateTypeShow(int vocation) {
  std::vector<int> heroes;
  auto add = [&](const std::vector<int>& all) {
    std::ranges::copy_if(all, std::back_inserter(heroes),
                         [=](int entry) { return !vocation || RoleData::getHeroType(entry) == vocation; });
  };
  add(ownAry);
  // With five heroes at hand the gap is 1: a 0 takes index 5 and the others start at index 6, on
  // the left of a new line.
  int own = int(heroes.size()), gap = own % 2;
  if (gap) heroes.push_back(0);
  add(otherAry);
  const float heading = int(heroes.size()) > own + gap ? 44 : 0;  // the room that it needs between the lines
  // Set before the reload, because the cells made at once and those that follow in later frames
  // both need the shift.
  list_->onAddChildComplete([=](Node& cell, int index) {
    if (index >= own + gap) cell.setY(cell.y() - heading);
  });
  list_->reloadByData(
      heroes,
      [this, own, gap, heading](int entry, int index) -> Ref<Node> {
        if (!entry) return nullptr;
        Ref<RoleListRoleRender> cell = cellOf(entry);
        if (!cell) {
          cell = make<RoleListRoleRender>(entry, [this, entry] { openRoleUI(entry); });
          cells_[entry] = cell;
          popIn(*cell, size_t(index) + 1);
        } else {  // another tab may have cut the hero's entrance short
          cell->stopAllActions();
          cell->setVisible(true);
          cell->setScale(1);
        }
        // The empty place isn't counted: with five at hand, index 4 gets number 5 and index 6 gets
        // number 6.
        cell->button().setName("ROLE_LIST_RENDER_CLICK_NAME" + toText(index < own ? index + 1 : index + 1 - gap));
        cell->showHeading(heading > 0 && index == own + gap ? heading : 0);
        return cell;
      },
      cells_.size() < ownAry.size() + otherAry.size());
  // y grows upwards. The loop below lifts the cells already made by 44, which for the lower group
  // just undoes the shift from above, so the room opens between the two groups.
  list_->setInnerSize({list_->inner().width(), list_->inner().height() + heading});
  // These cells were made before the list grew by the heading.
  for (int i = 0; i < list_->count(); ++i)
    if (Node* cell = list_->cell(i)) cell->setY(cell->y() + heading);
}

// The first six come one after the other, each with a tick.
void RoleListUI::popIn(Node& cell, size_t number) {
  constexpr size_t kTicks = 6;
  bool ticks = number <= kTicks;
  auto come = [ticks, &cell] {
    cell.setVisible(true);
    if (ticks) g_mediaManager->playEffect("heroListCreateAudio");
  };
  // At 30 frames a second the fourth cell is made 3 frames after the first and waits 3 * 2 / 30 =
  // 0.2 seconds, 6 frames more, so it shows up at frame 9.
  cell.setVisible(false);
  cell.setScale(1.2f);
  // One cell is made with every frame, but of the six each third frame brings one.
  float wait = ticks ? float(number - 1) * 2 / 30 : 0;
  cell.runAction(act::sequence({act::delay(wait), act::call(come), act::scaleTo(0.1f, 0.8f), act::scaleTo(0.05f, 1)}));
}

RoleListRoleRender* RoleListUI::cellOf(int entry) const {
  // Null for a hero whose cell hasn't been made yet. The cast holds because updateTypeShow()
  // stores nothing but RoleListRoleRender.
  auto cell = cells_.find(entry);
  return cell == cells_.end() ? nullptr : static_cast<RoleListRoleRender*>(cell->second.get());
}

// One who could wear something on his first `places`, or the first own one, wherever the list has him.
int RoleListUI::whoToDress(int places) const {
  // The result is an index in ownAry, which equals the list's index only while no vocation filters
  // the list. Heroes who can be called but aren't there yet are passed over; with no own hero it
  // is 0.
  int first = -1;
  for (int i = 0; i < int(ownAry.size()); ++i) {
    ClientHero* own = g_roleData->getHeroByEntry(ownAry[size_t(i)]);
    if (!own) continue;
    if (own->canDress(places)) return i;
    if (first < 0) first = i;
  }
  return std::max(first, 0);
}

void RoleListUI::addGuidePoints() {
  constexpr int kWeapon = 1, kAll = 6;
  for (int step : {HeroStep::WeaponHero, HeroStep::DressHero, HeroStep::Summon, HeroStep::SkillHero}) {
    int index = step == HeroStep::Summon ? 0 : whoToDress(step == HeroStep::DressHero ? kAll : kWeapon);
    auto* cell = dynamic_cast<RoleListRoleRender*>(list_->needCell(index));
    // Without a cell at that index the step gets no point.
    if (!cell) continue;
    g_newGuideManager->setCheckPoint(step, &cell->button(), ROLE_LIST,
                                     [this, entry = cell->entry()] { openRoleUI(entry); });
    // The list scrolls only for a step that is due, or the four steps would pull it about in turn.
    if (g_guide->isDue(step)) list_->showCell(index);
    g_newGuideManager->check(step);
  }
}

void RoleListUI::refresh() {
  if (!isVisible()) return;  // it comes with show()
  for (auto& [entry, cell] : cells_) cellOf(entry)->updateRenderData();
}

void RoleListUI::openRoleUI(int entry) {
  if (ClientHero* hero = g_roleData->getHeroByEntry(entry)) {
    std::vector<int> order = ownAry;
    order.insert(order.end(), otherAry.begin(), otherAry.end());  // some may have been summoned meanwhile
    g_functionType->openUIById(FunctionType::HERO_TYPE, RoleOpen{.hero = hero, .order = order});
    return;
  }
  MissingHero hero = missingHero(entry);
  if (!hero.callable()) {
    auto panel = make<RoleListSoulGetPathPanel>(hero);
    panel->setPosition(toLocal(g_gameManager->screenCenter()));
    return addChild(panel, 1000);
  }
  int64_t gold = 0;
  // Each star up to the hero's own adds its cost: one who starts with 3 stars costs the sum for 1,
  // 2 and 3.
  for (int64_t star = 1; star <= hero.info.integer("star"); ++star)
    gold += g_dataManager->getVariableInt("HERO_STAR_UP_COST_" + toText(star));
  auto ask = [this, entry, gold] {
    // The gold is checked once the player has agreed, not before the question.
    if (!canPay(COST_COIN_TYPE, gold)) return;
    proto::SummonHeroReq request;
    request.set_hero(entry);
    auto enters = [entry](const proto::SummonHeroRes&) {  // GameNews shows the hero if this answer gets lost
      playEntrance(make<TavernHeroStage>(DropRecord{HERO_TYPE, entry},
                                         [] { g_newGuideManager->check(HeroStep::LeaveSummoned); }));
    };
    if (auto* cell = cellOf(entry)) spend<proto::SummonHeroRes>(cell->button(), request, this, enters);
  };
  if (gold <= 0) return ask();
  MMAlert::show(getTxt("d00289", getShowNum(gold), hero.info.text("name")),
                {.ok = ask, .isCancel = true, .isGuide = false, .target = this});
}

}  // namespace zaro
