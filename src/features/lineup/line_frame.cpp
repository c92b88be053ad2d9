/*
 * Builds the line-up screen and moves units between the list on the left and the places on the
 * right. Three things must stay in step with each move: the record in lineData, the token on the
 * right and the darkened token in the list. The saved line-up, taps and the one-key button
 * therefore all go through lineUpHero and lineUpAngel, and their counterparts undo it. To fight,
 * startFight checks the line-up, onEnterFight lets the screen ask the server, and EnterFight saves
 * the line-up and opens the battle.
 */
#include "features/lineup/line_frame.h"

#include <algorithm>
#include <tuple>

#include "battle/view/copy_bg.h"
#include "engine/clip.h"
#include "model/role_data.h"
#include "proto/refusals.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "shell/open/guild_open.h"
#include "shell/open/level_line_open.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/full_picture.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

constexpr Size kScene{1280, 720};
constexpr int kOneKeyStep = 10140, kFightSteps[] = {10150, 10280, 10320};

void playVoice(int entry, bool isAngel) {
  g_mediaManager->playEffect(ActionType::getActionSoundByEntryAndType(entry, ActionType::FIDLE, isAngel));
}

}  // namespace

void LineFrame::ctor(const std::string& lineType, const OpenArgs& data) {
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .resources = {}});
  // Comes before the hooks and the widgets: both sides of the screen are built on this record.
  lineData = std::make_unique<LineData>(lineType);
  if (soldier) onInitHero(*soldier);
  lineData->hired = soldier;
  // Heroes are gathered in a statement of their own, so their hooks run before those of the
  // angels. Two calls in one argument list would have no fixed order.
  auto heroes = checkLeftHeroes();
  lineData->initLeftData(std::move(heroes), checkLeftAngels());
  createFrame();
  // Restoring comes last, since putting a unit up touches the list and the places that createFrame
  // makes.
  checkLineupInfo();
}

void LineFrame::createFrame() {
  showMask(true, 192 / 255.f);
  widgetBg = make<Node>();
  // Centres the 1280 by 720 scene: on a screen 1560 wide it starts at 140. All positions below are
  // within the scene.
  widgetBg->setPosition((width() - kScene.width) / 2, (height() - kScene.height) / 2);
  addChild(widgetBg);
  // This is the screen's own optional setting, not lineData->storeType. A screen that leaves it
  // unset gets no picture.
  if (storeType) {
    auto picture = fullPicture(g_load_ui + "store_type_bg/" + *storeType + "_bg.jpg");
    picture->setPosition(kScene.width / 2, kScene.height / 2);
    widgetBg->addChild(picture, -20);
  }
  initTitle();
  showPlace();
  btn_one = createButton(g_load_ui + "line_btn_onekey.png", "", {1110, 440}, "btn_one", getTxt("z00301"));
  btn_one->title().setPosition(btn_one->width() / 2, 36);
  // Stays off until the list reports through onHeroesShown that its heroes are there.
  btn_one->setEnabled(false);
  btn_one->setOnClickHandlerWithSound([this] { oneKeyLine(); });
  widgetBg->addChild(btn_one);
  g_newGuideManager->setCheckPoint(kOneKeyStep, btn_one.get(), UI_LEVEL_LINE, [this] { oneKeyLine(); });
  createOptionPanel();
  lineLeft = make<LineLeft>(*lineData, *this);
  lineLeft->setPosition(72, 82);
  widgetBg->addChild(lineLeft);
  lineRight = make<LineRight>(*lineData, this);
  lineRight->setPosition(600, 110);
  widgetBg->addChild(lineRight);
}

void LineFrame::initTitle() {
  addPanels();
  widgetBg->addChild(createSprite(g_load_ui + "line_title.png", kScene.width / 2 + 20, 626), -9);
}

void LineFrame::addPanels() {
  auto panel = [this](const char* picture, float x, float y, Size size) {
    auto ground = createScale9Sprite(g_load_ui + picture, {40, 40, 40, 40}, size);
    ground->setPosition(x, y);
    widgetBg->addChild(ground, -10);
  };
  panel("bg/ui_bg.png", kScene.width / 2 + 20, 340, {1120, 570});
  panel("store_innerBg1.png", 895, 340, {590, 510});
}

