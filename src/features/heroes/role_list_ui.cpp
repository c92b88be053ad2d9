#include "features/heroes/role_list_ui.h"

#include "engine/action.h"
#include "proto/heroes.pb.h"
#include "qx/keypad_handler.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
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
  void ctor(int entry, int index, std::function<void()> click) {
    entry_ = entry;
    setContentSize(kCell);
    button_ = createButton(kFolder + "HeroListPanelBg1.png", "", {kCell.width / 2, kCell.height / 2},
                           "ROLE_LIST_RENDER_CLICK_NAME" + toText(int64_t(index)));
    button_->setPressScale(1.02f);
    button_->setOnClickHandlerWithSound(std::move(click));
    addChild(button_);
    updateRenderData();
  }

  int entry() const { return entry_; }
  MMSButton& button() const { return *button_; }

  void updateRenderData() {
    if (content_) content_->removeFromParent();
    ClientHero* own = g_roleData->getHeroByEntry(entry_);
    content_ = own ? make<HeroCell>(*own) : make<MMNode>();
    addChild(content_, 1);
    button_->showAlert(own && own->checkIsHadTake(),
                       Vec2{kCell.width - 46, kCell.height - 10});  // clear of the close button
    if (!own) showMissing(missingHero(entry_));
  }

 private:
  void showMissing(const MissingHero& hero) {
    addHeroFace(*content_, HeroFace(entry_), hero.npc, false, !hero.callable());
    auto bar = make<MMProcessBar>(kFolder + "rolePanelExpBg.png", kFolder + "rolePanelExpFg.png");
    bar->setPosition(302, 62);
    bar->setScaleX(0.9f);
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
};

// --- a hero whose soul stones are missing: its card, and where they are found

class RoleListSoulGetPathPanel : public MMNode {
 public:
  void ctor(const MissingHero& hero) {
    addChild(make<GameMaskPanel>([this] { removeFromParent(); }, MaskStyle{.opacity = 178}), -10);
    onBackKey(this, [this] {
      removeFromParent();
      return true;
    });
    bool card = !g_roleData->isFunctionBlack(FunctionType::Hero_Big_Card);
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
  grid_ = make<MMScrollPanel>(30.f, 34.f, 922.f, 580.f);
  addChild(grid_);
  for (auto& hero : missingHeroes()) (hero.callable() ? ownAry : otherAry).push_back(int(hero.info.integer("entry")));
  for (auto& hero : heroesInOrder()) ownAry.push_back(hero->entry);
  addTabs();
  addEventListener(GET_NEW_HERO_EVENT, this, &RoleListUI::onNewHero);
  addEventListener(INFO_CHANGE_NTF_HERO, this, &RoleListUI::onHeroChange);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &RoleListUI::onItemChange);
  for (int step : {10230, 10450})
    g_newGuideManager->setCheckPoint(step, childByName("baseUICloseBtn"), ROLE_LIST, [this] { onCloseHandler(); });
}

void RoleListUI::onEnter() {
  BaseUI::onEnter();
  g_newGuideManager->check(10450);
}

void RoleListUI::addTabs() {
  std::vector<std::string> titles;
  for (const char* title : {"d00050", "d00051", "d00052", "d00053"}) titles.push_back(getTxt(title));
  auto tabs = make<SideTabs>(titles, [this](int now, int) { updateTypeShow(now - 1); });
  tabs->setPosition(kWindow.width, kWindow.height - 112);
  addChild(tabs, -1);
  tabs->setSelectIndex(1);
}

// 0 shows all.
void RoleListUI::updateTypeShow(int vocation) {
  grid_->clearListHdr();
  cells_.clear();
  stale_ = 0;
  waiting_.clear();
  for (auto* block : {&ownAry, &otherAry}) {
    std::vector<int> heroes;
    for (int entry : *block)
      if (!vocation || RoleData::getHeroType(entry) == vocation) heroes.push_back(entry);
    if (block == &otherAry && !heroes.empty()) waiting_.push_back({});
    for (size_t i = 0; i < heroes.size(); i += 2)
      waiting_.push_back({{heroes.begin() + long(i), heroes.begin() + long(std::min(i + 2, heroes.size()))}});
  }
  scheduleUpdate();
}

