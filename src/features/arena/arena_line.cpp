/*
 * Two line-up screens on a common frame: one sets the team that defends the player's rank, the
 * other sends a team against a chosen opponent. The defence starts from the arena data and is sent
 * to the server if it has changed. An attack goes from the request through its reply to the
 * fight's record, and then into the battle. The arena as it was before travels with the fight, so
 * that the arena screen can show it on return.
 */
#include "features/arena/arena_line.h"

#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/open/arena_open.h"
#include "shell/replay.h"
#include "widgets/alert_manager.h"
#include "widgets/guide_points.h"

namespace zaro {

constexpr int kSaveStep = 11730;

void ArenaLine::ctor(const OpenArgs& data) {
  storeType = LineType::STORE_TYPE_ARENA;
  LineFrame::ctor(LineType::STORE_TYPE_ARENA, data);
  btn_fight->setTitle(getTxt("c00083"));
  // Set here because onEnter checks the step, and the button must be known by then.
  g_newGuideManager->setCheckPoint(kSaveStep, btn_fight.get(), UI_ARENA_LINE, [this] { startFight(); });
}

void ArenaLine::onEnter() {
  BaseUI::onEnter();
  g_newGuideManager->check(kSaveStep);
}

std::string ArenaLine::getNotFullTipText() const { return getTxt("x05017"); }

void ArenaLine::onEnterFight() {
  LineUp now = rightLineInfo(), before = defenceOf(**g_arenaData);
  // An unchanged line-up closes the screen without a request.
  if (now.heroes == before.heroes && now.angel == before.angel) return onRealBackHdr();
  proto::ArenaAdjustRoleReq request;
  request.mutable_heroes()->Add(now.heroes.begin(), now.heroes.end());
  request.set_angel(now.angel);
  spend<proto::ArenaAdjustRoleRes>(*btn_fight, request, this, [this](const proto::ArenaAdjustRoleRes&) {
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
  // No battle follows this result: the player gets a message and goes back.
  if (reply.fight_result() == proto::FIGHT_OFF) {
    g_alertManager->floatMsg(getTxt("d00090"), C3_VIP_YELLOW_LIGHT);
    return onBackHandler();
  }
  auto attack = std::make_shared<ArenaAttack>();
  attack->answer = reply;
  // Held by value, so later changes of g_arenaData don't reach it.
  attack->before = **g_arenaData;
  // The shared pointer keeps the attack alive until the record comes or fails. Both callbacks also
  // keep the result of holdButtons, which thus lasts as long as they do.
  auto enter = [this, attack, off = holdButtons()](const FightInput& fight) {
    fight->extra = attack;
    fight->drops.assign(attack->answer.prizes().begin(), attack->answer.prizes().end());
    EnterFight(fight);
  };
  // The attack is made and counted: without its record the player still hears how it ended.
  fetchFight(reply.fight_script(), this, enter, [this, attack, off = holdButtons()](const RequestFailure&) {
    onBackHandler();
    // ArenaUI listens for this event and tells the result there, as no fight will carry it back.
    dispatchEvent(ARENA_FOUGHT, attack->answer);
  });
}

}  // namespace zaro
