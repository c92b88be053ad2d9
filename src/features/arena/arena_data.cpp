#include "features/arena/arena_data.h"

#include "base/text.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "shell/system_event_manager.h"
#include "tables/nobility.h"

namespace zaro {

ArenaData* g_arenaData = nullptr;

ArenaData::ArenaData() {
  state.changedBy<proto::ArenaFightRes, proto::ArenaGetEnemyRes, proto::ArenaBuyAttacksRes,
                  proto::ArenaClearCooldownRes, proto::ArenaScorePrizeRes, proto::ArenaAdjustRoleRes>();
  qx_eventManager->addEventListener(ARENA_TOLD, this, &ArenaData::show);
  qx_eventManager->addEventListener(SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT, this, &ArenaData::onRankPush);
}

void ArenaData::show() {
  if (battleOver) return;
  const proto::ArenaJoinRes& reply = *state;
  rank = reply.rank(), score = reply.score();
  taken_ = reply.prize_score();
  limits.read(reply);
  const ClientPlayer& player = g_roleData->player;
  limits.bonus = noblePrivilege(g_dataManager->getWholeTable("nobility_level_info"), kNobleArenaAttacks,
                                player.nobility_level, player.vip)
                     .times;
  defence = {.angel = reply.angel()};
  std::copy_n(reply.heroes().begin(), std::min(6, reply.heroes_size()), defence.heroes.begin());
  enemy.assign(reply.enemy().begin(), reply.enemy().end());
}

std::vector<ArenaData::ScorePrize> ArenaData::scorePrizes() const {
  constexpr size_t kMost = 10;  // the server remembers so many
  std::vector<ScorePrize> prizes;
  for (auto& entry : split(g_dataManager->getVariables("ARENA_SCORE_PRIZE"), ",")) {
    auto parts = split(entry, "|");
    if (parts.size() < 2 || prizes.size() == kMost) continue;
    prizes.push_back({toInt(parts[0]), int(toInt(parts[1])), (taken_ >> prizes.size() & 1) != 0});
  }
  return prizes;
}

bool ArenaData::checkIsCouldReward() const {
  auto prizes = scorePrizes();
  return std::any_of(prizes.begin(), prizes.end(),
                     [this](auto& prize) { return prize.score <= score && !prize.taken; });
}

void ArenaData::tellRedPoint() const {
  GameBtnDataManager& points = g_roleData->btnDataManager;
  points.updateBtnDataHdr(GameBtnDataManager::ArenaReward, checkIsCouldReward());
  bool news = points.get(GameBtnDataManager::Arena) > 0 || points.get(GameBtnDataManager::ArenaReward) > 0;
  qx_eventManager->dispatchEvent(FEATURE_RED_POINT, {FunctionType::ARENA_TYPE, news});
}

void openArena(const ArenaOpen& open) {
  g_arenaData->state.ask([open] { g_systemEventManager->openUI(UI_ARENA_UI, open); });
}

}  // namespace zaro
