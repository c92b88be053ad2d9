/*
 * Builds both halves of the line-up screen from one LineData and hands taps to the LineEditor.
 * LineLeft makes a LineList for a tab when that tab is first chosen, and the lists fill their
 * cells through makeCell. On the right, LineHeroPanel owns the six places and the dragging between
 * them, and LineRight adds the angel and the total power. A swap changes the tokens first and then
 * tells the editor. Without an editor the right side only displays, which is how LineDefender uses
 * it.
 */
#include "features/lineup/line_sides.h"

#include <algorithm>

#include "base/text.h"
#include "model/drag_manager.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "shell/open/level_line_open.h"
#include "tables/row_kinds.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"

namespace zaro {

constexpr float kListScale = 1.2f;
constexpr int kAngelTabStep = 10351, kFirstAngelStep = 10352;
constexpr char kDrag[] = "Drag_Right";

// --- what can be placed

void LineList::ctor(const LineData& data, LineEditor& editor, bool angels) {
  // Both are kept as plain pointers and read again on later taps and reloads, so the data and the
  // editor must outlive the list.
  lineData_ = &data;
  editor_ = &editor;
  angels_ = angels;
  scrollList_ = createListView(0, 0, 441, 480);
  scrollList_->setRowNum(3);
  scrollList_->setCellSize({441.f / 3, 138});
  // A long hero list reports as soon as its sixth cell is in, a shorter one when loading
  // completes. A list of six or more can report at both moments, and again after a reload, so
  // onHeroesShown has to bear repeats.
  constexpr int kEnough = 6;
  scrollList_->onAddChildComplete([this](Node&, int index) {
    if (!angels_ && index + 1 == kEnough) editor_->onHeroesShown();
  });
  scrollList_->onLoadComplete([this] {
    if (!angels_) editor_->onHeroesShown();
  });
  addChild(scrollList_);
  reload();
}

// Works on a copy of the units, so the null put in front to stand for the mercenary's cell never
// gets into LineData. The old coins are dropped first because makeCell fills coins_ and hireCoin_
// anew; otherwise getCoin could find tokens that are no longer shown.
void LineList::reload() {
  auto units = angels_ ? lineData_->leftAngels : lineData_->leftHeroes;
  if (hires()) units.insert(units.begin(), nullptr);
  coins_.clear();
  hireCoin_ = nullptr;
  scrollList_->reloadByData(
      units, [this](const Ref<LineUnit>& unit, int index) { return makeCell(unit, index); }, !angels_);
}

// A null unit means the mercenary's cell. His coin is kept in hireCoin_ and not in coins_, and one
// handler serves both its states by asking at tap time whether it has a unit.
Ref<Node> LineList::makeCell(const Ref<LineUnit>& unit, int index) {
  if (!unit) {
    hireCoin_ = make<LineHeroCoin>(LineCoin::Place::List);
    hireCoin_->touch().setOnClickHandlerWithSound([this] {
      if (hireCoin_->unit()) editor_->onClickLeftHero(hireCoin_->unit());
      else editor_->showHireList();
    });
    // hireCoin_ has to be set before this call, which does nothing without it.
    showHired();
    return addCoin(hireCoin_, index);
  }
  Ref<LineCoin> coin;
  if (angels_) coin = make<LineAngelCoin>(LineCoin::Place::List, unit);
  else coin = make<LineHeroCoin>(LineCoin::Place::List, unit);
  // The handler is stored in the coin itself, so it captures a plain pointer: a Ref would make the
  // coin keep itself alive.
  coin->touch().setOnClickHandlerWithSound([this, coin = coin.get()] {
    if (angels_) editor_->onClickLeftAngel(coin->unit());
    else editor_->onClickLeftHero(coin->unit());
  });
  // Cells may be made after a unit was placed, so the mark is read from LineData here and doesn't
  // depend on an earlier darkCoin.
  if (angels_ ? lineData_->isAngelUp(unit.get()) : lineData_->isHeroUp(unit.get())) coin->dark(true);
  coins_.push_back(coin);
  // The guide can point at the first angel only once its cell exists, so the step is registered
  // here and not in ctor. Its action is the same as that of a tap.
  if (angels_ && index == 0) {
    g_newGuideManager->setCheckPoint(kFirstAngelStep, coin.get(), UI_LEVEL_LINE,
                                     [this, coin = coin.get()] { editor_->onClickLeftAngel(coin->unit()); });
    g_newGuideManager->check(kFirstAngelStep);
  }
  return addCoin(coin, index);
}

Ref<Node> LineList::addCoin(const Ref<LineCoin>& coin, int index) {
  // Names count from 1 and include the mercenary's cell: when he has one, he is left_hero_coin_1
  // and the first hero is left_hero_coin_2.
  coin->setName((angels_ ? "fly_coin_" : "left_hero_coin_") + toText(index + 1));
  coin->setScale(kListScale);
  coin->setPosition(scrollList_->getCellSize().width / 2, scrollList_->getCellSize().height / 2);
  auto cell = make<Node>();
  cell->setContentSize(scrollList_->getCellSize());
  cell->addChild(coin);
  return cell;
}

// Units are matched by pointer, not by entry. Any unit marked as hired leads to the mercenary's
// coin, whichever object it is.
LineCoin* LineList::getCoin(const LineUnit* unit) const {
  if (unit && unit->hire) return hireCoin_.get();
  for (auto& coin : coins_)
    if (coin->unit() == unit) return coin.get();
  return nullptr;
}

// May be called before the cell is made: it then does nothing, and makeCell calls it again once
// the coin is there.
void LineList::showHired() {
  if (!hireCoin_) return;
  const Ref<LineUnit>& hired = lineData_->hired;
  if (!hired) return hireCoin_->showHireButton(editor_->mayHire());
  hireCoin_->updateData(hired);
  if (lineData_->isHeroUp(hired.get())) hireCoin_->dark(true);
}

// A coin that isn't made yet is skipped. It gets its mark in makeCell, provided LineData already
// knows about the change.
void LineList::darkCoin(const LineUnit* unit, bool dark) {
  if (LineCoin* coin = getCoin(unit)) coin->dark(dark);
}

void LineLeft::ctor(const LineData& data, LineEditor& editor) {
  lineData_ = &data;
  editor_ = &editor;
  setContentSize(kSize);
  const char* titles[] = {"c00059", "c00060"};
  for (int i = 0; i < 2; ++i) {
    // The tabs stand 150 apart, at heights 420 and 270.
    auto tab = make<MMSButton>(g_load_ui + "tab_right_pressed.png", 3, kSize.height - 80 - 150 * float(i),
                               getTxt(titles[i]), g_load_ui + "tab_right_normal.png");
    tab->title().setBox({30, 0});
    tab->title().setHAlign(HAlign::Center);
    tab->setName(i == Type_Hero ? "btn_hero" : "btn_god");
    tab->setOnClickHandlerWithSound([this, i] { setType(Type(i)); });
    addChild(tab);
    tabs_[size_t(i)] = tab;
  }
  // Both tabs must exist by now, because setType restyles the two of them. This call also makes
  // the hero list, which getHeroList dereferences without a check.
  setType(Type_Hero);
  g_newGuideManager->setCheckPoint(kAngelTabStep, tabs_[Type_God].get(), UI_LEVEL_LINE, [this] { setType(Type_God); });
  g_newGuideManager->check(kAngelTabStep);
}

// A list whose tab was never chosen is null and needs no reload: it reads the current data when it
// is made.
void LineLeft::reload() {
  for (auto& list : {heroList_, angelList_})
    if (list) list->reload();
}

void LineLeft::setType(Type type) {
  for (int i = 0; i < 2; ++i) {
    tabs_[size_t(i)]->setTabSelectStyle(i == type);
    tabs_[size_t(i)]->setLocked(i == type);
  }
  // A reference to the member, so the list made below is stored in heroList_ or angelList_ and
  // only shown or hidden from then on.
  Ref<LineList>& list = type == Type_Hero ? heroList_ : angelList_;
  if (!list) {
    list = make<LineList>(*lineData_, *editor_, type == Type_God);
    list->setPosition(74, 10);
    addChild(list);
  }
  if (heroList_) heroList_->setVisible(type == Type_Hero);
  if (angelList_) angelList_->setVisible(type == Type_God);
}

// --- the line-up

void LineHeroPanel::ctor(const std::array<Ref<LineUnit>, 7>& heroes, LineEditor* editor) {
  editor_ = editor;
  for (int place = 1; place <= 6; ++place) addPlace(place, heroes[size_t(place)]);
}

void LineHeroPanel::addPlace(int place, const Ref<LineUnit>& hero) {
  // Places 1 to 3 run down the column at x = 120, 4 to 6 down the one at x = 0. Place 5, for
  // example, gives (5 - 1) % 3 = 1 and lies at (0, -120).
  Vec2 at{place <= 3 ? kStep : 0, -kStep * float((place - 1) % 3)};
  auto frame = createSprite(g_load_ui + "level_line_img_srect_relax.png", at.x, at.y);
  addChild(frame, -1);
  frames_[size_t(place) - 1] = frame;
  auto coin = make<LineHeroCoin>(editor_ ? LineCoin::Place::LineUp : LineCoin::Place::Enemy, hero);
  coin->setName("Rect_Coin_" + toText(place));
  coin->setPosition(at);
  addChild(coin);
  coins_[size_t(place) - 1] = coin;
  if (editor_) makeMovable(place);
  else coin->touch().setOnClickHandlerWithSound([] {});
}

// A tap takes the hero down; dragged onto another place it changes with whoever stands there.
void LineHeroPanel::makeMovable(int place) {
  LineCoin* coin = &this->coin(place);
  // A touch that begins on an empty place matches no branch and starts nothing. Cancelled passes
  // the finger's position to endDrag, while the remaining phase calls stopDrag, which gets no
  // position; a plain tap is left to onClick. Either way the face hidden at the start comes back.
  coin->touch().onTouch([this, coin, place](TouchPhase phase, Vec2 world) {
    constexpr char click[] = "GameCommonBtnClick";
    if (phase == TouchPhase::Began && coin->unit()) {
      g_mediaManager->playEffect(click);
      auto icon = make<LineHeroCoin>(LineCoin::Place::Dragged, coin->unit());
      icon->touch().setTouchEnabled(false);
      icon->showCover(true);
      // The frame goes along as sender, since the receiving place finds out by it where the drag
      // began.
      g_dragManager->startDrag(icon, {.sender = frames_[size_t(place) - 1], .object = {}}, kDrag, world);
      coin->showFace(false);
    } else if (phase == TouchPhase::Moved) {
      g_dragManager->updateDrag(world);
    } else if (phase != TouchPhase::Began) {
      if (phase == TouchPhase::Cancelled) {
        g_mediaManager->playEffect(click);
        g_dragManager->endDrag(world);
      } else {
        g_dragManager->stopDrag();
      }
      coin->showFace(true);
    }
  });
  coin->touch().onClick([this, coin] {
    if (coin->unit()) editor_->onClickRightHero(coin->unit());
  });
  // The sender's index in frames_ plus 1 is the place the hero came from: the fourth frame means
  // place 4. A sender that isn't one of this panel's frames is ignored.
  g_dragManager->addReceiveDrag(
      frames_[size_t(place) - 1].get(), kDrag, [this, place](Node*, const DragManager::Load& load) {
        auto from =
            std::find_if(frames_.begin(), frames_.end(), [&](auto& frame) { return load.sender == frame.get(); });
        if (from != frames_.end()) swapArrayPos(place, int(from - frames_.begin()) + 1);
      });
}

void LineHeroPanel::onExit() {
  // The receivers hold this panel's pointer, so they must be gone before the panel is.
  for (auto& frame : frames_) g_dragManager->removeReceiveDrag(frame.get());
  if (editor_) g_dragManager->stopDrag();  // the finger that holds it is heard no more
  MMNode::onExit();
}

void LineHeroPanel::swapArrayPos(int a, int b) {
  if (a == b) return;
  // Both units are held before the first update, which overwrites what stands on a. Either may be
  // null: a swap with a free place is simply a move.
  Ref<LineUnit> first = coin(a).unit(), second = coin(b).unit();
  updateData(a, second);
  updateData(b, first);
  editor_->onSwapHeroPos(a, b);
}

// Gives 0 only when five heroes stand there, even if this hero is one of them. Below five at least
// two places are free, and each order names all six. Rules must be 1 to 3, as they index the
// tables.
int LineHeroPanel::getFirstEmptyRect(const LineUnit& hero, std::optional<LineRule> rule) const {
  if (getVisibleNum() >= kMostHeroes) return 0;
  using Order = std::array<int, 6>;
  // Warriors try the front column first, shooters the back one. With frontRule 2, two warriors
  // take 1 and 3 and leave the middle free; with frontRule 3, five take 2, 1, 3, 4 and 6.
  static constexpr Order kFront[] = {{2, 1, 3, 5, 4, 6}, {1, 3, 2, 5, 4, 6}, {2, 1, 3, 4, 6, 5}};
  static constexpr Order kBack[] = {{5, 4, 6, 2, 1, 3}, {4, 6, 5, 2, 1, 3}, {4, 6, 5, 1, 3, 2}};
  static constexpr Order kAny = {1, 2, 3, 4, 5, 6};
  int type = RoleData::getHeroType(hero.entry);
  LineRule by = rule.value_or(LineRule());
  const Order& order = type == VOCATION_ZS                          ? kFront[by.frontRule - 1]
                       : type == VOCATION_FS || type == VOCATION_SS ? kBack[by.backRule - 1]
                                                                    : kAny;
  auto find = [&](auto fits) {
    auto place =
        std::find_if(order.begin(), order.end(), [&](int place) { return fits(coins_[size_t(place) - 1]->unit()); });
    return place == order.end() ? 0 : *place;
  };
  // Compared by entry, so another unit of the same hero gets that hero's place instead of a second
  // one.
  int same = find([&](const Ref<LineUnit>& unit) { return unit && unit->entry == hero.entry; });
  return same ? same : find([](const Ref<LineUnit>& unit) { return !unit; });
}

// Free places are skipped, so an empty line-up gives 0 for every total built on this, the head
// counts included.
int LineHeroPanel::sum(const std::function<int(const LineUnit&)>& value) const {
  int all = 0;
  for (auto& coin : coins_)
    if (coin->unit()) all += value(*coin->unit());
  return all;
}
int LineHeroPanel::getVisibleNum() const {
  return sum([](const LineUnit&) { return 1; });
}
int LineHeroPanel::getFighterNum() const {
  return sum([](const LineUnit& hero) { return int(RoleData::getHeroType(hero.entry) == VOCATION_ZS); });
}
int LineHeroPanel::getHerosFight() const {
  return sum([](const LineUnit& hero) { return hero.ability; });
}
int LineHeroPanel::getHerosStarAmount() const {
  return sum([](const LineUnit& hero) { return hero.star; });
}

void LineHeroPanel::flashRect() {
  for (auto& coin : coins_) coin->flashRect();
}

void LineRight::ctor(const LineData& data, LineEditor* editor) {
  setContentSize(kSize);
  // An enemy, whom nobody edits, stands the other way round.
  const float angelsSide = editor ? 0 : 260;
  // The heroes' columns move from x = 240 and 360 to 80 and 200, and the angel from 80 to 340.
  const float heroesSide = editor ? 0 : -160;
  const float powerSide = editor ? 0 : 150;
  addChild(createSprite(g_load_ui + "level_line_img_fight.png", 130 + powerSide, 34));
  power_ = add_label_atlas("0", g_load_ui + "line_num_yellow.png", 180 + powerSide, 34, 13, 20, '0', this);
  power_->setAnchor(0, 0.5f);
  power_->setScale(1.4f);
  angelCoin_ = make<LineAngelCoin>(editor ? LineCoin::Place::LineUp : LineCoin::Place::Enemy, data.rightAngel);
  angelCoin_->setName("fly_coin_0");
  angelCoin_->setScale(1.15f);
  angelCoin_->setPosition(80 + angelsSide, 265);
  // A player without angels sees no place for one; an enemy's place is shown even when it is
  // empty.
  angelCoin_->setVisible(!editor || !data.leftAngels.empty());
  angelCoin_->touch().setOnClickHandlerWithSound([this, editor] {
    if (editor) editor->onClickRightAngel(angelCoin_->unit());
  });
  addChild(angelCoin_);
  heroPanel_ = make<LineHeroPanel>(data.rightHeroes, editor);
  // One step higher than the angel, so that the middle row, at 385 - 120 = 265, is level with it.
  heroPanel_->setPosition(240 + heroesSide, 265 + LineHeroPanel::kStep);
  addChild(heroPanel_);
  refreshFight();
}

// Reads the tokens, not LineData. Neither updateData nor updateAngel calls it, so whoever changes
// a token must do so afterwards.
void LineRight::refreshFight() { power_->setText(toText(heroPanel_->getHerosFight() + getAngelFight())); }

int LineRight::getAngelFight() const { return angelCoin_->unit() ? angelCoin_->unit()->ability : 0; }

int LineRight::rightLineStar() const {
  return heroPanel_->getHerosStarAmount() + (angelCoin_->unit() ? angelCoin_->unit()->star : 0);
}

void LineDefender::ctor(const LineData& team) {
  LineRight::ctor(team, nullptr);
  constexpr Size frame{460, 520};
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, frame);
  ground->setPosition(kSize.width / 2, kSize.height / 2);
  addChild(ground, -2);
}

}  // namespace zaro
