// What the client knows of the player's cross-server arena.
#pragma once
#include <algorithm>

#include "model/fight_data.h"
#include "model/told.h"
#include "proto/battle.pb.h"
#include "proto/crossarena.pb.h"

namespace zaro {

inline constexpr Event<> CROSS_ARENA_TOLD{"CROSS_ARENA_TOLD"};
struct KFArenaData : Told<proto::BattlefieldQueryReq, proto::BattlefieldQueryRes> {
  KFArenaData() : Told(CROSS_ARENA_TOLD) {
    changedBy<proto::BattlefieldGetEnemyRes, proto::BattlefieldBuyFightRes, proto::BattlefieldResetCdRes,
              proto::BattlefieldMedalPrizeRes, proto::BattlefieldFightEndRes, proto::RefreshMercenariesRes>();
  }
};
extern KFArenaData* g_crossArena;  // from login to logout

// The player's own heroes on the market.
inline constexpr Event<> HERO_MARKET_TOLD{"HERO_MARKET_TOLD"};
struct HeroMarket : Told<proto::QueryHeroMarketReq, proto::QueryHeroMarketRes> {
  HeroMarket() : Told(HERO_MARKET_TOLD) { changedBy<proto::HeroRentOutRes, proto::HeroCallBackRes>(); }
};
extern HeroMarket* g_heroMarket;

struct Medal {
  int level = 1, star = 0;
  bool operator==(const Medal&) const = default;
};
inline Medal medalOf(const proto::BattlefieldQueryRes& arena) {
  return {std::max(1, arena.medal_level()), arena.medal_star()};
}

// The medal as it was before the fight, for the show afterwards.
struct CrossFight : FightExtra {
  explicit CrossFight(const Medal& medal) : medal(medal) {}
  Medal medal;
};

}  // namespace zaro
