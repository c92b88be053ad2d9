// Some kinds of fight make their enemies as strong as the player who meets them. Client and server do the same sums.
#pragma once
#include "sim/battle_team.h"

namespace zaro {

void growForGoldTrial(BattleTeam& enemies, int level);
// Only for players above the trial's own level; each level more adds `step`.
void growForHeroTrial(BattleTeam& enemies, int level, int trialLevel, double step);
void growForGuildWar(BattleTeam& enemies, int level, double factor);
void growBoss(BattleTeam& enemies, int level);

}  // namespace zaro