// One line a frame: each hero asks many tables.
void RoleListUI::update(float) {
  if (!waiting_.empty()) {
    addLine(waiting_.front());
    waiting_.pop_front();
  } else if (stale_ < cells_.size()) {
    cells_[stale_++]->updateRenderData();
  } else {
    unscheduleUpdate();
  }
}

void RoleListUI::addLine(const Line& line) {
  if (line.heroes.empty()) {
    auto split = createSprite(kFolder + "RoleListDieStc.png", 461, 0, {0.5f, 0});
    return grid_->addScrollNode(split, 8);
  }
  bool allFresh = stale_ == cells_.size();
  auto row = make<MMNode>();
  row->setContentSize({922, kCell.height});
  for (int entry : line.heroes) {
    auto cell = make<RoleListRoleRender>(entry, int(cells_.size()) + 1, [this, entry] { openRoleUI(entry); });
    cell->setPosition(row->children().empty() ? 6 : 468, 0);
    row->addChild(cell);
    cell->setScale(1.1f);
    cell->runAction(act::sequence({act::scaleTo(0.1f, 0.9f), act::scaleTo(0.05f, 1)}));
    cells_.push_back(cell);
  }
  grid_->addScrollNode(row, 12);
  if (allFresh) stale_ = cells_.size();
  if (cells_.size() <= 6) g_mediaManager->playEffect("heroListCreateAudio");
  if (grid_->getScrollMaxL() >= grid_->height() || waiting_.empty()) addGuidePoints();
}

// Steps that open a hero point at one who could wear something, or at the first own one, wherever the list has him.
void RoleListUI::addGuidePoints() {
  RoleListRoleRender* best = nullptr;
  for (auto& cell : cells_) {
    ClientHero* own = g_roleData->getHeroByEntry(cell->entry());
    bool ready = own && own->checkEquipItemState(1) == EquipState::InBag;
    if (own && (!best || ready)) best = cell.get();
    if (ready) break;
  }
  if (guided_ || (!best && !waiting_.empty())) return;
  guided_ = true;
  for (int step : {10190, 10311, 10440, 11400}) {
    RoleListRoleRender* cell = step == 10440 || !best ? cells_.front().get() : best;
    g_newGuideManager->setCheckPoint(step, &cell->button(), ROLE_LIST,
                                     [this, entry = cell->entry()] { openRoleUI(entry); });
    g_newGuideManager->check(step);
    if (g_guide->isAt(step)) grid_->setOffset({0, grid_->height() - cell->parent()->y() - cell->height()});
  }
}

void RoleListUI::refreshAll() {
  stale_ = 0;
  scheduleUpdate();
}

void RoleListUI::openRoleUI(int entry) {
  if (ClientHero* hero = g_roleData->getHeroByEntry(entry)) {
    g_functionType->openUIById(FunctionType::HERO_TYPE, RoleOpen{.hero = hero});
    return;
  }
  MissingHero hero = missingHero(entry);
  if (!hero.callable()) {
    auto panel = make<RoleListSoulGetPathPanel>(hero);
    panel->setPosition(toLocal(g_gameManager->screenCenter()));
    return addChild(panel, 1000);
  }
  int64_t gold = 0;
  for (int64_t star = 1; star <= hero.info.integer("star"); ++star)
    gold += g_dataManager->getVariableInt("HERO_STAR_UP_COST_" + toText(star));
  auto ask = [this, entry] {
    proto::SummonHeroReq request;
    request.set_hero(entry);
    for (auto& cell : cells_)
      if (cell->entry() == entry) spend<proto::SummonHeroRes>(cell->button(), request, this, {});
  };
  if (gold <= 0) return ask();
  if (!canPay(COST_COIN_TYPE, gold)) return;
  MMAlert::show(getTxt("d00289", gold, hero.info.text("name")),
                {.ok = ask, .isCancel = true, .isGuide = false, .target = this});
}

void RoleListUI::onNewHero(const Ref<ClientHero>& hero) {
  refreshAll();
  playEntrance(make<TavernHeroStage>(DropRecord{HERO_TYPE, hero->entry}, [] { g_newGuideManager->check(10450); }));
}

}  // namespace zaro