// The team stands where it will fight.
void LineFrame::showPlace() {
  constexpr Size size{574, 494};
  auto window = make<ClipRect>(Rect{0, 0, size.width, size.height});
  // Shares its middle with the inner panel of 590 by 510, which leaves a rim of 8 on each side.
  // Its depth of -8 puts it over the panels at -10.
  window->setPosition(895 - size.width / 2, 340 - size.height / 2);
  auto ground = make<BattleCopyBg>(place, size);
  ground->setColor({140, 140, 160});
  window->addChild(ground);
  widgetBg->addChild(window, -8);
}

void LineFrame::createOptionPanel() {
  btn_fight = createButton(g_load_ui + "line_btn_fight.png", "", {1110, 250}, "btn_fight", getTxt("z00302"));
  btn_fight->title().setPosition(btn_fight->width() / 2, 36);
  btn_fight->setCoolTime(2);
  btn_fight->setOnClickHandlerWithSound([this] { startFight(); });
  widgetBg->addChild(btn_fight);
  for (int step : kFightSteps)
    g_newGuideManager->setCheckPoint(step, btn_fight.get(), UI_LEVEL_LINE, [this] { startFight(); });
}

void LineFrame::popup(const char* key) { g_alertManager->popupMsg(getTxt(key), C3_VIP_YELLOW_LIGHT); }

// --- who is offered

std::vector<Ref<LineUnit>> LineFrame::checkLeftHeroes() {
  std::vector<Ref<LineUnit>> list;
  for (auto& hero : g_roleData->heroes) {
    list.push_back(createBaseHeroInfo(*hero));
    // Marked before sorting, so that a screen's own compareHero can go by the marks.
    onInitHero(*list.back());
  }
  std::stable_sort(list.begin(), list.end(), [this](auto& a, auto& b) { return compareHero(*a, *b); });
  return list;
}

std::vector<Ref<LineUnit>> LineFrame::checkLeftAngels() {
  std::vector<Ref<LineUnit>> list;
  for (auto& angel : g_roleData->angelManager.getCalledAngelTable()) {
    list.push_back(createBaseAngelInfo(*angel));
    onInitAngel(*list.back());
  }
  std::stable_sort(list.begin(), list.end(), [this](auto& a, auto& b) { return compareAngel(*a, *b); });
  return list;
}

bool LineFrame::compareHero(const LineUnit& a, const LineUnit& b) const {
  // Greater comes first. Power decides, and the later fields only break ties: of two heroes with
  // power 500, quality 4 stands before quality 3.
  return std::tie(a.ability, a.quality, a.level, a.star, a.entry) >
         std::tie(b.ability, b.quality, b.level, b.star, b.entry);
}

bool LineFrame::compareAngel(const LineUnit& a, const LineUnit& b) const {
  // For angels quality and level outweigh power, which comes fourth.
  return std::tie(a.quality, a.level, a.star, a.ability, a.entry) >
         std::tie(b.quality, b.level, b.star, b.ability, b.entry);
}

void LineFrame::refreshLeft() {
  // The records are marked and sorted in place rather than made anew, so the units on the line-up
  // remain the same objects as those in the list.
  for (auto& hero : lineData->leftHeroes) onInitHero(*hero);
  for (auto& angel : lineData->leftAngels) onInitAngel(*angel);
  std::stable_sort(lineData->leftHeroes.begin(), lineData->leftHeroes.end(),
                   [this](auto& a, auto& b) { return compareHero(*a, *b); });
  std::stable_sort(lineData->leftAngels.begin(), lineData->leftAngels.end(),
                   [this](auto& a, auto& b) { return compareAngel(*a, *b); });
  lineLeft->getHeroList().reload();
  if (LineList* angels = lineLeft->angelList()) angels->reload();
}

void LineFrame::checkLineupInfo() { placeLineUp(readLayInfo_line(getLocalLinekey())); }

void LineFrame::placeLineUp(const LineUp& lineUp) {
  for (int place = 1; place <= 6; ++place) {
    // Places count from 1 but the saved array from 0: place 1 reads heroes[0]. An entry of 0 is a
    // free place.
    int entry = lineUp.heroes[size_t(place) - 1];
    Ref<LineUnit> hero = entry > 0 ? lineData->getHeroByEntry(entry) : nullptr;
    // A hero who is no longer offered or may not go up leaves the place empty; the others keep
    // their saved places.
    if (hero && canUpHero(*hero)) lineUpHero(hero, {.pos = place});
  }
  Ref<LineUnit> angel = lineUp.angel > 0 ? lineData->getAngelByAngelEntry(lineUp.angel) : nullptr;
  if (angel && canUpAngel(*angel)) lineUpAngel(angel);
}

