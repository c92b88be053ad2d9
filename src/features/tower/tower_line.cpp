/*
 * Chooses the team for a fight against one tower group. It adds resting units to the general
 * LineFrame: those named in TowerLineOpen sort last and can't be put up. Entering saves the
 * line-up, asks the server, and builds the fight when the answer comes.
 */
#include "features/tower/tower_line.h"

#include "battle/scene/fight_extras.h"
#include "features/tower/tower_place.h"
#include "proto/trials.pb.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

void NpcTowerLine::ctor(const OpenArgs& data) {
  // The lists and storeType are set before LineFrame::ctor runs, so that anything it calls here
  // finds them filled.
  open_ = data.getOr<TowerLineOpen>();
  restingHeroes_ = {open_.excludeHeros.begin(), open_.excludeHeros.end()};
  restingAngels_ = {open_.excludeAngels.begin(), open_.excludeAngels.end()};
  storeType = LineType::STORE_TYPE_GOLD_TRY;  // its picture
  LineFrame::ctor(LineType::STORE_TYPE_GOD_PVE, data);
}

std::string NpcTowerLine::getLocalLinekey() const {
  Stage* floor = g_levelManager->getLevelByID(open_.levelEntry);
  // Counts places from the last group, which has number 3 whatever the floor's size: on a floor
  // with two groups, index 1 is kept as 2 and index 2 as 3. An unknown floor uses the index as it
  // is.
  int place = open_.teamIndex + (floor ? 3 - groupCount(*floor) : 0);
  return format("_%s_idx%d_", LineType::STORE_TYPE_GOD_PVE, place);
}

bool NpcTowerLine::compareHero(const LineUnit& a, const LineUnit& b) const {
  // If just one of the two rests, the other goes first; otherwise the usual order decides.
  return a.isRest != b.isRest ? b.isRest : LineFrame::compareHero(a, b);
}
bool NpcTowerLine::compareAngel(const LineUnit& a, const LineUnit& b) const {
  return a.isRest != b.isRest ? b.isRest : LineFrame::compareAngel(a, b);
}

// The message appears just for a choice by hand; otherwise a resting unit is refused silently.
bool NpcTowerLine::mayFight(const LineUnit& unit, bool byHand) {
  if (unit.isRest && byHand) g_alertManager->floatMsg(getTxt("x07007"));
  return !unit.isRest;
}
bool NpcTowerLine::canUpHero(const LineUnit& hero, bool byHand) {
  return mayFight(hero, byHand) && LineFrame::canUpHero(hero, byHand);
}
bool NpcTowerLine::canUpAngel(const LineUnit& angel, bool byHand) {
  return mayFight(angel, byHand) && LineFrame::canUpAngel(angel, byHand);
}

void NpcTowerLine::onEnterFight() {
  // Saved before the request, so the line-up is kept even if the server refuses.
  saveLayInfo(getLocalLinekey(), rightLineInfo());
  proto::TowerIntoReq request;
  request.set_chapter(open_.levelEntry);
  // The server counts groups from 0, the screens from 1.
  request.set_group(open_.teamIndex - 1);
  enterBy<proto::TowerIntoRes>(request, [this](const proto::TowerIntoRes&) { fight(); });
}

void NpcTowerLine::fight() {
  auto floor = std::make_shared<TowerFight>();
  // Carries the index, still from 1, along with the fight as its extra data.
  floor->teamIndex = open_.teamIndex;
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::GOD_PVE;
  fight->levelEntry = open_.levelEntry;
  fight->attacker = getLayoutTeam();
  fight->extra = floor;
  EnterFight(fight);
}

}  // namespace zaro
