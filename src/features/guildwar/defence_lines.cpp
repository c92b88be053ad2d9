/*
 * Edits the teams that defend in both wars and sends them off. DefenceLine keeps the teams by
 * number in curLineInfo, each with the angel at index 0 and heroes at 1 to 6, where 0 is an empty
 * place. onSelectTeam puts one team on the stage, and the methods that move a unit write the
 * change back to that team. The first war uses mine ids as team numbers, the second 1 to 3. Before
 * sending, both compare curLineInfo with baseLineInfo, the state at opening.
 */
#include "features/guildwar/defence_lines.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guildwar/war_entry.h"
#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/kinds.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/share_words.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

constexpr int minLevel = 20;
constexpr float kIcon = 150, kList = 900;  // of the mines: six have room, more scroll

void dropBeginners(std::vector<Ref<LineUnit>>& units) {
  std::erase_if(units, [](auto& unit) { return unit->level < minLevel; });
}

}  // namespace

// --- what both wars share

void DefenceLine::ctor(const OpenArgs& data, std::map<int, Team> teams, int first) {
  uiLayerBg = "searider_mini_bg";
  baseLineInfo_ = curLineInfo = std::move(teams);
  team = first;
  LineFrame::ctor(LineType::STORE_TYPE_GUILD_BATTLE_DEFENCE, data);
  // onSelectTeam returns at once for the team already set, so 0, which is no team's number, makes
  // the first selection really load its units.
  team = 0;
  onSelectTeam(first);
}

// An angel alone or heroes alone are not enough. {5, 0, 0, 12, 0, 0, 0} is complete, {5, 0, 0, 0,
// 0, 0, 0} is not.
bool DefenceLine::isComplete(const Team& team) {
  return team[0] && std::any_of(team.begin() + 1, team.end(), [](int hero) { return hero > 0; });
}

std::vector<Ref<LineUnit>> DefenceLine::checkLeftHeroes() {
  auto heroes = LineFrame::checkLeftHeroes();
  dropBeginners(heroes);
  return heroes;
}

std::vector<Ref<LineUnit>> DefenceLine::checkLeftAngels() {
  auto angels = LineFrame::checkLeftAngels();
  dropBeginners(angels);
  return angels;
}

// Units marked isOtherDefence go to the end, and the base decides among equals. If only b is
// marked, the result is true and a comes first.
bool DefenceLine::compareHero(const LineUnit& a, const LineUnit& b) const {
  return a.isOtherDefence != b.isOtherDefence ? b.isOtherDefence : LineFrame::compareHero(a, b);
}
bool DefenceLine::compareAngel(const LineUnit& a, const LineUnit& b) const {
  return a.isOtherDefence != b.isOtherDefence ? b.isOtherDefence : LineFrame::compareAngel(a, b);
}

void DefenceLine::createOptionPanel() {
  LineFrame::createOptionPanel();
  btn_fight->setNormalPicture(g_load_ui + "line_btn_save.png");
  btn_fight->setTitle(getTxt("x05019"));
  btn_fight->title().setPosition(btn_fight->width() / 2, 36);
  btn_fight->setName("btn_save");
}

// Searches the shown team too and gives 0 for a unit that stands nowhere, so 0 must not be a team
// number. Angels are looked up at index 0 and heroes behind it, which keeps equal entry numbers
// apart. An entry of 0 would match an empty place.
int DefenceLine::getRoleLineTeam(bool angel, int entry) const {
  for (auto& [number, units] : curLineInfo)
    if (angel ? units[0] == entry : std::find(units.begin() + 1, units.end(), entry) != units.end()) return number;
  return 0;
}

bool DefenceLine::standsElsewhere(bool angel, int entry) const {
  int where = getRoleLineTeam(angel, entry);
  return where && where != team;
}

// A unit stands in one team only. Picking one by hand that stands in another team does not move it
// but switches to that team, where it can be taken down; other checks just get false.
bool DefenceLine::isFree(bool angel, const LineUnit& unit, bool byHand) {
  if (!standsElsewhere(angel, unit.entry)) return true;
  if (byHand) onSelectTeam(getRoleLineTeam(angel, unit.entry));
  return false;
}