// --- up and down

bool LineFrame::canUpHero(const LineUnit& hero, bool byHand) {
  if (heroNum() >= LineHeroPanel::kMostHeroes) {
    if (byHand) {
      popup("z00305");
      lineRight->heroPanel().flashRect();
    }
    return false;
  }
  // A hero without a health record counts as fit; one whose recorded health is 0 can't go up.
  return !lineData->isHeroUp(&hero) && !(hero.hp && hero.hp->value <= 0);
}

bool LineFrame::canUpAngel(const LineUnit&, bool) { return true; }

int LineFrame::lineUpHero(const Ref<LineUnit>& hero, const Placing& placing) {
  // A given place is taken as it is, even if occupied. Otherwise the panel looks for a free one,
  // and 0 means that nothing has been changed.
  int pos = placing.pos ? placing.pos : lineRight->heroPanel().getFirstEmptyRect(*hero, placing.rule);
  if (!pos) return 0;
  // The former hero goes down the regular way, so that the list lights up again or the hire
  // becomes free. rightHeroes is indexed by the place itself, without subtracting 1.
  if (Ref<LineUnit> former = lineData->rightHeroes[size_t(pos)]) lineDownHero(former);
  lineRight->heroPanel().updateData(pos, hero);
  lineData->lineupHero(pos, hero);
  onUpHeroUpdateLeft(hero);
  if (placing.withVoice) playVoice(hero->entry, false);
  freshUIInfo();
  return pos;
}

void LineFrame::lineDownHero(const Ref<LineUnit>& unit) {
  Ref<LineUnit> hero = unit;  // it may be what a token holds that is emptied here
  // isHeroUp gives the place, or 0 for a hero who isn't up. In that case the list is still brought
  // up to date below.
  if (int pos = lineData->isHeroUp(hero.get())) {
    lineRight->heroPanel().updateData(pos, nullptr);
    lineData->lineupHero(pos, nullptr);
  }
  if (hero->hire) showHired(nullptr);  // another can be hired
  else lineLeft->getHeroList().darkCoin(hero.get(), false);
  freshUIInfo();
}

bool LineFrame::mayHire() const { return g_roleData->player.guild_id > 0; }

void LineFrame::onUpHeroUpdateLeft(const Ref<LineUnit>& hero) {
  if (hero->hire) showHired(hero);
  else lineLeft->getHeroList().darkCoin(hero.get(), true);
}

void LineFrame::showHired(const Ref<LineUnit>& hired) {
  lineData->hired = hired;
  lineLeft->getHeroList().showHired();
}

void LineFrame::lineUpAngel(const Ref<LineUnit>& angel, bool withVoice) {
  // There is one place for an angel, so the former one is taken down first and lights up in the
  // list again.
  if (lineData->rightAngel) lineDownAngel();
  lineData->lineupAngel(angel);
  lineRight->updateAngel(angel);
  if (LineList* list = lineLeft->angelList()) list->darkCoin(angel.get(), true);
  if (withVoice) playVoice(angel->entry, true);
  freshUIInfo();
}

void LineFrame::lineDownAngel() {
  // The list must be told first: the next line clears rightAngel, which says whose token to light
  // up.
  if (LineList* list = lineLeft->angelList()) list->darkCoin(lineData->rightAngel.get(), false);
  lineData->lineupAngel(nullptr);
  lineRight->updateAngel(nullptr);
  freshUIInfo();
}

void LineFrame::onClickLeftHero(const Ref<LineUnit>& hero) {
  // A second tap takes a hero down again, and this is tested before canUpHero so that it works on
  // a full line-up too. For an angel who is up, a tap in the list does nothing.
  if (lineData->isHeroUp(hero.get())) lineDownHero(hero);
  else if (canUpHero(*hero, true)) lineUpHero(hero, {.withVoice = true});
}

void LineFrame::onClickLeftAngel(const Ref<LineUnit>& angel) {
  if (!lineData->isAngelUp(angel.get()) && canUpAngel(*angel, true)) lineUpAngel(angel, true);
}

void LineFrame::onClickRightHero(const Ref<LineUnit>& hero) {
  // Turns the list to the heroes, so that the player sees where this one returns to.
  lineLeft->setType(LineLeft::Type_Hero);
  lineDownHero(hero);
}

void LineFrame::onClickRightAngel(const Ref<LineUnit>&) {
  lineLeft->setType(LineLeft::Type_God);
  if (lineData->rightAngel) lineDownAngel();
}

