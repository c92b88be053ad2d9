// What some kinds of fight need beside the usual (FightData::extra). A feature that wants its own things back after the
// fight adds them in a struct on top of these.
#pragma once
#include <array>

#include "model/fight_data.h"
#include "proto/arena.pb.h"

namespace zaro {

struct TowerFight : FightExtra {
  int teamIndex = 1;  // which of the floor's three groups
};

// An attack in the arena: the server has fought it already.
struct ArenaFight : FightExtra {
  proto::ArenaFightRes answer;
};

// A fight of the past. Who was attacked then sees it from his own side.
struct WatchedFight : FightExtra {
  explicit WatchedFight(bool defended) : defended(defended) {}
  bool defended;
};

struct HeroTryFight : FightExtra {
  Row heroTryInfo;  // the trial's row of herotrials_stage_info
};

struct AngelTryFight : FightExtra {
  std::vector<double> angelTrainBuffs;
  double enemyRate = 0;      // how much of them the enemy gets
  int angleTryBaseMark = 0;  // points of the floor, and their rate
  double angleTryLvRate = 1;
};

// For a mine or an event of a guild war. Server teams come as FightData::defenders; without any, the stage's monsters
// fight.
struct GuildFight : FightExtra {
  bool isFightAuto = false;  // the heroes begin by themselves
  int defender_npc_level = 0;
  double defender_npc_factor = 1;
  std::array<bool, 7> defenderDies{};                              // by place: fell in earlier attacks
  std::vector<proto::StartDeltas> attacker_delta, defender_delta;  // what those left of both sides
  std::vector<proto::SideBuffs> attacker_buffs, defender_buffs;
};

// FightData::max_tick is how long it goes.
struct GuildBossFight : FightExtra {
  int player_level = 0;
  int completedTimes = 0, totalTimes = 0;  // before this fight; how many there are
};

}  // namespace zaro