bool DefenceLine::canUpHero(const LineUnit& hero, bool byHand) {
  return isFree(false, hero, byHand) && LineFrame::canUpHero(hero, byHand);
}
bool DefenceLine::canUpAngel(const LineUnit& angel, bool byHand) {
  return isFree(true, angel, byHand) && LineFrame::canUpAngel(angel, byHand);
}

// --- every change is written down in the shown team

int DefenceLine::lineUpHero(const Ref<LineUnit>& hero, const Placing& placing) {
  int place = LineFrame::lineUpHero(hero, placing);
  // Place 0 means that the hero was not set up, and then nothing is written. During a switch the
  // units come from curLineInfo itself.
  if (place && !switching_) curLineInfo[team][size_t(place)] = hero->entry;
  return place;
}

void DefenceLine::lineDownHero(const Ref<LineUnit>& hero) {
  // Asked before the base takes the hero down, as afterwards the place could no longer be found.
  int place = lineData->isHeroUp(hero.get());
  LineFrame::lineDownHero(hero);
  if (place && !switching_) curLineInfo[team][size_t(place)] = 0;
}

void DefenceLine::lineUpAngel(const Ref<LineUnit>& angel, bool withVoice) {
  LineFrame::lineUpAngel(angel, withVoice);
  if (!switching_) curLineInfo[team][0] = angel->entry;
}

void DefenceLine::lineDownAngel() {
  LineFrame::lineDownAngel();
  if (!switching_) curLineInfo[team][0] = 0;
}

void DefenceLine::onSwapHeroPos(int a, int b) {
  LineFrame::onSwapHeroPos(a, b);
  std::swap(curLineInfo[team][size_t(a)], curLineInfo[team][size_t(b)]);
}

// Clears the stage and sets up the chosen team. A call for the shown team does nothing here, which
// the subclasses use to refresh only their own marks.
void DefenceLine::onSelectTeam(int number) {
  if (number == team) return;
  team = number;
  // team already names the new one, so without this flag taking down the old units would write
  // zeros over the new team before it is read.
  switching_ = true;
  for (size_t place = 1; place <= 6; ++place)
    if (Ref<LineUnit> hero = lineData->rightHeroes[place]) lineDownHero(hero);
  if (lineData->rightAngel) lineDownAngel();
  const Team& units = curLineInfo[team];
  for (int place = 1; place <= 6; ++place) {
    if (Ref<LineUnit> hero = units[size_t(place)] ? lineData->getHeroByEntry(units[size_t(place)]) : nullptr)
      lineUpHero(hero, {.pos = place});
  }
  if (Ref<LineUnit> angel = units[0] ? lineData->getAngelByAngelEntry(units[0]) : nullptr) lineUpAngel(angel);
  switching_ = false;
  refreshLeft();
}

// --- the first war

void SociatyBattleDefenceLine::ctor(const OpenArgs& data) {
  uiData_ = data.getOr<WarDefenceOpen>();
  std::map<int, Team> teams;
  auto& told = uiData_.teams;
  for (int i = 0; i < std::min(told.units_size(), told.mines_size()); ++i) {
    Team& team = teams[told.mines(i)];
    if (std::ranges::count(mines_, told.mines(i)) == 0) mines_.push_back(told.mines(i));
    // A unit with h32 of 2 goes to index 0, the angel's, as does one without a told position.
    // Others are held within 1 to 6, so a 9 lands at 6 instead of outside the team.
    int place = told.units(i).h32() == 2 || i >= told.positions_size() ? 0 : std::clamp(told.positions(i), 1, 6);
    team[size_t(place)] = int(told.units(i).l32());
    if (g_war && i < told.islands_size() && i < told.mine_numbers_size())
      places_[told.mines(i)] = {g_war->getIslandModelByEntry(told.islands(i)), told.mine_numbers(i)};
  }
  int mine = uiData_.mine.mine_id;
  // A mine without a told team gets an empty one, so that it can be selected and compared like the
  // others. emptyMine remembers it for saving and for the way back.
  if (!teams.contains(mine)) {
    emptyMine = mine;
    mines_.push_back(mine);
    teams[mine] = {};
    if (g_war) places_[mine] = {g_war->getIslandModelByEntry(uiData_.mine.island_id), uiData_.mine.mine_index};
  }
  DefenceLine::ctor(data, std::move(teams), mine);
  options_.announcementsOnTop = true;
  // Room for the mines below.
  widgetBg->setScale(0.84f);
  widgetBg->setPosition(widgetBg->position() + Vec2{102, 152});
  initMineList();
  // DefenceLine::ctor has already loaded this team, before the list of mines existed. The second
  // call only marks the icon and scrolls to it.
  onSelectTeam(mine);
}

