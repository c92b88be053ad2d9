/*
 * Edits three line-ups in a frame built for one. lines_ holds all three and team_ the one on
 * screen; the frame's working copy goes back into lines_ through keepTeam(), before a switch and
 * before the final check. A unit used by another team cannot be added, sorts last and leads to its
 * team when tapped. A finished set goes back to the opener, for a defence only after the server
 * has accepted it.
 */
#include "features/toparena/high_arena_line.h"

#include <algorithm>

#include "services/kinds.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

void HighArenaLine::ctor(const OpenArgs& data) {
  open_ = data.getOr<TopArenaLineOpen>();
  lines_ = open_.lines;
  // Callers count teams from 1, team_ from 0. Numbers out of range are pulled in: 0 gives the
  // first team, 7 the last.
  team_ = std::clamp(open_.team_index, 1, kTopTeams) - 1;
  storeType = LineType::STORE_TYPE_TOP_ARENA;
  // open_, lines_ and team_ are filled before this call, because the overrides that the frame can
  // call read them.
  LineFrame::ctor(LineType::STORE_TYPE_TOP_ARENA, data);
  btn_fight->setTitle(getTxt("b00031"));
  upTeam_ = add_btn(g_load_ui + "btn/upTeam.png", "btn_team_up", 680, 568, widgetBg.get());
  upTeam_->setOnClickHandlerWithSound([this] { onSelectTeamIndex(team_ - 1); });
  downTeam_ = add_btn(g_load_ui + "btn/dowmTeam.png", "btn_team_down", 680, 466, widgetBg.get());
  downTeam_->setOnClickHandlerWithSound([this] { onSelectTeamIndex(team_ + 1); });
  number_ = add_img(g_load_ui + "topArena/team_" + toText(team_ + 1) + ".png", "team_number", 680, 517, widgetBg.get());
  for (auto [key, y] : {std::pair{"f00232", 568.f}, {"f00233", 466.f}})
    add_txt(20, getTxt(key), 708, y, widgetBg.get(), {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  for (Node* part : {(Node*)upTeam_.get(), (Node*)downTeam_.get(), (Node*)number_.get()}) part->setScale(0.78f);
  for (auto& arrow : {upTeam_, downTeam_}) arrow->setCoolTime(0);
  upTeam_->setEnabled(team_ > 0);
  downTeam_->setEnabled(team_ + 1 < kTopTeams);
}

void HighArenaLine::checkLineupInfo() { placeLineUp(lines_[size_t(team_)]); }

// Searches the stored line-ups, counted from 0, and gives -1 for a unit in none. For the team on
// screen the answer is as old as the last keepTeam().
int HighArenaLine::teamOf(const LineUnit& unit, bool isAngel) const {
  for (int team = 0; team < kTopTeams; ++team) {
    const LineUp& line = lines_[size_t(team)];
    bool here = isAngel ? line.angel == unit.entry
                        : std::find(line.heroes.begin(), line.heroes.end(), unit.entry) != line.heroes.end();
    if (here) return team;
  }
  return -1;
}

bool HighArenaLine::isElsewhere(const LineUnit& unit, bool isAngel) const {
  int team = teamOf(unit, isAngel);
  return team >= 0 && team != team_;
}

bool HighArenaLine::compareHero(const LineUnit& a, const LineUnit& b) const {
  // When just one of the two is in another team, the free one comes first; otherwise the frame's
  // own order decides.
  return a.isOtherDefence != b.isOtherDefence ? b.isOtherDefence : LineFrame::compareHero(a, b);
}

bool HighArenaLine::compareAngel(const LineUnit& a, const LineUnit& b) const {
  return a.isOtherDefence != b.isOtherDefence ? b.isOtherDefence : LineFrame::compareAngel(a, b);
}

bool HighArenaLine::canUpHero(const LineUnit& hero, bool byHand) {
  return !hero.isOtherDefence && LineFrame::canUpHero(hero, byHand);
}

bool HighArenaLine::canUpAngel(const LineUnit& angel, bool byHand) {
  return !angel.isOtherDefence && LineFrame::canUpAngel(angel, byHand);
}

void HighArenaLine::onClickLeftHero(const Ref<LineUnit>& hero) {
  // Should no team be found, the -1 is turned away by the range check in onSelectTeamIndex().
  if (hero->isOtherDefence) onSelectTeamIndex(teamOf(*hero, false));
  else LineFrame::onClickLeftHero(hero);
}

void HighArenaLine::onClickLeftAngel(const Ref<LineUnit>& angel) {
  if (angel->isOtherDefence) onSelectTeamIndex(teamOf(*angel, true));
  else LineFrame::onClickLeftAngel(angel);
}

void HighArenaLine::keepTeam() { lines_[size_t(team_)] = rightLineInfo(); }

void HighArenaLine::onSelectTeamIndex(int team) {
  if (team < 0 || team >= kTopTeams || team == team_) return;
  // Must come before team_ changes, or the heroes on screen would be stored under the new team.
  keepTeam();
  team_ = team;
  number_->setPicture(g_load_ui + "topArena/team_" + toText(team + 1) + ".png");
  upTeam_->setEnabled(team > 0);
  downTeam_->setEnabled(team + 1 < kTopTeams);
  // Walks over a copy, so taking heroes down cannot disturb the loop.
  for (auto& hero : std::array(lineData->rightHeroes))
    if (hero) lineDownHero(hero);
  if (lineData->rightAngel) lineDownAngel();
  // The left side is rebuilt after team_ has changed, since who counts as being elsewhere depends
  // on it. Heroes are fetched in a statement of their own, because the order in which arguments
  // are evaluated is not fixed.
  auto heroes = checkLeftHeroes();
  lineData->initLeftData(std::move(heroes), checkLeftAngels());
  lineLeft->reload();
  placeLineUp(lines_[size_t(team)]);
}

void HighArenaLine::startFight() {
  keepTeam();
  for (int team = 0; team < kTopTeams; ++team) {
    const LineUp& line = lines_[size_t(team)];
    bool heroes = std::any_of(line.heroes.begin(), line.heroes.end(), [](int entry) { return entry > 0; });
    // Picks the text by what is lacking: f00262 for an angel without heroes, f00263 for heroes
    // without an angel, f00261 for neither. The first incomplete team stops the start and is named
    // by its number from 1.
    const char* missing = heroes && line.angel ? nullptr : line.angel ? "f00262" : heroes ? "f00263" : "f00261";
    if (!missing) continue;
    g_alertManager->popupMsg(format(getTxt(missing).c_str(), team + 1), C3_YELLOW);
    return;
  }
  LineFrame::startFight();
}

std::string HighArenaLine::getNotFullTipText() const { return getTxt("x05017"); }

void HighArenaLine::onEnterFight() {
  // Unchanged teams are neither sent nor handed back, and the screen stays open.
  if (sameLines(lines_, open_.lines)) return g_alertManager->floatMsg(getTxt("x05034"), C3_VIP_YELLOW_LIGHT);
  if (!open_.defence) return handBack("f00234");
  proto::TopArenaDefenceReq request;
  fillLines(lines_, *request.mutable_lineups());
  // The defence is handed back only in the reply, so a failed save leaves the screen and its
  // changes in place.
  spend<proto::TopArenaDefenceRes>(*btn_fight, request, this,
                                   [this](const proto::TopArenaDefenceRes&) { handBack("f00231"); });
}

void HighArenaLine::handBack(const char* text) {
  g_alertManager->floatMsg(getTxt(text), C3_VIP_YELLOW_LIGHT);
  // The opener gets the teams before the screen closes; changed may be empty.
  if (open_.changed) open_.changed(lines_);
  onCloseHandler();
}

}  // namespace zaro