LineRule LineFrame::getLineRule() const {
  int front = lineRight->heroPanel().getFighterNum(), back = lineRight->heroPanel().getShooterNum();
  for (auto& hero : lineData->offeredHeroes()) {
    if (front + back >= LineHeroPanel::kMostHeroes) break;
    // VOCATION_ZS counts for the front, VOCATION_FS and VOCATION_SS for the back; another type
    // adds to neither.
    int type = RoleData::getHeroType(hero->entry);
    front += type == VOCATION_ZS;
    back += type == VOCATION_FS || type == VOCATION_SS;
  }
  // Two heroes give rule 2, five or more rule 3, any other number rule 1. A front of 2 and a back
  // of 4 thus give {2, 1}.
  auto rule = [](int count) { return count == 2 ? 2 : count >= 5 ? 3 : 1; };
  return {rule(front), rule(back)};
}

void LineFrame::oneKeyLine() {
  // Refuses only when both sides are complete; with all heroes up but no angel it goes on to add
  // one.
  if (heroNum() >= LineHeroPanel::kMostHeroes && lineData->rightAngel) {
    popup("z00305");
    lineRight->heroPanel().flashRect();
    return;
  }
  // Worked out once, before anybody goes up: it depends on who stands there, so asking again in
  // the loop could change it halfway.
  LineRule rule = getLineRule();
  for (auto& hero : lineData->offeredHeroes()) {
    if (heroNum() >= LineHeroPanel::kMostHeroes) break;
    if (canUpHero(*hero)) lineUpHero(hero, {.rule = rule});
  }
  auto& angels = lineData->leftAngels;
  // The list is sorted, so the front is the best angel. No other is tried if that one may not go
  // up.
  if (!lineData->rightAngel && !angels.empty() && canUpAngel(*angels.front())) lineUpAngel(angels.front());
}

// --- what stands there

LineUp LineFrame::rightLineInfo() const {
  LineUp lineUp{.angel = angelID()};
  for (size_t place = 1; place <= 6; ++place)
    if (auto& hero = lineData->rightHeroes[place]) lineUp.heroes[place - 1] = hero->entry;
  return lineUp;
}

LineFrame::Hire LineFrame::getHire() const {
  // With no hire on any place the result has a null hero and the place -1.
  for (int place = 6; place >= 1; --place)
    if (auto& hero = lineData->rightHeroes[size_t(place)]; hero && hero->hire) return {hero, place};
  return {};
}

std::vector<FightUnitEntry> LineFrame::getLayoutTeam() const {
  std::vector<FightUnitEntry> team;
  for (int place = 1; place <= 6; ++place) {
    auto& hero = lineData->rightHeroes[size_t(place)];
    // Empty places are left out, so the team can be shorter than six. A fighter's place is in pos,
    // not in its index.
    if (!hero) continue;
    FightUnitEntry unit;
    if (hero->hire) {
      // A hire isn't among the player's own heroes, so it goes by entry and by whom it is rented
      // from.
      unit.info = HiredHero{hero->entry};
      unit.renter_id = hero->renter_id;
    } else {
      unit.info = Ref<ClientHero>(g_roleData->getHeroByEntry(hero->entry));
    }
    unit.pos = place;
    onInitFightHero(unit);
    team.push_back(std::move(unit));
  }
  // The angel is looked up among the player's own and joins only if called; without one, the team
  // is heroes alone.
  if (ClientAngel* angel = g_roleData->getAngelByEntry(angelID()); angel && angel->called()) {
    FightUnitEntry unit{.info = OwnAngel{angel->angel_entry}, .pos = kAngelSlot};
    onInitFightAngel(unit);
    team.push_back(std::move(unit));
  }
  return team;
}

int LineFrame::getPosByEntry(int entry, std::optional<LineUp> lineUp) const {
  LineUp line = lineUp ? *lineUp : rightLineInfo();
  auto at = std::ranges::find(line.heroes, entry);
  // Entry 0 is ruled out, or it would match an empty place. A hero found at index 2 gives place 3.
  return entry && at != line.heroes.end() ? int(at - line.heroes.begin()) + 1 : 0;
}

int LineFrame::getLeftHerosFightAbility() const {
  int sum = 0;
  for (auto& unit : lineData->leftHeroes)
    if (ClientHero* hero = g_roleData->getHeroByEntry(unit->entry)) sum += hero->ability;
  return sum;
}

