// What the client knows of the player's top arena.
#pragma once
#include "model/told.h"
#include "proto/toparena.pb.h"

namespace zaro {

inline constexpr Event<> TOP_ARENA_TOLD{"TOP_ARENA_TOLD"};
struct TopArena : Told<proto::TopArenaReq, proto::TopArenaRes> {
  TopArena() : Told(TOP_ARENA_TOLD) {
    changedBy<proto::TopArenaFightRes, proto::TopArenaGetEnemyRes, proto::TopArenaBuyAttacksRes,
              proto::TopArenaClearCooldownRes, proto::TopArenaDefenceRes,
              proto::TopArenaReportsRes>();  // attacks that the player reads of may have changed his rank
  }
};
extern TopArena* g_topArena;  // from login to logout

// The coins that come together by the hour.
inline constexpr Event<> TOP_ARENA_PRIZE_TOLD{"TOP_ARENA_PRIZE_TOLD"};
struct TopArenaPrize : Told<proto::TopArenaPrizeInfoReq, proto::TopArenaPrizeInfoRes> {
  TopArenaPrize() : Told(TOP_ARENA_PRIZE_TOLD) { changedBy<proto::TopArenaPrizeRes>(); }
};
extern TopArenaPrize* g_topArenaPrize;

}  // namespace zaro
