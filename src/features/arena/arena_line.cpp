#include "features/arena/arena_line.h"

#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/replay.h"
#include "shell/screen_names.h"
#include "widgets/alert_manager.h"

namespace zaro {

constexpr int kSaveStep = 11730, kBackStep = 11740;

void ArenaLine::ctor(const OpenArgs& data) {
  storeType = LineType::STORE_TYPE_ARENA;
  LineFrame::ctor(LineType::STORE_TYPE_ARENA, data);
  btn_fight->setTitle(getTxt("c00083"));
  g_newGuideManager->setCheckPoint(kSaveStep, btn_fight.get(), UI_ARENA_LINE);
  g_newGuideManager->setCheckPoint(kBackStep, childByName("baseUIBackBtn"), UI_ARENA_LINE);
  addEventListener(NewGuide_Click_Event, this, &ArenaLine::onGuide);
}

void ArenaLine::onEnter() {
  BaseUI::onEnter();
  g_newGuideManager->check(kSaveStep);
}

void ArenaLine::onGuide(const GuideClick& click) {
  if (click.id == kSaveStep) startFight();
  if (click.id == kBackStep) onBackHandler();
}

void ArenaLine::onEnterFight() {
  LineUp now = rightLineInfo();
  if (now.heroes == g_arenaData->defence.heroes && now.angel == g_arenaData->defence.angel) return onRealBackHdr();
  proto::ArenaAdjustRoleReq request;
  request.mutable_heroes()->Add(now.heroes.begin(), now.heroes.end());
  request.set_angel(now.angel);
  spend<proto::ArenaAdjustRoleRes>(*btn_fight, request, this, [this, now](const proto::ArenaAdjustRoleRes&) {
    g_alertManager->floatMsg(getTxt("d00093"), C3_GREEN);
    onRealBackHdr();
  });
}

void ArenaLine::onRealBackHdr() {
  onRemove();
  onCloseHandler();
}

void ArenaBattleLine::ctor(const OpenArgs& data) {
  enemy_ = data.getOr<proto::ArenaEnemy>();
  storeType = LineType::STORE_TYPE_ARENA_BATTLE;
  LineFrame::ctor(LineType::STORE_TYPE_ARENA_BATTLE, data);
  btn_fight->setTitle(getTxt("d00285"));
}

void ArenaBattleLine::onEnterFight() {
  LineUp team = rightLineInfo();
  proto::ArenaFightReq request;
  request.set_player_id(enemy_.player_id());
  request.set_player_type(enemy_.player_type());
  request.set_rank(enemy_.rank());
  request.mutable_heroes()->Add(team.heroes.begin(), team.heroes.end());
  request.set_angel(team.angel);
  enterBy<proto::ArenaFightRes>(request, [this](const proto::ArenaFightRes& reply) { onFought(reply); });
}

void ArenaBattleLine::onFought(const proto::ArenaFightRes& reply) {
  if (reply.fight_result() == 2) {
    g_alertManager->floatMsg(getTxt("d00090"), C3_VIP_YELLOW_LIGHT);
    return onBackHandler();
  }
  g_arenaData->battleOver = reply;
  // The attack is made and counted: without its record the player still hears how it ended.
  auto off = btn_fight->hold();
  fetchFight(
      reply.fight_script(), this, [this, off](const FightInput& fight) { EnterFight(fight); },
      [this, off](const RequestFailure&) { onBackHandler(); });
}

}  // namespace zaro