void SociatyBattleDefenceLine::initMineList() {
  constexpr Size kPlate{1140, 150};
  auto strip = make<Node>();
  strip->setPosition(width() / 2, 86);
  addChild(strip);
  strip->addChild(createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, kPlate));
  strip->addChild(createSprite(g_load_ui + "sociatyBattle/robmine/mine_title.png", 0, 92));
  auto list = make<MMScrollPanel>(20 - kPlate.width / 2, -kPlate.height / 2, kList, kPlate.height, false);
  list->setName("mines");
  strip->addChild(list);
  for (int mine : mines_) {
    const Place& place = places_[mine];
    auto cell = make<Node>();
    cell->setContentSize({kIcon, kPlate.height});
    auto icon = createButton(minePicture(place.island), "", {kIcon / 2, 101}, "btn_mine_" + toText(mine));
    icon->setScale(0.56f);
    icon->setOnClickHandlerWithSound([this, mine] { onSelectTeam(mine); });
    auto ring = createSprite(g_load_ui + "frame_square.png", kIcon / 2, 95);
    ring->setScale(0.9f);
    cell->addChild(ring);
    cell->addChild(icon);
    mineIconList[mine] = ring;
    cell->addChild(createMMLabel(place.island.text("name") + " " + getTxt("x05045", place.number), 20, {kIcon / 2, 21},
                                 {.color = C3_ORANGE2, .maxWidth = kIcon - 6}));
    list->addScrollNode(cell);
  }
  mineList_ = list;
  auto call =
      add_btn(g_load_ui + "btn/btn_blue.png", "btn_call", kPlate.width / 2 - 110, 0, strip.get(), getTxt("war_call"));
  call->setOnClickHandlerWithSound(
      [] { shareWords(getTxt("x05042"), proto::ChatLine::GUILD, [] { g_alertManager->floatMsg(getTxt("x05043")); }); });
  add_txt(20, getTxt("x05024"), width() / 2, 178, this, {.color = C3_WHITE2});
  // Without an end time there is no countdown. Running out only changes the text; onEnterFight
  // tests the time itself.
  if (!uiData_.cd) return;
  auto time = add_txt(22, "", width() - 240, 178, this, {.color = C3_GREEN});
  time->countDown(uiData_.cd, {.format = [](int64_t left) { return getTxt("x05025") + getTimeStr5(left); },
                               .finished =
                                   [time = time.get()] {
                                     time->setText(getTxt("x05026"));
                                     time->setColor(C3_RED1);
                                   }});
}

void SociatyBattleDefenceLine::onSelectTeam(int mine) {
  DefenceLine::onSelectTeam(mine);
  for (auto& [other, ring] : mineIconList) ring->setVisible(other == mine);
  if (!mineList_) return;
  // Each icon takes 150, and 900 are visible. With ten mines hidden is 600; the sixth lies at 750,
  // past the limit of 600 in an unscrolled list, so the list moves by 750 - 375 = 375, or 0.625 of
  // the way, and the icon stands in the middle. Up to six mines need no scrolling, and the test
  // also avoids dividing by 0.
  float at = kIcon * float(std::ranges::find(mines_, mine) - mines_.begin()), shown = at + mineList_->inner().x();
  float hidden = kIcon * float(mines_.size()) - kList;
  if (hidden > 0 && (shown < kIcon || shown > kList - 2 * kIcon))  // with its neighbours
    mineList_->setPercent(std::clamp(at + (kIcon - kList) / 2, 0.f, hidden) / hidden);
}