int LineFrame::getLeftAliveHeroNum() {
  auto heroes = lineData->offeredHeroes();
  // Goes through canUpHero without byHand, so counting shows no message. On a full line-up the
  // count is 0.
  return int(std::count_if(heroes.begin(), heroes.end(), [this](auto& hero) { return canUpHero(*hero); }));
}

// --- into the fight, or back

void LineFrame::startFight() {
  if (!heroNum()) return popup("z00303");
  // The campaign is let through, because LevelLine decides by stage whether an angel is needed.
  if (!lineData->rightAngel && lineData->storeType != LineType::STORE_TYPE_LEVEL) return popup("z00304");
  // The player is asked only if it would help: a place is free and somebody on offer could take
  // it.
  if (asksWhenNotFull && heroNum() < LineHeroPanel::kMostHeroes && getLeftAliveHeroNum() > 0) {
    MMAlert::show(getNotFullTipText(), {.ok = [this] { onEnterFight(); }, .isCancel = true, .target = this});
  } else {
    onEnterFight();
  }
}

std::string LineFrame::getNotFullTipText() const { return getTxt("z00306"); }

void LineFrame::EnterFight(const FightInput& fight) {
  // Saved before the battle opens, so the line-up is kept whatever becomes of this screen.
  onRemove(true);
  g_mediaManager->playEffect("line_begin_fight");
  // The answer may come after the screen has gone, hence the weak reference. If the mercenary is
  // no longer to be had, the hire is taken down and the rest of the line-up stays.
  g_functionType->openFight(fight, [self = Weak<LineFrame>(this)](int refused) {
    if (!self || refused != refusal::kMercenaryGone) return;
    if (auto hired = self->getHire().hero) self->lineDownHero(hired);
  });
}

void LineFrame::onRemove(bool startsFight) {
  bool campaign = lineData->storeType == LineType::STORE_TYPE_LEVEL;
  // The campaign hears one event before the line-up is saved and one after, the latter telling
  // whether a fight begins. Other line types are saved silently.
  if (campaign) dispatchEvent(WYL_LINE_BACK, lineData->storeType);
  saveLayInfo(lineData->storeType, rightLineInfo());
  if (campaign) dispatchEvent(SUVO_CHANGE_LEVEL_LINE_EXIT, {startsFight});
}

// Joins both holds in one handle. enterBy keeps it in its reply callback, so the fight and back
// buttons stay held as long as that callback lives.
std::shared_ptr<void> LineFrame::holdButtons() {
  return std::make_shared<std::pair<std::shared_ptr<void>, std::shared_ptr<void>>>(
      btn_fight->hold(), childByName<MMSButton>("baseUIBackBtn")->hold());
}

void LineFrame::onBackHandler() {
  // Leaving without a fight saves the line-up as well, before the screen closes.
  onRemove();
  dispatchEvent(LINE_END_ENTER_FIGHT);
  onCloseHandler();
}

// --- with a mercenary

MercenaryPickerOpen LineFrameHireGuild::getHireGuildUIData() {
  // The picker gets a weak reference, so a choice made after this screen has gone is dropped.
  return {.selectedCompleteFun = [self = Weak<LineFrameHireGuild>(this)](const Ref<LineUnit>& hired) {
    if (self) self->selectedCompleteFun(hired);
  }};
}

void LineFrameHireGuild::showHireList() {
  // A full line-up is reported first, whether or not the player has a guild; the picker opens only
  // when both tests pass.
  if (heroNum() >= LineHeroPanel::kMostHeroes) {
    g_alertManager->floatMsg(getTxt("c00100"), C3_VIP_YELLOW_LIGHT);
    lineRight->heroPanel().flashRect();
  } else if (g_roleData->player.guild_id <= 0) {
    g_alertManager->floatMsg(getTxt("x04024"));
  } else {
    options_.alwaysOpen = true;  // it lies over the line-up
    g_systemEventManager->openUI(UI_SOCIATY_RENTLINE, getHireGuildUIData());
  }
}

void LineFrameHireGuild::selectedCompleteFun(const Ref<LineUnit>& hired) {
  if (!hired) return;
  // Marked like the offered heroes, and before canUpHero, which may depend on what the hook sets.
  onInitHero(*hired);
  // The hire is recorded even if it can't go up now.
  lineData->saveHireHero(hired);
  if (canUpHero(*hired, true)) lineUpHero(hired, {.withVoice = true});
}

}  // namespace zaro
