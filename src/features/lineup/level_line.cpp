/*
 * Runs the line-up before a campaign stage on top of LineFrame. The fight button asks the server
 * for entry, and the reply either becomes the FightData given to EnterFight or sends the player
 * back to the map. The stage is looked up once in ctor; when it isn't found the screen still
 * opens, but its fight button does nothing.
 */
#include "features/lineup/level_line.h"

#include "model/level_manager.h"
#include "proto/campaign.pb.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/level_line_open.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

constexpr int kLastWithoutAngel = 10022;  // the stages up to it can be fought before the first angel comes

void LevelLine::ctor(const OpenArgs& data) {
  levelInfo_ = g_levelManager->getLevelByID(data.getOr<LevelLineOpen>().dstLevel);
  // Set with place before LineFrame::ctor, which builds the background from both.
  storeType = LineType::STORE_TYPE_LEVEL;
  if (levelInfo_) place = levelInfo_->info.text("fight_bg");
  LineFrame::ctor(LineType::STORE_TYPE_LEVEL, data);
}

void LevelLine::startFight() {
  if (!levelInfo_) return;
  // Stage 10023 without an angel stops here; 10022 passes on to the base, which makes no angel
  // check for this line type.
  if (!lineData->rightAngel && levelInfo_->entry > kLastWithoutAngel) {
    g_alertManager->popupMsg(getTxt("z00304"), C3_VIP_YELLOW_LIGHT);
    return;
  }
  LineFrame::startFight();
}

void LevelLine::onEnterFight() {
  proto::LevelIntoReq request;
  request.set_level(levelInfo_->entry);
  enterBy<proto::LevelIntoRes>(request, [this](const proto::LevelIntoRes& reply) { enter(reply); });
}

void LevelLine::enter(const proto::LevelIntoRes& reply) {
  if (reply.flag() == proto::LevelIntoRes::CLEARED) return backToMap("z00224");
  if (reply.flag() == proto::LevelIntoRes::NO_ATTEMPTS_LEFT) return backToMap("z00225");
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::MAIN_LINE_COPY;
  fight->levelEntry = levelInfo_->entry;
  fight->drops.assign(reply.drop().begin(), reply.drop().end());
  fight->attacker = getLayoutTeam();
  fight->played = g_levelManager->levelPlayed(levelInfo_->entry);
  fight->randoms.assign(reply.urandom().begin(), reply.urandom().end());
  EnterFight(fight);
}

// The record here is old: the stage is cleared, or has no attempts left. So the record is asked for anew.
void LevelLine::backToMap(const char* why) {
  g_alertManager->popupMsg(getTxt(why), C3_YELLOW);
  // enterBy announces the end itself when a request fails. This refusal is an ordinary reply, so
  // the end is announced here.
  dispatchEvent(LINE_END_ENTER_FIGHT);
  g_systemEventManager->closeAllUI();
  g_functionType->openUIById(FunctionType::COPY_TYPE);
  qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
}

}  // namespace zaro