// A mine that was just won needs a whole team, or is given away.
void SociatyBattleDefenceLine::startFight() {
  if (team == emptyMine) DefenceLine::startFight();
  else onEnterFight();
}

void SociatyBattleDefenceLine::onEnterFight() {
  std::map<int, Team> changed;
  int incomplete = 0;
  bool late = uiData_.cd && uiData_.cd <= g_timeManager->getTime();
  for (int mine : mines_) {
    const Team& units = curLineInfo[mine];
    // The mine in emptyMine is sent unless its time has passed, even with a team that is still
    // empty. The others are sent only when their team differs from the one at opening.
    if (mine == emptyMine ? late : units == baseLineInfo().at(mine)) continue;
    // Half a team is sent as an empty one, which gives the mine away: {5, 0, 0, 0, 0, 0, 0}
    // becomes seven zeros. The player is asked before; when several are unfinished, the question
    // names the last.
    changed[mine] = isComplete(units) ? units : Team();
    if (!isComplete(units)) incomplete = mine;
  }
  if (changed.empty()) return g_alertManager->floatMsg(getTxt("x05034"));
  if (!incomplete) return send(changed);
  MMAlert::show(getTxt("x05050", places_[incomplete].number),
                {.ok = [this, changed] { send(changed); },
                 .isCancel = true,
                 .cancel = [this, incomplete] { onSelectTeam(incomplete); },
                 .target = this});
}

proto::WarSetDefencesReq SociatyBattleDefenceLine::requestOf(const std::map<int, Team>& teams) {
  proto::WarSetDefencesReq request;
  for (auto& [mine, units] : teams) {
    auto& defence = *request.add_defences();
    defence.set_mine_id(mine);
    defence.mutable_units()->Assign(units.begin(), units.end());
  }
  return request;
}

// When the answer got lost, the island shows how it stands.
void SociatyBattleDefenceLine::send(const std::map<int, Team>& teams) {
  bool kept = std::any_of(teams.begin(), teams.end(), [](auto& team) { return !isEmpty(team.second); });
  spend<proto::WarSetDefencesRes>(
      *btn_fight, requestOf(teams), this,
      [this, kept](const proto::WarSetDefencesRes&) {
        g_alertManager->floatMsg(getTxt(kept ? "x05027" : "x05040"));
        leave();
      },
      [this](const RequestFailure& failure) {
        // Only status 0, the lost answer, closes the window. After another failure it stays open
        // with its changes, which can be sent again.
        if (!failure.status) leave();
      });
}

// A mine that was just won is given away; when it is too late for that, there is nothing to give.
void SociatyBattleDefenceLine::onBackHandler() {
  if (!emptyMine || !g_war) return leave();
  auto giveAway = [this] {
    // g_warEntry owns the request because this window closes without waiting for the answer; the
    // callback therefore uses nothing of the window.
    g_socketManager->request<proto::WarSetDefencesRes>(
        requestOf({{emptyMine, Team()}}), g_warEntry,
        [](const proto::WarSetDefencesRes&) { g_alertManager->floatMsg(getTxt("x05040")); }, {},
        {.noWait = true, .ownErrors = true});
    leave();
  };
  MMAlert::show(getTxt("x05016"), {.ok = giveAway, .isCancel = true, .target = this});
}

// To the island that the first mine lies on.
void SociatyBattleDefenceLine::leave() {
  // Closing may drop the last other reference to the window, while uiData_ is still read below.
  Ref<BaseUI> self = this;
  onCloseHandler();
  if (!g_war || !uiData_.mine.island_id) return;
  g_systemEventManager->closeAllUI();
  openIsland(uiData_.mine.island_id, uiData_.mine.page());
}

// --- the second war

