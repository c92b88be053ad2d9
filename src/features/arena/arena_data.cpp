/*
 * Keeps the server's account of the player's arena and derives from it the attack limits, the
 * defending line-up and the score prizes. The replies listed in the constructor change that
 * account, and a push about the ranking asks for it anew. openArena opens the screen from the
 * callback of its request, because the screen reads the account at once.
 */
#include "features/arena/arena_data.h"

#include "base/text.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "shell/open/arena_open.h"
#include "shell/system_event_manager.h"
#include "tables/nobility.h"

namespace zaro {

ArenaData* g_arenaData = nullptr;

ArenaData::ArenaData() : Told(ARENA_TOLD) {
  changedBy<proto::ArenaFightRes, proto::ArenaGetEnemyRes, proto::ArenaBuyAttacksRes, proto::ArenaClearCooldownRes,
            proto::ArenaScorePrizeRes, proto::ArenaAdjustRoleRes>();
  qx_eventManager->addEventListener(SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT, this, &ArenaData::onRankPush);
}

// Nobles may attack more often.
AttackLimits limitsOf(const proto::ArenaJoinRes& arena) {
  const ClientPlayer& player = g_roleData->player;
  auto bonus = noblePrivilege(g_dataManager->getWholeTable("nobility_level_info"), kNobleArenaAttacks,
                              player.nobility_level, player.vip);
  return {"ARENA", arena, bonus.times};
}

LineUp defenceOf(const proto::ArenaJoinRes& arena) {
  LineUp defence{.angel = arena.angel()};
  // Copies at most six heroes; with fewer, the remaining places keep their initial value.
  std::copy_n(arena.heroes().begin(), std::min(6, arena.heroes_size()), defence.heroes.begin());
  return defence;
}

std::vector<ScorePrize> scorePrizes(const proto::ArenaJoinRes& arena) {
  constexpr size_t kMost = 10;  // the server remembers so many
  std::vector<ScorePrize> prizes;
  for (auto& entry : split(g_dataManager->getVariables("ARENA_SCORE_PRIZE"), ",")) {
    auto parts = split(entry, "|");
    if (parts.size() < 2 || prizes.size() == kMost) continue;
    // The bit at a prize's index tells whether it was taken: a prize_score of 5, binary 101, marks
    // the first and the third. The index counts accepted prizes, so a malformed entry uses up no
    // bit.
    prizes.push_back({toInt(parts[0]), int(toInt(parts[1])), (arena.prize_score() >> prizes.size() & 1) != 0});
  }
  return prizes;
}

bool checkIsCouldReward(const proto::ArenaJoinRes& arena) {
  auto prizes = scorePrizes(arena);
  return std::any_of(prizes.begin(), prizes.end(),
                     [&](auto& prize) { return prize.score <= arena.score() && !prize.taken; });
}

void openArena(const ArenaOpen& open) {
  g_arenaData->ask([open] { g_systemEventManager->openUI(UI_ARENA_UI, open); });
}

}  // namespace zaro