void saveDefences(const std::vector<int>& units, MMSButton& button, EventTarget* owner, std::function<void()> saved,
                  std::function<void()> refused) {
  proto::WarDefendReq2 request;
  request.mutable_units()->Assign(units.begin(), units.end());
  spend<proto::WarDefendRes2>(
      button, request, owner,
      [saved = std::move(saved)](const proto::WarDefendRes2&) {
        g_alertManager->floatMsg(getTxt("x05027"));
        if (saved) saved();
      },
      [refused = std::move(refused)](const RequestFailure&) {
        if (refused) refused();
      });
}

void GuildBattleDefenceLine::ctor(const OpenArgs& data) {
  auto open = data.getOr<GuildBattleDefenceOpen>();
  // A shorter list is filled up with zeros, which are empty places, and a longer one is cut. Index
  // 9 then goes to team 9 / 7 + 1 = 2 at place 9 % 7 = 2.
  open.lineInfo.resize(21);
  std::map<int, Team> teams;
  for (int i = 0; i < 21; ++i) teams[i / 7 + 1][size_t(i % 7)] = open.lineInfo[size_t(i)];
  DefenceLine::ctor(data, std::move(teams), std::clamp(open.team_index, 1, 3));
  auto turn = [this](const char* picture, const char* name, const char* caption, float x, int step) {
    add_txt(18, getTxt(caption), x, 500, widgetBg.get(), {.color = C3_WHITE2});
    auto button = createButton(g_load_ui + picture, "", {x, 540}, name);
    button->setScale(0.6f);
    button->setCoolTime(0);
    button->setOnClickHandlerWithSound([this, step] { onSelectTeam(team + step); });
    widgetBg->addChild(button, 5);
    return button;
  };
  last_ = turn("img_arrow_left.png", "btn_last_team", "x06017", 634, -1);
  next_ = turn("img_arrow_right.png", "btn_next_team", "x06018", 746, 1);
  add_txt(20, getTxt("x05024"), 872, 104, widgetBg.get(), {.color = C3_WHITE2});
  onSelectTeam(team);
}

void GuildBattleDefenceLine::onSelectTeam(int number) {
  DefenceLine::onSelectTeam(number);
  // Still null during the first selection in DefenceLine::ctor. The call at the end of ctor then
  // adds the badge and sets the arrows.
  if (!last_) return;
  if (badge_) badge_->removeFromParent();
  badge_ = createSprite(g_load_ui + "sociatyBattle/robmine/islands_gather_team_" + toText(team) + ".png", 690, 540);
  widgetBg->addChild(badge_, 5);
  // Disabled at the ends, so that the arrows' steps of 1 stay within 1 to 3.
  last_->setEnabled(team > 1);
  next_->setEnabled(team < 3);
}

void GuildBattleDefenceLine::startFight() {
  for (auto& [number, units] : curLineInfo) {
    // Empty teams are allowed, half ones are not, and the first of these by number stops the
    // saving. For the shown team a short message is enough; for another the player is offered a
    // switch to it.
    if (isEmpty(units) || isComplete(units)) continue;
    bool onlyAngel = units[0] > 0;
    if (number == team) return g_alertManager->floatMsg(getTxt(onlyAngel ? "x06030" : "x06031"));
    MMAlert::show(getTxt(onlyAngel ? "x06032" : "x06033", number),
                  {.ok = [this, number = number] { onSelectTeam(number); }, .isCancel = true, .target = this});
    return;
  }
  if (heroNum() < LineHeroPanel::kMostHeroes && getLeftAliveHeroNum() > 0) {
    MMAlert::show(getNotFullTipText(), {.ok = [this] { onEnterFight(); }, .isCancel = true, .target = this});
  } else {
    onEnterFight();
  }
}

void GuildBattleDefenceLine::onEnterFight() {
  if (curLineInfo == baseLineInfo()) return g_alertManager->floatMsg(getTxt("x05034"));
  std::vector<int> units;
  // The map runs by number, so teams 1 to 3 give 21 numbers in the layout that ctor reads, with
  // the second team's angel at index 7.
  for (auto& [number, team] : curLineInfo) units.insert(units.end(), team.begin(), team.end());
  saveDefences(units, *btn_fight, this, [this] { onCloseHandler(); });
}

}  // namespace zaro
